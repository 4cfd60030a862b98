// Brings the keyboard to a call that rings, and takes no word from whoever writes meanwhile.
import { isCovered } from '#page/asking/page-owner.ts';
import { $$ } from '#page/dom.ts';
import { h } from '#ui/h.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { focused } from '#windows/keyboard/keyboard.ts';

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

/**
 * Beside a modal dialog nothing can be pressed, and on a phone the business card maker lies over all that is shown: a panel that comes
 * meanwhile stands in a dialog of its own in front. The function returned puts it back.
 */
export function bringForward(panel: HTMLElement): () => void {
  const { left, width, bottom } = panel.getBoundingClientRect();
  // Its buttons stand at its foot.
  if (panel.contains(document.elementFromPoint(left + width / 2, bottom - 1))) return () => {};
  const putBack = (): void => front.replaceWith(panel);
  // By Escape it waits behind the other dialog.
  const front = h('dialog', { class: 'incoming-call-front', 'aria-labelledby': 'incomingCallName', onclose: putBack });
  panel.before(front);
  front.append(panel);
  front.showModal();
  return () => {
    front.close();
    putBack();
  };
}

/** The call opens in front of a question that is asked: that goes on as a window of the page, to be answered at any time. */
export function letQuestionsWait(): void {
  if (isCovered()) return;
  for (const question of $$('dialog:modal')) {
    // Put in anew, it stays open and is modal no longer.
    document.body.append(question);
    question.classList.add('floating-window', 'waits-for-call');
    bringDialogToFront(question);
  }
}

/** A chart or film that fills the screen would hide the window of the call. */
export function leaveFullScreen(): void {
  const { fullscreenElement: full, documentElement: page } = document;
  if (full && full !== page) void document.exitFullscreen().catch(() => {});
}
