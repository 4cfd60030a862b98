// Brings the keyboard to a call that rings, and takes no word from whoever writes meanwhile.
import { focused } from '#windows/keyboard.ts';

const WRITES = 'textarea, input:not([type="button"], [type="checkbox"], [type="radio"]), [contenteditable]:not([contenteditable="false"])';

/** The panel itself is reached, so that a key that is on its way answers nothing. The function returned gives the keyboard back. */
export function bringKeyboard(panel: HTMLElement): () => void {
  const before = focused();
  const ringing = new AbortController();
  const { signal } = ringing;
  const take = (): void => panel.focus({ preventScroll: true });
  panel.tabIndex = -1;
  if (!before?.closest(WRITES)) take();
  else
    before.ownerDocument.addEventListener(
      'keydown',
      (event) => {
        // A Tab that is written, as in a letter, leaves nothing.
        if (event.key !== 'Tab' || event.shiftKey || event.defaultPrevented) return;
        event.preventDefault();
        ringing.abort();
        take();
      },
      { signal },
    );
  return () => {
    ringing.abort();
    if (panel.contains(document.activeElement) && before?.isConnected) before.focus({ preventScroll: true });
  };
}
