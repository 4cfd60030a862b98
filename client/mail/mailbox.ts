// Which mailbox the client works as. In the combined list it follows the message in hand and returns to the one chosen.

import { APP_EMBED } from '#page/page-flags.ts';
import { actAs } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { state } from './state.ts';

/** The list shows all mailboxes together. */
export const combinedMail = (): boolean => state.allMailboxes && state.mailboxes.length > 1 && !APP_EMBED;

export function workAs(profile: string | undefined): void {
  if (!combinedMail() || !profile || profile === state.profile || !state.mailboxes.some(({ id }) => id === profile)) return;
  actAs(profile);
}

/** The mailbox that a listed message belongs to. */
export const mailboxOf = (messageId: string): string =>
  (combinedMail() && state.messages.find(({ id }) => id === messageId)?.profile) || state.profile;

export const useMailboxOf = (messageId: string): void => workAs(mailboxOf(messageId));

export function workAsHome(): void {
  if (!services.composer?.isOpen()) workAs(state.homeProfile);
}

export function workAsShown(): void {
  if (state.selected) workAs(state.selected.profile);
  else workAsHome();
}
