// Whose letter stands on the pages. It has a mailbox of its own, as a mail has: the page may work as another one meanwhile.
import { state as page } from '#page/state.ts';

let owner = '';
let turn = 0;

export const letterOwner = (): string => owner;

/** Another letter comes to the pages. */
export function ownLetter(profile: string): void {
  owner = profile;
  turn += 1;
}

/** Called at a press; what it gives says later whether the same letter is still on the pages. */
export function sameLetter(): () => boolean {
  const begun = turn;
  return () => begun === turn;
}

/** The mailbox for which the letter's work is done, while its person is signed in. */
export const letterProfile = (): string => (page.profile && page.mailboxes.some(({ id }) => id === owner) ? owner : page.profile);
