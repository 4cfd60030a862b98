/** Changes the page while what was pressed stays where it is: something long that closes above would take it out of sight. */
export function holdPlace(pressed: HTMLElement, change: () => void): void {
  const { top } = pressed.getBoundingClientRect();
  change();
  const by = pressed.getBoundingClientRect().top - top;
  if (!pressed.isConnected || by === 0) return;
  let box = pressed.parentElement;
  while (box && !(box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY))) box = box.parentElement;
  (box ?? document.scrollingElement!).scrollBy({ top: by, behavior: 'instant' });
}
