// The choice of the mailbox: one of them, or the list of all together.
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { chooseMailbox } from '#page/people/active-mailbox.ts';
import { ALL_MAILBOXES } from '#page/people/all-mailboxes.ts';
import { showAvatar } from '#page/people/avatar.ts';
import { knowMailboxes, type MailboxesAnswer } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { loadMessages } from './load.ts';
import { combinedMail } from './mailbox.ts';
import { state } from './state.ts';

export function mailboxSelectOptions(): HTMLOptionElement[] {
  const options = state.mailboxes.map(({ id, displayName, mailbox }) => h('option', { value: id }, `${displayName} — ${mailbox}`));
  return options.length > 1 && !APP_EMBED ? [h('option', { value: ALL_MAILBOXES }, 'All my mailboxes'), ...options] : options;
}

export function showMailboxChoice(): void {
  const choice = $('#mailboxSelect');
  choice.value = combinedMail() ? ALL_MAILBOXES : state.profile;
  choice.title = choice.selectedOptions[0]?.text ?? '';
  // Where the folders have no room for words, it says whose mail this is.
  const { displayName, mailbox } = state.mailboxes.find(({ id }) => id === state.profile) ?? {};
  showAvatar($('#mailboxFace'), { name: displayName, address: mailbox });
}

/** Shows whose mailbox it is wherever that stands. */
export function renderMailbox(): void {
  // It all stands in the address book, which reads it when it opens.
  if (!$$('#externalMailAccountList').some((list) => list.checkVisibility())) return;
  void services.mail?.loadExternalMailAccounts?.();
  services.mail?.renderBusinessIdentity();
  void services.mail?.loadBusinessCards().catch(() => {});
}

/** Somebody saved something of a mailbox, such as its signature, or there is another one. */
export async function readMailboxesAgain(): Promise<void> {
  const { mailboxes = [] } = await api<MailboxesAnswer>('/api/mailboxes').catch((): MailboxesAnswer => ({}));
  // The active one may be gone: what is open stays until its person turns to another page.
  if (!mailboxes.some(({ id }) => id === state.profile)) return;
  knowMailboxes(mailboxes);
  $('#mailboxSelect').replaceChildren(...mailboxSelectOptions());
  showMailboxChoice();
  renderMailbox();
  services.composer?.renderComposeSignature();
}

/** Makes another mailbox the active one. */
export async function switchActiveMailbox(profile: string): Promise<void> {
  const mailbox = state.mailboxes.find(({ id }) => id === profile);
  if (!mailbox) return;
  chooseMailbox(mailbox);
  void services.mail?.connectMessageAlerts().catch(() => {});
  // Mail is shown even when nobody can be written to.
  await Promise.allSettled([services.messenger?.loadMessageDirectory(), loadMessages()]);
}
