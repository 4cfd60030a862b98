// Where the cards say what became of a press: below their list, or at the contact that a card is sent to.
import { $$ } from '#page/dom.ts';

type Line = 'businessCardStatus' | 'contactSendCardStatus';
let line: Line = 'businessCardStatus';
/** Another contact may stand there by now. */
let isThere = (): boolean => true;

/** Until the work has ended, everything is said there. */
export async function sayingAt(place: Line, work: () => Promise<void>, stillThere = (): boolean => true): Promise<void> {
  line = place;
  isThere = stillThere;
  try {
    await work();
  } finally {
    line = 'businessCardStatus';
    isThere = () => true;
  }
}

export function businessCardSay(text: string, isError = false): void {
  if (!isThere()) return;
  for (const status of $$(`#${line}`)) {
    status.textContent = text;
    status.classList.toggle('is-error', isError);
  }
}
