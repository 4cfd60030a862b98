// Whoever has pressed something beside the writing box goes on writing: on a button that kept the keyboard their words would be lost, and
// each blank would press it once more.
import { $ } from '../dom.ts';
import { writesByTouch } from '../phone.ts';

/** False where words are typed on the screen, whose keyboard would come up. */
export function goOnWriting(): boolean {
  const box = $('#teamMessageBody');
  if (writesByTouch() || !box.checkVisibility()) return false;
  box.focus({ preventScroll: true });
  return true;
}

/** What opens something of its own under the keyboard is left out. */
const BESIDE = '.chat-write button:not(#chatStickers), #chatSendWays button';

/** Only after a pointer: whoever came by the keyboard goes on from the button. */
export function goOnAfterPress({ target, detail }: MouseEvent): void {
  if (detail > 0 && (target as Element).closest(BESIDE)) goOnWriting();
}
