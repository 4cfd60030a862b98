// What an exchange of currencies books and tells, in the example and at the bank.
import { accountRef, type Entry } from './book.ts';
import { fmt, rateText } from './money.ts';
import type { Quote } from './records.ts';

interface Side {
  id: string;
  currency: string;
}
interface Exchanged {
  source: Side;
  target: Side;
  amount: number;
  arriving: number;
  cost: number;
}

/** Each currency balances by itself: the exchange takes the one and gives the other. */
export function exchangeEntries(
  { source, target, amount, arriving, cost }: Exchanged,
  own = { exchange: 'Currency exchange', fees: 'Fees & charges' },
): Entry[] {
  const from = accountRef(source.id);
  const entries: Entry[] = [
    { debit: from, credit: own.exchange, amount, text: `Currency exchange into ${target.currency}`, currency: source.currency },
    {
      debit: own.exchange,
      credit: accountRef(target.id),
      amount: arriving,
      text: `Currency exchange from ${source.currency}`,
      currency: target.currency,
    },
  ];
  if (cost) entries.push({ debit: from, credit: own.fees, amount: cost, text: 'Currency exchange commission', currency: source.currency });
  return entries;
}

interface Quoted {
  from: string;
  to: string;
  amount: number;
  arriving: number;
  cost: number;
  rate: number;
  source: string;
  at: string;
}

export const quoteOf = ({ from, to, amount, arriving, cost, rate, source, at }: Quoted): Quote => ({
  from,
  to,
  rate: rateText(rate),
  source,
  at,
  converted: `${to} ${fmt(arriving)}`,
  fee: `${from} ${fmt(cost)}`,
  total: `${from} ${fmt(amount + cost)}`,
});
