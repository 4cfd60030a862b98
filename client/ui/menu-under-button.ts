const GAP = 4;
const EDGE = 8;
const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** Opens a popover menu under the button that names it, their right edges in line. Not every browser can say so in a sheet. */
export function menuUnderButton(menu: HTMLElement): void {
  const place = (): void => {
    const buttons = document.querySelectorAll<HTMLElement>(`[popovertarget="${menu.id}"]:not([popovertargetaction="hide"])`);
    const button = [...buttons].find((one) => one.checkVisibility());
    if (!button) return;
    const { right, bottom } = button.getBoundingClientRect();
    Object.assign(menu.style, {
      inset: `${bottom + GAP}px ${Math.max(EDGE, innerWidth - right)}px auto auto`,
      maxHeight: `${innerHeight - bottom - GAP - EDGE}px`,
    });
  };
  // Arrows lead into it from its button, and through it.
  document.addEventListener('keydown', (event) => {
    const step = STEPS[event.key];
    const { activeElement: active } = document;
    const isHere = menu.contains(active) || active?.matches(`[popovertarget="${menu.id}"]`);
    if (!step || !isHere || !menu.matches(':popover-open')) return;
    event.preventDefault();
    const items = [...menu.querySelectorAll<HTMLElement>('button:enabled, a[href]')].filter((item) => item.checkVisibility());
    const at = items.indexOf(active as HTMLElement);
    items.at(at < 0 ? Math.min(step, 0) : (at + step) % items.length)?.focus();
  });
  menu.addEventListener('beforetoggle', ({ newState }) => newState === 'open' && place());
  addEventListener('resize', () => menu.matches(':popover-open') && place());
}
