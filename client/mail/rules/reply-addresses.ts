import type { Mailbox, MailSummary } from './records.ts';

const plain = (address: string): string => address.trim().toLowerCase();

/** Whom an answer goes to: where the sender wants answers, else the sender. */
export const answeredAddress = ({ replyTo, from }: Pick<MailSummary, 'replyTo' | 'from'>): string =>
  replyTo?.[0]?.address || from?.address || '';

/** Who else got a message: neither the person who reads it nor the one who is answered. */
export function othersInMessage(
  message: Pick<MailSummary, 'to' | 'cc' | 'mailbox'>,
  mailboxes: readonly Pick<Mailbox, 'mailbox' | 'senderAddress'>[],
  answered = '',
): string[] {
  const left = new Set(
    [...mailboxes.flatMap(({ mailbox, senderAddress }) => [mailbox, senderAddress ?? '']), message.mailbox ?? '', answered].map(plain),
  );
  const others = [...(message.to ?? []), ...(message.cc ?? [])].map(({ address }) => plain(address ?? ''));
  return [...new Set(others)].filter((address) => address && !left.has(address));
}
