// The bank's own side: its book as a whole, and whether it is in order.
import type { Booking } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankView, BookkeepingCheck, Fee, LedgerSum } from '#bank/rules/records.ts';
import { type Database, rows } from '../base/database.ts';
import { type Account, BUILDING, LEDGER } from './accounts.ts';

const LISTED_PROBLEMS = 50;
const CUSTOMERS = 'Customer accounts';

interface Entry extends Omit<Booking, 'id'> {
  booked_by: string;
}
interface Sum {
  debit: number;
  credit: number;
}

function addTo(sums: Map<string, Sum>, key: string, side: keyof Sum, amount: number): void {
  const sum = sums.get(key) ?? { debit: 0, credit: 0 };
  sum[side] += amount;
  sums.set(key, sum);
}

/** Every booking names two accounts that exist and hold its currency; then both sides are summed by themselves. */
function checkBook(bookings: readonly Entry[], accounts: ReadonlyMap<string, Account>): BookkeepingCheck {
  const problems: { text: string }[] = [];
  const totals = new Map<string, Sum>();
  for (const { booking, amount, currency, ...sides } of bookings) {
    for (const side of ['debit', 'credit'] as const) {
      const ref = sides[side];
      const isKnown = Object.hasOwn(LEDGER, ref) || accounts.get(ref)?.currency === currency;
      if (isKnown) addTo(totals, currency, side, amount);
      else problems.push({ text: `Booking ${booking}: no account in ${currency} on the ${side} side` });
    }
    if (!(amount > 0)) problems.push({ text: `Booking ${booking}: the amount is not above zero` });
  }
  const sums = [...totals].sort(([one], [other]) => (one < other ? -1 : 1));
  return {
    ok: !problems.length && sums.every(([, { debit, credit }]) => debit === credit),
    bookings: bookings.length,
    problems: problems.slice(0, LISTED_PROBLEMS),
    more: Math.max(0, problems.length - LISTED_PROBLEMS),
    totals: sums.map(([currency, { debit, credit }]) => ({ currency, debit: fmt(debit), credit: fmt(credit), equal: debit === credit })),
  };
}

export function staffView(database: Database): BankView {
  const accounts = new Map(rows<Account>(database, 'select * from bank_accounts').map((account) => [`acc:${account.id}`, account]));
  const people = new Map(rows<{ id: string; name: string }>(database, 'select id, name from people').map(({ id, name }) => [id, name]));
  const bookings = rows<Entry>(database, 'select * from bank_bookings order by booking desc');
  const ledger = new Map<string, string>(Object.entries(LEDGER));
  const nameOf = (ref: string): string => ledger.get(ref) ?? accounts.get(ref)?.number ?? ref;

  const sums = new Map<string, Sum>();
  for (const { debit, credit, amount, currency } of bookings) {
    addTo(sums, `${ledger.get(debit) ?? CUSTOMERS}\n${currency}`, 'debit', amount);
    addTo(sums, `${ledger.get(credit) ?? CUSTOMERS}\n${currency}`, 'credit', amount);
  }
  const trialBalance = [...sums]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([key, { debit, credit }]): LedgerSum => {
      const [account = '', currency = ''] = key.split('\n');
      return { account, currency, debit: fmt(debit), credit: fmt(credit) };
    });
  return {
    building: BUILDING,
    accounts: [],
    fees: rows<Fee>(database, 'select kind, label, fixed, bps from bank_fees order by kind'),
    check: checkBook(bookings, accounts),
    trialBalance,
    journal: bookings.map(({ booking, date, text, reference, debit, credit, amount, currency, booked_by }) => ({
      booking,
      date,
      text,
      reference,
      reversed: false,
      debit: nameOf(debit),
      credit: nameOf(credit),
      amount: `${currency} ${fmt(amount)}`,
      bookedBy: people.get(booked_by) ?? 'Bank',
    })),
  };
}
