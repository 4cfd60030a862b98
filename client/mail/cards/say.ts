// Where the cards say what became of a press: below their list, or at the contact that a card is sent to.
import { $$ } from '#page/dom.ts';

type Line = 'businessCardStatus' | 'contactSendCardStatus';
let line: Line = 'businessCardStatus';

/** Until the work has ended, everything is said there. */
export async function sayingAt(place: Line, work: () => Promise<void>): Promise<void> {
  line = place;
  try {
    await work();
  } finally {
    line = 'businessCardStatus';
  }
}

export function businessCardSay(text: string, isError = false): void {
  for (const status of $$(`#${line}`)) {
    status.textContent = text;
    status.classList.toggle('is-error', isError);
  }
}
