// A button that is replaced between press and release hears no click, and a letter that is being composed is lost with its field. So the
// page is drawn anew only while nobody is in the middle of either.

const LONGEST_PRESS = 1500;

/** Answers calls at once, or as soon as hands are free. */
export function whenHandsAreFree(draw: () => void): () => void {
  let isHeld = false;
  let isWaiting = false;
  let release: ReturnType<typeof setTimeout> | undefined;
  const free = (): void => {
    isHeld = false;
    if (!isWaiting) return;
    isWaiting = false;
    draw();
  };
  const freeAfter = (milliseconds: number): void => {
    clearTimeout(release);
    release = setTimeout(free, milliseconds);
  };
  const hold = (longest?: number): void => {
    isHeld = true;
    clearTimeout(release);
    // A release outside the page is never heard of.
    if (longest) freeAfter(longest);
  };
  const listen = (type: string, heard: () => void): void => addEventListener(type, heard, { capture: true });
  listen('pointerdown', () => hold(LONGEST_PRESS));
  listen('compositionstart', () => hold());
  // The click follows the release, and the last letter its composition.
  for (const type of ['pointerup', 'pointercancel', 'compositionend']) listen(type, () => freeAfter(0));
  // The window's own: a field loses the keyboard as soon as something else is pressed.
  addEventListener('blur', () => freeAfter(0));
  return () => {
    if (isHeld) isWaiting = true;
    else draw();
  };
}
