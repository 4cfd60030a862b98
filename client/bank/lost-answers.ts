// Bookings whose answer was lost: whoever asks the bank hears what became of them, and the page tells.
import { type Arrived, bookingIds } from '#page/sending/booking-ids.ts';
import { bank } from './page.ts';
import { accountRef } from './rules/book.ts';
import type { BankView } from './rules/records.ts';

/** By request id, where it was pressed. */
export const sentFrom = new Map<string, Element | undefined>();

export const carriedOut = ({ arrived = [] }: BankView): Record<string, true> => Object.fromEntries(arrived.map((id) => [id, true]));

/** Something else may stand in its form by the time that its answer comes. */
export function nameOfBooking(body: object): string {
  const { amount, to, ...sides } = body as { amount?: string; to?: string };
  if (!amount) return '';
  const accounts = bank.data?.accounts ?? [];
  const target = to ? ` to ${accounts.find(({ id }) => id === to)?.number ?? to}` : '';
  // Staff book the same for one customer after another.
  const named = (bank.back ? accounts : [])
    .filter(({ id }) => Object.values(sides).includes(accountRef(id)))
    .map(({ number, holderName }, at) => `${at ? ' and' : ' on'} ${number} (${holderName})`)
    .join('');
  return `Your booking of ${amount}${target}${named}`;
}

export const wordsOf = ({ wish: [, body] }: Arrived): string =>
  `${nameOfBooking(body as object) || 'What you sent before'}, which had no answer, was carried out.`;

/** Names what was sent without an answer, here or in another window, since something else may have been booked meanwhile. */
export function newsOf(view: BankView): { words: string; form?: Element } | undefined {
  const arrived = bookingIds.news(bank.api, carriedOut(view));
  if (!arrived.length) return undefined;
  return {
    words: `${arrived.map(wordsOf).join(' ')} Sent again as it was, it is not booked twice.`,
    form: sentFrom.get(arrived.at(-1)!.id),
  };
}

/** Names in a question to the bank what had no answer there, so that it says whether it was carried out. */
export function unansweredQuery(api: string): string {
  const unanswered = bank.demo ? [] : bookingIds.unanswered(api);
  return unanswered.length ? `sent=${unanswered.map(({ id }) => id).join()}` : '';
}
