import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { fieldInUse } from './keyboard.ts';

/** Less than this is a rounding, not a keyboard. */
const LEAST_CUT = 8;
/** The browser's own bars take less. */
const LEAST_KEYBOARD = 120;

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
  let height = 0;
  const resized = onceAFrame(() => {
    measure();
    const before = height;
    height = visible.height * visible.scale;
    if (before - height > LEAST_KEYBOARD) keepFieldInSight(before);
  });
  visible.addEventListener('resize', resized);
  visible.addEventListener('scroll', onceAFrame(measure));
  addEventListener('resize', resized);
  // Tells the size once at the start, too.
  new ResizeObserver(resized).observe(probe);
}

/**
 * What stands at a page's foot comes up with the keyboard, and Safari leaves the field behind it until the first letter. Whoever has scrolled
 * away from the field stays there. Mails and letters keep their caret in sight themselves.
 */
function keepFieldInSight(heightBefore: number): void {
  const field = fieldInUse();
  if (field?.ownerDocument !== document || field.isContentEditable) return;
  const { top, bottom } = field.getBoundingClientRect();
  if (bottom > 0 && top < heightBefore) field.scrollIntoView({ block: 'nearest' });
}
