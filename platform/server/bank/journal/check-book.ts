// Whether the bank's book is in order, and what its sides come to. The bookings themselves are added up, not what was kept of them.
import { fmt } from '#bank/rules/money.ts';
import type { BookkeepingCheck, LedgerSum } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../../base/data/database.ts';
import { kept } from '../../base/data/kept.ts';
import { ledgerAccounts } from '../ledger.ts';

const LISTED_PROBLEMS = 50;
const CUSTOMERS = 'Customer accounts';
const SIDES = ['debit', 'credit'] as const;

interface Sum {
  debit: number;
  credit: number;
}

interface SideSum {
  ref: string;
  currency: string;
  amount: number;
  count: number;
  /** Bookings whose amount is not above nothing. */
  odd: number;
}

interface AddedUp {
  upTo: number;
  debit: Map<string, SideSum>;
  credit: Map<string, SideSum>;
}
const addedUp = new WeakMap<Database, AddedUp>();

/** What was booked stays as it is, so only what came since the last time is added. */
export function addUp(database: Database): AddedUp {
  const sums = addedUp.get(database) ?? { upTo: 0, debit: new Map(), credit: new Map() };
  const { last } = row<{ last: number }>(database, 'select coalesce(max(booking), 0) as last from bank_bookings')!;
  for (const side of SIDES) {
    const fresh = rows<SideSum>(
      database,
      `select ${side} as ref, currency, sum(amount) as amount, count(*) as count, sum(amount <= 0) as odd
       from bank_bookings where booking > ? and booking <= ? group by ${side}, currency`,
      sums.upTo,
      last,
    );
    for (const one of fresh) {
      const key = `${one.ref}\n${one.currency}`;
      const { amount = 0, count = 0, odd = 0 } = sums[side].get(key) ?? {};
      sums[side].set(key, { ...one, amount: amount + one.amount, count: count + one.count, odd: odd + one.odd });
    }
  }
  sums.upTo = last;
  addedUp.set(database, sums);
  return sums;
}

const sumOf = (sums: Map<string, Sum>, key: string): Sum => {
  const sum = sums.get(key) ?? { debit: 0, credit: 0 };
  sums.set(key, sum);
  return sum;
};

const sorted = (sums: Map<string, Sum>): [string, Sum][] => [...sums].sort(([one], [other]) => (one < other ? -1 : 1));

/** Every booking names two sides that exist and take its currency; then both are summed by themselves. */
export function checkBook(database: Database): { check: BookkeepingCheck; trialBalance: LedgerSum[] } {
  const own = new Map(ledgerAccounts(database).map(({ ref, label, currency }) => [ref, { label, currency }]));
  const accounts = kept(
    database,
    'accounts in the book',
    () =>
      new Map(
        rows<{ ref: string; currency: string }>(database, `select 'acc:' || id as ref, currency from bank_accounts`).map(
          ({ ref, currency }) => [ref, { label: CUSTOMERS, currency }] as const,
        ),
      ),
  );
  const sums = addUp(database);
  const totals = new Map<string, Sum>();
  const trial = new Map<string, Sum>();
  const problems: { text: string }[] = [];
  let more = 0;
  let bookings = 0;
  const note = (count: number, where: string, values: string[], words: (booking: number) => string): void => {
    const room = LISTED_PROBLEMS - problems.length;
    const sql = `select booking from bank_bookings where ${where} order by booking limit ${room}`;
    const listed = room > 0 ? rows<{ booking: number }>(database, sql, ...values) : [];
    problems.push(...listed.map(({ booking }) => ({ text: words(booking) })));
    more += count - listed.length;
  };
  for (const side of SIDES) {
    bookings = 0;
    for (const { ref, currency, amount, count, odd } of sums[side].values()) {
      bookings += count;
      const known = own.get(ref) ?? accounts.get(ref);
      sumOf(trial, `${known?.label ?? ref}\n${currency}`)[side] += amount;
      if (known && ['', currency].includes(known.currency)) sumOf(totals, currency)[side] += amount;
      else {
        const text = (booking: number) => `Booking ${booking}: no account in ${currency} on the ${side} side`;
        note(count, `${side} = ? and currency = ?`, [ref, currency], text);
      }
      if (odd && side === 'debit') {
        const text = (booking: number) => `Booking ${booking}: the amount is not above zero`;
        note(odd, 'debit = ? and currency = ? and amount <= 0', [ref, currency], text);
      }
    }
  }
  const isEven = [...totals.values()].every(({ debit, credit }) => debit === credit);
  return {
    check: {
      ok: !problems.length && isEven,
      bookings,
      problems,
      more,
      totals: sorted(totals).map(([currency, { debit, credit }]) => {
        return { currency, debit: fmt(debit), credit: fmt(credit), equal: debit === credit };
      }),
    },
    trialBalance: sorted(trial).map(([key, { debit, credit }]) => {
      const [account = '', currency = ''] = key.split('\n');
      return { account, currency, debit: fmt(debit), credit: fmt(credit) };
    }),
  };
}
