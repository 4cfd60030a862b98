import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';

/** Less than this is a rounding, not a keyboard. */
const LEAST_CUT = 8;

/** Some devices lay their keyboard and bars over the page. `--seen-cut` says how much of a page as high as the screen they hide. */
export function bindSeenScreen(): void {
  const visible = window.visualViewport;
  if (!visible) return;
  const box = h('div', { style: 'height:100vh;height:100dvh' });
  const probe = h(
    'div',
    { style: 'position:fixed;inset:0 auto 0 0;width:0;visibility:hidden;pointer-events:none', 'aria-hidden': 'true' },
    box,
  );
  document.body.append(probe);
  let shown = 0;
  const measure = (): void => {
    const zoomed = Math.abs(visible.scale - 1) > 0.01;
    const seen = Math.min(innerHeight, probe.getBoundingClientRect().bottom, zoomed ? Infinity : visible.offsetTop + visible.height);
    const measured = Math.round(box.offsetHeight - seen);
    const cut = measured > LEAST_CUT ? measured : 0;
    if (cut === shown) return;
    shown = cut;
    if (cut) document.documentElement.style.setProperty('--seen-cut', `${cut}px`);
    else document.documentElement.style.removeProperty('--seen-cut');
  };
  const soon = onceAFrame(measure);
  visible.addEventListener('resize', soon);
  visible.addEventListener('scroll', soon);
  addEventListener('resize', soon);
  // Tells the size once at the start, too.
  new ResizeObserver(soon).observe(probe);
}
