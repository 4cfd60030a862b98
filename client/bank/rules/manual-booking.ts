// Bookings that staff make by hand.
import { accountRef, type Booking } from './book.ts';
import type { BankAccount, LedgerAccount } from './records.ts';

/** Where staff stand when they book: at a customer's account, or at something that the bank owns. */
export interface BookedOn {
  ref: string;
  currency: string;
  isHolding: boolean;
}

/** Money in is credited to a customer; what the bank owns grows by a debit. */
export function sidesOf(way: string, { ref, isHolding }: BookedOn, counter: string): Pick<Booking, 'debit' | 'credit'> {
  const isDebit = (way === 'in') === isHolding;
  return isDebit ? { debit: ref, credit: counter } : { debit: counter, credit: ref };
}

/** What the other side can be: the bank's own, and for a holding also customers. */
export function countersOf(
  { ref, currency, isHolding }: BookedOn,
  ledger: readonly LedgerAccount[],
  accounts: readonly BankAccount[],
): [ref: string, label: string][] {
  const own = ledger.filter((one) => one.ref !== ref && ['', currency].includes(one.currency));
  const customers = isHolding ? accounts.filter((one) => one.status === 'active' && one.currency === currency) : [];
  return [
    ...own.map((one): [string, string] => [one.ref, one.label]),
    ...customers.map(({ id, number, holderName }): [string, string] => [accountRef(id), `${number} · ${holderName}`]),
  ];
}
