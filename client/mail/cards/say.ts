// Where the cards say what became of a press: below their list, or at the contact that a card is sent to.
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { isInSight } from '#ui/in-sight.ts';
import { state } from '../state.ts';

export type Say = (text: string, isError?: boolean) => void;

const sayIn =
  (line: 'businessCardStatus' | 'contactSendCardStatus', isThere = () => true): Say =>
  (text, isError = false) => {
    if (!isThere()) return;
    for (const status of $$(`#${line}`)) {
      status.textContent = text;
      status.classList.toggle('is-error', isError);
    }
    // Below two cards nobody would see it.
    if (text && !$$(`#${line}`).some(isInSight)) toast(text, isError ? 'error' : '');
  };

export const businessCardSay: Say = sayIn('businessCardStatus');

/** At the contact that is open now: under another one's name it would speak of them. */
export function sayAtContact(): Say {
  const id = state.editingContact?.id;
  return sayIn('contactSendCardStatus', () => state.editingContact?.id === id);
}
