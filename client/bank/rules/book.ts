// The double-entry book. A booking takes an amount from one side and gives it to the other, so it balances by its form. Money that
// comes into an account is credited to it.
import { fmt } from './money.ts';
import type { StatementRow } from './records.ts';

export interface Booking {
  id: string;
  booking: number;
  date: string;
  text: string;
  reference: string;
  /** `acc:` and an account's id, else the bank's own or an outside party. */
  debit: string;
  credit: string;
  amount: number;
  currency: string;
  reversed?: boolean;
  reversal?: boolean;
}

/** What is booked, before it has its number. */
export type Entry = Pick<Booking, 'debit' | 'credit' | 'amount' | 'text' | 'currency'> & Partial<Pick<Booking, 'date' | 'reference'>>;

export const accountRef = (id: string): string => `acc:${id}`;

interface Statement {
  balance: number;
  rows: StatementRow[];
}

/** The statements of all these sides, in one walk through the book. */
export function statementsOf(bookings: Iterable<Booking>, refs: Iterable<string>, nameOf: (ref: string) => string): Map<string, Statement> {
  const statements = new Map([...refs].map((ref): [string, Statement] => [ref, { balance: 0, rows: [] }]));
  const write = (booking: Booking, own: string, other: string, change: number): void => {
    const statement = statements.get(own);
    if (!statement) return;
    statement.balance += change;
    statement.rows.push({
      id: booking.id,
      booking: booking.booking,
      date: booking.date,
      text: booking.text,
      reference: booking.reference,
      counterpart: nameOf(other),
      amount: fmt(change),
      balance: fmt(statement.balance),
      currency: booking.currency,
      reversed: !!booking.reversed,
      reversal: !!booking.reversal,
    });
  };
  for (const booking of bookings) {
    write(booking, booking.debit, booking.credit, -booking.amount);
    write(booking, booking.credit, booking.debit, booking.amount);
  }
  return statements;
}

/** The day in UTC, as bookings and papers carry it. */
export const dayOf = (time: Date): string => time.toISOString().slice(0, 10);

/** What a statement says of a booking. */
export const rowText = ({ text, reference, reversed }: Pick<StatementRow, 'text' | 'reference' | 'reversed'>): string =>
  [text, reference, reversed && 'reversed'].filter(Boolean).join(' · ');

const CHECK = 97n;

/** An account's number: its building, its place in the bank, and two digits that show a wrong one. */
export function accountNumber(building: string, sequence: number): string {
  const place = String(sequence).padStart(6, '0');
  const check = 98n - (BigInt(`${building}${place}00`) % CHECK);
  return `${building}-${place}-${String(check).padStart(2, '0')}`;
}
