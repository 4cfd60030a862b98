// The mailbox whose files this window shows. It names it, and keeps it whichever mail is read meanwhile.
import { state as page } from '#page/state.ts';
import { state } from './state.ts';

/** The one that was chosen here, else the one that the person chose for the page. */
export const storeMailbox = (): string =>
  page.mailboxes.some(({ id }) => id === state.storeMailbox) ? state.storeMailbox : page.homeProfile || page.profile;

export function chooseStore(mailbox: string): void {
  state.storeMailbox = mailbox;
}
