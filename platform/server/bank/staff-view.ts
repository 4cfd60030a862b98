// What the bank's staff see: its customers, what it owns itself, its book as a whole, and whether that is in order.
import { accountRef, type Booking, fromTheBanksSide, statementsOf } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankView, BookkeepingCheck, Customer, Fee, Holding, LedgerSum } from '#bank/rules/records.ts';
import { type Database, rows } from '../base/database.ts';
import { type Account, BUILDING } from './accounts.ts';
import { bookings, type KeptBooking } from './book.ts';
import { holdingRef, ledgerAccounts } from './ledger.ts';
import { shownAccount } from './member-view.ts';

const LISTED_PROBLEMS = 50;
const CUSTOMERS = 'Customer accounts';

export const HOLDING_KINDS = [
  { key: 'deposit', label: 'Deposit' },
  { key: 'security', label: 'Security' },
  { key: 'metal', label: 'Precious metal' },
  { key: 'property', label: 'Property' },
];

interface Sum {
  debit: number;
  credit: number;
}

function sumOf(sums: Map<string, Sum>, key: string): Sum {
  const sum = sums.get(key) ?? { debit: 0, credit: 0 };
  sums.set(key, sum);
  return sum;
}

/** Every booking names two sides that exist and take its currency; then both are summed by themselves. */
function checkBook(book: readonly KeptBooking[], currencies: ReadonlyMap<string, string>): BookkeepingCheck {
  const problems: { text: string }[] = [];
  const totals = new Map<string, Sum>();
  for (const { booking, amount, currency, ...sides } of book) {
    for (const side of ['debit', 'credit'] as const) {
      const isKnown = ['', currency].includes(currencies.get(sides[side]) ?? 'none');
      if (isKnown) sumOf(totals, currency)[side] += amount;
      else problems.push({ text: `Booking ${booking}: no account in ${currency} on the ${side} side` });
    }
    if (!(amount > 0)) problems.push({ text: `Booking ${booking}: the amount is not above zero` });
  }
  const sums = [...totals].sort(([one], [other]) => (one < other ? -1 : 1));
  return {
    ok: !problems.length && sums.every(([, { debit, credit }]) => debit === credit),
    bookings: book.length,
    problems: problems.slice(0, LISTED_PROBLEMS),
    more: Math.max(0, problems.length - LISTED_PROBLEMS),
    totals: sums.map(([currency, { debit, credit }]) => ({ currency, debit: fmt(debit), credit: fmt(credit), equal: debit === credit })),
  };
}

interface Person {
  id: string;
  name: string;
  email: string;
}

function customersOf(accounts: readonly Account[], people: ReadonlyMap<string, Person>): Customer[] {
  const held = new Map<string, Account[]>();
  for (const account of accounts) held.set(account.holder, [...(held.get(account.holder) ?? []), account]);
  return [...people.values()].flatMap(({ id, name, email }) => {
    const own = held.get(id);
    const currencies = [...new Set(own?.map(({ currency }) => currency))];
    return own ? [{ key: id, name, email, accounts: own.map((account) => account.id), currencies }] : [];
  });
}

/** What is open on the page; its statement comes along. */
export interface Open {
  account?: string;
  holding?: string;
}

export function staffView(database: Database, open: Open = {}): BankView {
  const people = new Map(rows<Person>(database, 'select id, name, email from people order by name').map((person) => [person.id, person]));
  const accounts = rows<Account>(database, 'select * from bank_accounts order by opened_at, number');
  const ledger = ledgerAccounts(database);
  const holdings = rows<{ key: string; name: string; kind: string; currency: string; note: string }>(
    database,
    'select key, name, kind, currency, note from bank_holdings order by opened_at, key',
  );
  const names = new Map([
    ...ledger.map(({ ref, label }) => [ref, label] as const),
    ...accounts.map(({ id, number }) => [accountRef(id), number] as const),
  ]);
  const nameOf = (ref: string): string => names.get(ref) ?? ref;
  const isOwn = new Set(ledger.map(({ ref }) => ref));
  const book = bookings(database);
  const bookers = new Map(book.map(({ id, booked_by }) => [id, people.get(booked_by)?.name ?? 'Bank']));

  const sides = new Map<string, Sum>();
  const trial = new Map<string, Sum>();
  for (const { debit, credit, amount, currency } of book) {
    sumOf(sides, debit).debit += amount;
    sumOf(sides, credit).credit += amount;
    sumOf(trial, `${isOwn.has(debit) ? nameOf(debit) : CUSTOMERS}\n${currency}`).debit += amount;
    sumOf(trial, `${isOwn.has(credit) ? nameOf(credit) : CUSTOMERS}\n${currency}`).credit += amount;
  }
  /** What customers have there; the bank's own holdings have the opposite. */
  const balanceOf = (ref: string): number => (sides.get(ref)?.credit ?? 0) - (sides.get(ref)?.debit ?? 0);
  const account = accounts.find(({ id }) => id === open.account);
  const holding = holdings.find(({ key }) => key === open.holding);
  const rowsOf = (ref: string, of: readonly Booking[]) =>
    statementsOf(of, [ref], nameOf)
      .get(ref)!
      .rows.map((row) => ({ ...row, bookedBy: bookers.get(row.id) }));

  return {
    building: BUILDING,
    accounts: accounts.map((one) => shownAccount(one, people.get(one.holder)!, balanceOf(accountRef(one.id)))),
    customers: customersOf(accounts, people),
    ...(account && { statement: { account: account.id, rows: rowsOf(accountRef(account.id), book) } }),
    ledgerAccounts: ledger,
    holdings: holdings.map(({ key, name, kind, currency, note }): Holding => {
      const ref = holdingRef(key);
      const balance = fmt(0 - balanceOf(ref));
      const kindLabel = HOLDING_KINDS.find((one) => one.key === kind)?.label ?? kind;
      return { key, ref, name, kindLabel, currency, note, balance, balanceText: `${currency} ${balance}` };
    }),
    holdingKinds: HOLDING_KINDS,
    ...(holding && { holdingStatement: { holding: holding.key, rows: rowsOf(holdingRef(holding.key), book.map(fromTheBanksSide)) } }),
    fees: rows<Fee>(database, 'select kind, label, fixed, bps from bank_fees order by kind'),
    check: checkBook(
      book,
      new Map([
        ...ledger.map(({ ref, currency }) => [ref, currency] as const),
        ...accounts.map(({ id, currency }) => [accountRef(id), currency] as const),
      ]),
    ),
    trialBalance: [...trial]
      .sort(([one], [other]) => (one < other ? -1 : 1))
      .map(([key, { debit, credit }]): LedgerSum => {
        const [name = '', currency = ''] = key.split('\n');
        return { account: name, currency, debit: fmt(debit), credit: fmt(credit) };
      }),
    journal: book.toReversed().map(({ id, booking, date, text, reference, reversed, debit, credit, amount, currency }) => ({
      ...{ booking, date, text, reference, reversed: !!reversed },
      debit: nameOf(debit),
      credit: nameOf(credit),
      amount: `${currency} ${fmt(amount)}`,
      bookedBy: bookers.get(id) ?? 'Bank',
    })),
  };
}
