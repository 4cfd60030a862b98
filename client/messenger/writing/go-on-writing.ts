// Whoever has pressed something beside the writing box goes on writing: on a button that kept the keyboard their words would be lost, and
// each blank would press it once more.
import { writeOnWithLetters } from '#windows/write-on-with-letters.ts';
import { $ } from '../dom.ts';
import { writesByTouch } from '../phone.ts';
import { state } from '../state.ts';

function takeUpBox(): boolean {
  const box = $('#teamMessageBody');
  if (!box.checkVisibility()) return false;
  box.focus({ preventScroll: true });
  return true;
}

/** False where words are typed on the screen, whose keyboard would come up. */
export const goOnWriting = (): boolean => !writesByTouch() && takeUpBox();

/** What has a field of its own, or hears letters. */
const ELSEWHERE = 'select, dialog, [role="dialog"], [popover], #chatNew, #chatInvitePanel, #chatFacePanel';

/** The field that a pressed button belongs to: of the chats, while a message waits for the one that it goes to, of a meeting or of GIFs. */
function fieldBeside(from: Element): HTMLElement | undefined {
  if (state.forwarding) return $('#chatContactSearch');
  if (from.id === 'chatInvite') return $('#chatInviteTitle');
  // Whoever has sent a sticker writes on.
  return from.closest('#chatStickerPanel') && !from.closest('#chatStickerGrid') ? $('#chatStickerQuery') : undefined;
}

/** Whoever has pressed something further away, such as a pin or the calls, writes on in the box, too: also on a tablet that has keys. */
export const goOnWithLetters = (): void =>
  writeOnWithLetters(document.body, ELSEWHERE, (from) => {
    const field = fieldBeside(from);
    if (field?.checkVisibility()) field.focus();
    else takeUpBox();
  });
