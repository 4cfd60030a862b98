// Who a message comes from: one of the person's mailboxes, or an address that the chosen one can also send from.
import type { ExternalAccountsAnswer } from '#mail/rules/outside-accounts.ts';
import { api } from '#page/asking/api.ts';
import { state } from '#page/state.ts';
import { retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown } from '../message.ts';

const FROM = 'from:';

const mailboxOf = (profile: string) => state.mailboxes.find(({ id }) => id === profile);

const isSame = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** The addresses of a message's mailbox, and the one that it comes from when nobody says otherwise. Where there is no choice, both are empty. */
async function sendersOf({ profile, writtenTo = '' }: ComposeMessage): Promise<{ all: string[]; usual: string }> {
  const { accounts = [], defaultSendAddress } = await api<ExternalAccountsAnswer>(
    `/api/mailboxes/${encodeURIComponent(profile)}/external-accounts`,
  );
  const linked = accounts.filter(({ active }) => active).map(({ email }) => email);
  if (linked.length === 0) return { all: [], usual: '' };
  const mailbox = mailboxOf(profile);
  const own = mailbox?.senderAddress || mailbox?.mailbox || '';
  const chosen = linked.find((address) => address === defaultSendAddress);
  // What comes from another provider's address only waits here: nobody gets that without having chosen it.
  const answering = accounts.find(({ email, active, inHouse }) => active && inHouse && isSame(email, writtenTo));
  return { all: [own, ...linked], usual: chosen ?? answering?.email ?? own };
}

/** For a message that is sent before anybody knows whom it may come from: it still comes from the address that was chosen for all. */
export const usualSender = (message: ComposeMessage): Promise<string> =>
  retry(() => sendersOf(message)).then(
    ({ usual }) => usual,
    () => '',
  );

/** Offers the addresses of the message's mailbox. */
export async function renderComposeFromOptions(message: ComposeMessage): Promise<void> {
  const { profile } = message;
  renderComposeSender(message);
  const answer = await sendersOf(message).catch(() => undefined);
  if (!isShown(message) || message.profile !== profile) return;
  const { all, usual } = answer ?? { all: [], usual: '' };
  const list = $('#composeFrom');
  list.dataset.profile = profile;
  list.replaceChildren(...all.map((address) => h('option', { value: address }, address)));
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
  // It was taken from its writer, who writes on and sends the message from another one.
  const isGone = !mailboxOf(profile);
  const hasChoice = state.mailboxes.length > 1 || linked.length > 0 || (isGone && state.mailboxes.length > 0);
  const choice = $('#composeMailboxSelect');
  $('#composeMailbox').textContent = mailboxOf(profile)?.mailbox ?? '';
  $('#composeMailbox').hidden = hasChoice;
  choice.hidden = !hasChoice;
  choice.replaceChildren(
    ...(isGone ? [h('option', { value: profile, disabled: true }, 'Choose a sender')] : []),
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
