// What became of something whose answer was lost, in words for whoever hears of it later.
import type { OrderTicket } from './broker-ticket.ts';
import type { OrderOutcome } from './records.ts';
import { qty } from './values.ts';

/** How an order went. */
export function outcomeWords({ status, filled, reason }: OrderOutcome, symbol: string): string {
  const some = Number(filled) > 0;
  if (status === 'filled') return `Filled: ${qty(filled)} ${symbol}`;
  if (status === 'open') return some ? `Partly filled (${qty(filled)}), the rest is in the book` : 'In the book';
  return some ? `Filled ${qty(filled)}. ${reason}` : reason || 'Not filled';
}

/** Names an order or a payment where the next one stands by the time that its answer comes. */
export function nameOfSent(sent: object): string {
  const { side, qty: units, symbol, amount } = sent as Record<string, string | undefined>;
  if (side) return `${side.toUpperCase()} ${units} ${symbol}`;
  return amount ? `Your payment of ${amount}` : '';
}

interface Settled {
  /** Where it was sent, and what. */
  wish: readonly [address: string, body: object];
  outcome: unknown;
}

type Told = (sent: Record<string, string>, outcome: unknown, symbol: string) => string;
const WORDS: [address: RegExp, words: Told][] = [
  [
    /\/me\/orders$/,
    ({ side, qty: units, symbol = '' }, outcome) =>
      `Your order to ${side} ${units} ${symbol} reached the exchange. ${outcomeWords(outcome as OrderOutcome, symbol)}`,
  ],
  [
    /\/me\/tickets$/,
    ({ side, qty: units, symbol }, ticket) =>
      `Your order to ${side} ${units} ${symbol} reached the broker as ticket ${(ticket as OrderTicket).no}.`,
  ],
  [/\/me\/orders\/[^/]+\/cancel$/, () => 'Your order was cancelled.'],
  [/\/me\/tickets\/[^/]+\/withdraw$/, () => 'Your order was withdrawn from the broker.'],
  [/\/me\/deposits$/, ({ amount }) => `Your payment of ${amount} into the trading cash went through.`],
  [/\/me\/withdrawals$/, ({ amount }) => `Your payment of ${amount} to your bank account went through.`],
  [/\/listings\/([^/]+)\/dividend$/, ({ perUnit }, _, symbol) => `The dividend of ${perUnit} per unit of ${symbol} was paid.`],
  [/\/listings\/([^/]+)\/issue$/, ({ qty: units }, _, symbol) => `Your issue of ${units} further ${symbol} went through.`],
  [/\/tickets\/[^/]+\/execute$/, () => 'The ticket was executed.'],
  [/\/tickets\/[^/]+\/reject$/, () => 'The ticket was rejected.'],
  [/\/house$/, ({ listing }) => `${(listing as unknown as { name: string }).name} is booked in the custodial account.`],
  [/\/custody\/allocate$/, ({ qty: units, symbol, email }) => `Your booking of ${units} ${symbol} for ${email} went through.`],
];

export function settledWords({ wish: [address, body], outcome }: Settled): string {
  for (const [pattern, words] of WORDS) {
    const found = pattern.exec(address);
    if (found) return words(body as Record<string, string>, outcome, decodeURIComponent(found[1] ?? ''));
  }
  return 'What you sent without an answer was carried out.';
}
