import type { Mailbox, MailSummary } from './records.ts';

type Addresses = Pick<Mailbox, 'mailbox' | 'senderAddress' | 'linkedAddresses'>;
type People = Pick<MailSummary, 'to' | 'cc'>;

const plain = (address: string): string => address.trim().toLowerCase();

/** Every address that a mailbox writes from: its own first. */
const addressesOf = ({ mailbox, senderAddress, linkedAddresses = [] }: Addresses): string[] =>
  [senderAddress || mailbox, mailbox, ...linkedAddresses].map(plain);

const recipientsOf = ({ to, cc }: Partial<People>): string[] =>
  [...new Set([...(to ?? []), ...(cc ?? [])].map(({ address }) => plain(address ?? '')))].filter(Boolean);

const ownAmong = (mailboxes: readonly Addresses[]): Set<string> => new Set(mailboxes.flatMap(addressesOf));

/** The mailbox that holds a message. */
const holderOf = <Box extends Addresses & Pick<Mailbox, 'id'>>(
  { profile, mailbox }: Pick<MailSummary, 'profile' | 'mailbox'>,
  mailboxes: readonly Box[],
): Box | undefined => mailboxes.find((box) => (profile ? box.id === profile : plain(box.mailbox) === plain(mailbox ?? '')));

/** It comes from the mailbox that holds it. */
export function isOwnMail(
  message: Pick<MailSummary, 'from' | 'profile' | 'mailbox'>,
  mailboxes: readonly (Addresses & Pick<Mailbox, 'id'>)[],
): boolean {
  const holder = holderOf(message, mailboxes);
  return !!holder && addressesOf(holder).includes(plain(message.from?.address ?? ''));
}

/** Whom an answer goes to: where the sender wants answers, else the sender; of a message that one sent oneself, those who got it. */
export function answeredAddresses(
  message: Pick<MailSummary, 'replyTo' | 'from' | 'profile' | 'mailbox'> & Partial<People>,
  mailboxes: readonly (Addresses & Pick<Mailbox, 'id'>)[],
): string[] {
  const { replyTo, from, to } = message;
  if (isOwnMail(message, mailboxes)) {
    const own = ownAmong(mailboxes);
    const others = (people: Partial<People>): string[] => recipientsOf(people).filter((address) => !own.has(address));
    const reached = others({ to });
    const left = reached.length > 0 ? reached : others(message);
    if (left.length > 0) return left;
  }
  const address = replyTo?.[0]?.address || from?.address;
  return address ? [address] : [];
}

/** Who else got a message: neither the person who reads it, by whichever address, nor those who are answered. */
export function othersInMessage(
  message: People & Pick<MailSummary, 'mailbox'>,
  mailboxes: readonly Addresses[],
  answered: readonly string[] = [],
): string[] {
  const left = ownAmong(mailboxes);
  for (const address of [message.mailbox ?? '', ...answered]) left.add(plain(address));
  return recipientsOf(message).filter((address) => !left.has(address));
}

/** Which of its mailbox's addresses a message was written to, or was sent from. */
export function addressWrittenTo(
  message: Pick<MailSummary, 'from' | 'profile' | 'mailbox'> & People,
  mailboxes: readonly (Addresses & Pick<Mailbox, 'id'>)[],
): string | undefined {
  const holder = holderOf(message, mailboxes);
  const own = new Set(holder && addressesOf(holder));
  return [plain(message.from?.address ?? ''), ...recipientsOf(message)].find((address) => own.has(address));
}
