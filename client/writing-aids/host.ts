// Marks and small windows stand in the window that they belong to: a dialog lies over the page.

export const hostOf = (node: Node): HTMLElement =>
  (node instanceof Element ? node : node.parentElement)?.closest<HTMLElement>('dialog[open]') ?? document.body;

/** Puts an element at a point of the screen. */
export function placeIn(host: HTMLElement, element: HTMLElement, x: number, y: number): void {
  if (host === document.body) {
    Object.assign(element.style, { position: 'fixed', left: `${x}px`, top: `${y}px` });
    return;
  }
  const { left, top } = host.getBoundingClientRect();
  Object.assign(element.style, {
    position: 'absolute',
    left: `${x - left - host.clientLeft + host.scrollLeft}px`,
    top: `${y - top - host.clientTop + host.scrollTop}px`,
  });
}

export const isStill = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
/** The phone's layout; anything wider is a computer or a tablet. */
export const isPhone = (): boolean => matchMedia('(max-width: 760px)').matches;

/** Plays an animation of the sheet once more. */
export function replay(element: Element, name: string, milliseconds: number): void {
  if (isStill()) return;
  element.classList.remove(name);
  void (element as HTMLElement).offsetWidth;
  element.classList.add(name);
  setTimeout(() => element.classList.remove(name), milliseconds);
}
