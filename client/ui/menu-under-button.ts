const GAP = 4;
const EDGE = 8;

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
  menu.addEventListener('beforetoggle', ({ newState }) => newState === 'open' && place());
  addEventListener('resize', () => menu.matches(':popover-open') && place());
}
