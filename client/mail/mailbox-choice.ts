// The choice of the mailbox: one of them, or the list of all together.
import { ALL_MAILBOXES } from '#page/all-mailboxes.ts';
import { $ } from '#page/dom.ts';
import { syncIxoActiveProfile } from '#page/ixo-bridge.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { loadMessages } from './load.ts';
import { combinedMail } from './mailbox.ts';

export function mailboxSelectOptions(): HTMLOptionElement[] {
  const options = state.mailboxes.map(({ id, displayName, mailbox }) => h('option', { value: id }, `${displayName} — ${mailbox}`));
  return options.length > 1 && !APP_EMBED ? [h('option', { value: ALL_MAILBOXES }, 'All my mailboxes'), ...options] : options;
}

export function showMailboxChoice(): void {
  $('#mailboxSelect').value = combinedMail() ? ALL_MAILBOXES : state.profile;
}

export function renderMailbox(): void {
  const mailbox = state.mailboxes.find(({ id }) => id === state.profile);
  if (!mailbox) return;
  $('#composeMailbox').textContent = mailbox.mailbox;
  services.mail?.renderComposeSender?.();
  void services.mail?.loadExternalMailAccounts?.().catch(() => {});
  services.mail?.renderBusinessIdentity?.();
  void services.mail?.loadBusinessCards?.().catch(() => {});
  if ($('#letterCreatorDialog').open) services.letter?.openLetterCreator();
}

/** Makes another mailbox the active one, and forgets what belonged to the last. */
export async function switchActiveMailbox(profile: string): Promise<void> {
  Object.assign(state, {
    profile,
    homeProfile: profile,
    messageTarget: '',
    messages: [],
    messageDirectory: [],
    messageGroups: [],
    contacts: [],
    searchContacts: [],
    searchDocuments: [],
    searchProfile: profile,
    searchRequest: state.searchRequest + 1,
  });
  syncIxoActiveProfile();
  const mailbox = state.mailboxes.find(({ id }) => id === profile);
  if (services.letter) services.letter.activeLetterTemplateId = mailbox?.defaultLetterTemplateId ?? '';
  services.contacts?.resetForMailbox?.();
  renderMailbox();
  services.composer?.renderComposeSignature?.();
  showMailboxChoice();
  void services.mail?.connectMessageAlerts?.().catch(() => {});
  // Mail is shown even when nobody can be written to.
  await Promise.allSettled([services.messenger?.loadMessageDirectory(), loadMessages()]);
}
