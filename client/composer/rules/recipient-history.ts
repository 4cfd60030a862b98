// The people that a mailbox wrote to or heard from, as this device remembers them.
import type { MailAddress, MailSummary } from '#mail/rules/records.ts';
import { isAddress } from './recipients.ts';

export interface RecipientHistoryEntry {
  address: string;
  name: string;
  /** When they were seen last, in milliseconds. */
  seen: number;
}

const MOST_REMEMBERED = 1000;
const LONGEST_NAME = 150;

/** What was kept; anything else than a list of people is none. */
export function readHistory(kept: string | null): RecipientHistoryEntry[] {
  try {
    const list: unknown = JSON.parse(kept ?? '[]');
    return Array.isArray(list) ? list.filter((entry) => typeof entry?.address === 'string' && isAddress(entry.address)) : [];
  } catch {
    return [];
  }
}

/** The history, newest first, with people who were met now. */
export function withPeople(history: readonly RecipientHistoryEntry[], people: Iterable<MailAddress>, now: number): RecipientHistoryEntry[] {
  const known = new Map(history.map((entry) => [entry.address, entry]));
  for (const person of people) {
    const address = String(person?.address ?? '')
      .trim()
      .toLowerCase();
    if (!isAddress(address)) continue;
    const name = (person.name || known.get(address)?.name || '').slice(0, LONGEST_NAME);
    known.set(address, { address, name, seen: now });
  }
  return [...known.values()].sort((one, other) => other.seen - one.seen).slice(0, MOST_REMEMBERED);
}

export const peopleOf = (messages: readonly MailSummary[]): MailAddress[] =>
  messages.flatMap(({ from, to, cc, bcc, replyTo }) => [
    ...(from ? [from] : []),
    ...[to, cc, bcc, replyTo].flatMap((people) => people ?? []),
  ]);
