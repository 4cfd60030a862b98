// The bank's book. Every booking has two sides, so it balances; what an account holds is what the book says.
import { accountRef, type Booking, dayOf, type Entry } from '#bank/rules/book.ts';
import type { LedgerAccount } from '#bank/rules/records.ts';
import { type Database, inOneStep, row, rows, type Value } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';

/** The bank's own sides, each for every currency. */
const LEDGER = {
  'gl:opening': 'Opening balances',
  'gl:cash': 'Cash & deposits',
  'gl:cards': 'Card payments',
  'gl:outside': 'Payments with other banks',
  'gl:exchange': 'Currency exchange',
  'gl:xchg': 'ZUNT XCHG trading wallets',
  'gl:fees': 'Fees & charges',
};

/** How the book names what a customer pays into a trading wallet or out of it. */
export const WALLET_PAYMENT = { side: 'gl:xchg', reference: 'ZUNT XCHG' };

export const holdingRef = (key: string): string => `gl:${key}`;

/** All sides that are not a customer's: the bank's own, and each of its holdings in its one currency. */
export function ledgerAccounts(database: Database): LedgerAccount[] {
  const holdings = rows<{ key: string; name: string; currency: string }>(database, 'select * from bank_holdings order by opened_at, key');
  return [
    ...Object.entries(LEDGER).map(([ref, label]) => ({ ref, label, currency: '' })),
    ...holdings.map(({ key, name, currency }) => ({ ref: holdingRef(key), label: name, currency })),
  ];
}

export function balanceOf(database: Database, id: string): number {
  const ref = accountRef(id);
  const { balance } = row<{ balance: number }>(
    database,
    `select coalesce((select sum(amount) from bank_bookings where credit = ?), 0)
          - coalesce((select sum(amount) from bank_bookings where debit = ?), 0) as balance`,
    ref,
    ref,
  )!;
  return balance;
}

/** Writes a booking and gives its number. */
export function enter(database: Database, bookedBy: string, entry: Entry, at = Date.now(), reverses: number | null = null): number {
  const { date = dayOf(new Date(at)), text, reference = '', debit, credit, amount, currency } = entry;
  const { booking } = row<{ booking: number }>(
    database,
    `insert into bank_bookings (date, text, reference, debit, credit, amount, currency, booked_by, booked_at, reverses)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) returning booking`,
    date,
    text,
    reference,
    debit,
    credit,
    amount,
    currency,
    bookedBy,
    at,
    reverses,
  )!;
  return booking;
}

export type KeptBooking = Booking & { booked_by: string };

/**
 * Bookings in their order. `where` chooses among them; it is written here in the code, and `values` stand for its question marks.
 * Whether one is reversed comes as 1 or 0: the database knows nothing else.
 */
export const bookings = (database: Database, where = 'true', ...values: Value[]): KeptBooking[] =>
  rows(
    database,
    `select cast(booking as text) as id, booking, date, text, reference, debit, credit, amount, currency, booked_by,
       reverses is not null as reversal,
       exists (select 1 from bank_bookings as mirror where mirror.reverses = bank_bookings.booking) as reversed
     from bank_bookings where ${where} order by booking`,
    ...values,
  );

/** Books the mirror of a booking, once. False when that had been done before. */
export function reverse(database: Database, bookedBy: string, id: string): boolean {
  return inOneStep(database, () => {
    const [wrong] = bookings(database, 'booking = ?', id);
    if (!wrong) return refuse(404, 'This booking was not found');
    if (wrong.reversal) return refuse(409, 'A reversal cannot be reversed');
    if (wrong.reversed) return false;
    const { booking, debit, credit, amount, currency, reference } = wrong;
    if ([debit, credit].includes(WALLET_PAYMENT.side) && reference === WALLET_PAYMENT.reference) {
      // The wallet moved with it. Its money would be there twice, or nowhere.
      refuse(409, 'The customer pays this back in the trading wallet');
    }
    const mirror = { debit: credit, credit: debit, amount, currency, text: `Reversal of booking ${booking}`, reference };
    enter(database, bookedBy, mirror, Date.now(), booking);
    return true;
  });
}
