// Whoever has pressed something beside the writing box goes on writing: on a button that kept the keyboard their words would be lost, and
// each blank would press it once more.
import { writeOnWithLetters } from '#windows/write-on-with-letters.ts';
import { $ } from '../dom.ts';
import { writesByTouch } from '../phone.ts';

/** False where words are typed on the screen, whose keyboard would come up. */
export function goOnWriting(): boolean {
  const box = $('#teamMessageBody');
  if (writesByTouch() || !box.checkVisibility()) return false;
  box.focus({ preventScroll: true });
  return true;
}

/** What has a field of its own, or hears letters. */
const ELSEWHERE = 'select, dialog, [role="dialog"], [popover], #chatNew, #chatInvitePanel, #chatFacePanel';

/** Whoever has pressed something further away, such as a pin or the calls, writes on in the box, too. */
export const goOnWithLetters = (): void => writeOnWithLetters(document.body, ELSEWHERE, goOnWriting);
