// Whoever has pressed something beside the writing box goes on writing: on a button that kept the keyboard their words would be lost, and
// each blank would press it once more.
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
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

/** What hears letters, or asks for more than words. */
const ELSEWHERE = 'select, dialog, [role="dialog"], [popover], #chatInvitePanel';

/** The field that a pressed button belongs to: of the panel that finds people, pictures or GIFs, of the chats while a message waits for one, or of a meeting. */
function fieldBeside(from: Element): HTMLInputElement | null {
  // Whoever has sent a sticker writes on.
  const panel = from.closest('#chatStickerGrid, #chatNew, #chatFacePanel, #chatStickerPanel');
  if (panel) return panel.querySelector('input[type="search"]');
  if (state.forwarding) return $('#chatContactSearch');
  return from.closest('#chatInvite, .chat-head-calls') && $('#chatInviteTitle');
}

/** Whoever has pressed something further away, such as a pin or the calls, writes on in the box, too: also on a tablet that has keys. */
export const goOnWithLetters = (): void =>
  writeOnWithLetters(document.body, ELSEWHERE, (from) => {
    const field = fieldBeside(from);
    if (!field?.checkVisibility()) return takeUpBox();
    field.focus();
    // Whoever has chosen somebody looks for the next one.
    if (field.type === 'search') field.select();
  });
