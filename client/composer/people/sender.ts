// Who a message comes from: one of the person's mailboxes, or an address that the chosen one can also send from.
import type { ExternalAccountsAnswer } from '#mail/rules/outside-accounts.ts';
import { api } from '#page/api.ts';
import { state } from '#page/state.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown } from '../message.ts';

const FROM = 'from:';

const mailboxOf = (profile: string) => state.mailboxes.find(({ id }) => id === profile);

/** Offers the addresses of the message's mailbox. */
export async function renderComposeFromOptions(message: ComposeMessage): Promise<void> {
  const { profile } = message;
  renderComposeSender(message);
  const answer = await api<ExternalAccountsAnswer>(`/api/mailboxes/${encodeURIComponent(profile)}/external-accounts`).catch(
    () => undefined,
  );
  if (!isShown(message) || message.profile !== profile) return;
  const { accounts = [], defaultSendAddress } = answer ?? {};
  const mailbox = mailboxOf(profile);
  const own = mailbox?.senderAddress || mailbox?.mailbox || '';
  const linked = accounts.filter(({ active }) => active).map(({ email }) => email);
  const list = $('#composeFrom');
  list.dataset.profile = profile;
  list.replaceChildren(...(linked.length > 0 ? [own, ...linked] : []).map((address) => h('option', { value: address }, address)));
  const usual = linked.find((address) => address === defaultSendAddress) ?? (linked.length > 0 ? own : '');
  const isOffered = [...list.options].some(({ value }) => value === message.fromAddress);
  // A draft keeps its sender, also when nobody can say just now who may be one.
  if (answer && !isOffered) message.fromAddress = usual;
  list.value = isOffered ? message.fromAddress! : usual;
  renderComposeSender(message);
}

/** Shows the sender, as a choice where there is one. */
function renderComposeSender({ profile }: ComposeMessage): void {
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
  const isOther = !value.startsWith(FROM) && value !== message.profile;
  message.fromAddress = isOther ? undefined : list.value;
  if (isOther) message.profile = value;
  return isOther;
}
