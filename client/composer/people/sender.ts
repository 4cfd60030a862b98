// Who a message comes from: one of the person's mailboxes, or an address that the chosen one can also send from.
import type { ExternalAccountsAnswer } from '#mail/rules/outside-accounts.ts';
import { api } from '#page/api.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown } from '../message.ts';

const FROM = 'from:';

const mailboxOf = (profile: string) => state.mailboxes.find(({ id }) => id === profile);

/** The chosen address; empty while the list still belongs to another mailbox. */
export function chosenSenderAddress({ profile }: ComposeMessage): string {
  const list = $('#composeFrom');
  return list.dataset.profile === profile ? list.value : '';
}

/** Offers the addresses of the message's mailbox. */
export async function renderComposeFromOptions(message: ComposeMessage): Promise<void> {
  const { profile } = message;
  renderComposeSender(message);
  const { accounts = [], defaultSendAddress } = await api<ExternalAccountsAnswer>(
    `/api/mailboxes/${encodeURIComponent(profile)}/external-accounts`,
  ).catch((): ExternalAccountsAnswer => ({ accounts: [] }));
  if (!isShown(message) || message.profile !== profile) return;
  const mailbox = mailboxOf(profile);
  const own = mailbox?.senderAddress || mailbox?.mailbox || '';
  const linked = accounts.filter(({ active }) => active).map(({ email }) => email);
  const list = $('#composeFrom');
  list.dataset.profile = profile;
  list.replaceChildren(...(linked.length > 0 ? [own, ...linked] : []).map((address) => h('option', { value: address }, address)));
  list.value = linked.find((address) => address === defaultSendAddress) ?? (linked.length > 0 ? own : '');
  renderComposeSender(message);
}

/** Shows the sender, as a choice where there is one. */
export function renderComposeSender({ profile }: ComposeMessage): void {
  const list = $('#composeFrom');
  const [own, ...linked] = list.dataset.profile === profile ? [...list.options].map(({ value }) => value) : [];
  const hasChoice = state.mailboxes.length > 1 || linked.length > 0;
  const choice = $('#composeMailboxSelect');
  $('#composeMailbox').textContent = mailboxOf(profile)?.mailbox ?? '';
  $('#composeMailbox').hidden = hasChoice;
  choice.hidden = !hasChoice;
  choice.replaceChildren(
    ...state.mailboxes.flatMap(({ id, mailbox }) => [
      h('option', { value: id }, mailbox),
      ...(id === profile ? linked.map((address) => h('option', { value: FROM + address }, address)) : []),
    ]),
  );
  choice.value = list.dataset.profile === profile && list.value && list.value !== own ? FROM + list.value : profile;
}

/** Takes the person's choice. True when the message now belongs to another mailbox. */
export function takeSenderChoice(message: ComposeMessage): boolean {
  const { value } = $('#composeMailboxSelect');
  const list = $('#composeFrom');
  if (value.startsWith(FROM)) list.value = value.slice(FROM.length);
  else if (value === message.profile) list.selectedIndex = 0;
  else {
    message.profile = value;
    return true;
  }
  return false;
}
