// The example bank of a visitor: a whole book that the tab keeps.
import { accountNumber, accountRef, type Booking, dayOf, type Entry, statementsOf } from './book.ts';
import { fmt } from './money.ts';
import type { BankAccount, BankView, Fee, Rate } from './records.ts';

interface DemoAccount {
  id: string;
  number: string;
  type: string;
  currency: string;
  openedAt: string;
  /** Only of an account that was opened for somebody else. */
  sponsoring?: { holderName: string; holderEmail: string; relation: string; identifyBy: string };
}

export interface DemoCard {
  id: string;
  number: string;
  accountId: string;
  name: string;
  kind: string;
  blocked: '' | 'member';
  daily: number;
  monthly: number;
  validThru: string;
  orderedAt: string;
}

export interface DemoBook {
  /** Of the next account. */
  next: number;
  /** Of the next booking. */
  booking: number;
  since: string;
  accounts: DemoAccount[];
  entries: Booking[];
  cards: DemoCard[];
}

export interface DemoBank {
  building: { number: string; name: string };
  types: readonly string[];
  currencies: readonly string[];
  /** What the bank itself takes. */
  fees: Fee[];
  /** On the back of every card of the example. */
  securityCode: string;
  now(): Date;
  /** The one thing that the example asks the server. */
  demoRate(from: string, to: string): Promise<Rate>;
  /** Keeps the book, once it has changed. */
  keep(book: DemoBook): void;
}

export const DAY = 86_400_000;
const FIRST_SEQUENCE = 900_000;

const demoNumber = (bank: Pick<DemoBank, 'building'>, sequence: number): string => accountNumber(bank.building.number, sequence);

export function openAccount(bank: DemoBank, book: DemoBook, account: Pick<DemoAccount, 'type' | 'currency' | 'sponsoring'>): DemoAccount {
  const opened = {
    id: `demo-${book.next}`,
    number: demoNumber(bank, FIRST_SEQUENCE + book.next),
    ...account,
    openedAt: bank.now().toISOString(),
  };
  book.accounts.push(opened);
  book.next += 1;
  return opened;
}

/** Enters a booking and gives its number. */
export function enter(bank: DemoBank, book: DemoBook, entry: Entry): number {
  const booking = book.booking;
  book.entries.push({ id: `demo-b${booking}`, booking, date: dayOf(bank.now()), reference: '', ...entry });
  book.booking += 1;
  return booking;
}

/** A visitor's book begins with an example, that of somebody signed in with nothing. */
export function newBook(bank: DemoBank, withExample: boolean): DemoBook {
  const book: DemoBook = { next: 1, booking: 1, since: bank.now().toISOString(), accounts: [], entries: [], cards: [] };
  if (!withExample) return book;
  const euros = openAccount(bank, book, { type: 'private', currency: 'EUR' });
  const dollars = openAccount(bank, book, { type: 'business', currency: 'USD' });
  const examples: [account: DemoAccount, other: string, change: number, text: string, daysAgo: number][] = [
    [euros, 'Cash & deposits', 10_000_00, 'Opening deposit', 30],
    [euros, 'Example Trading Ltd', 3_200_00, 'Salary', 14],
    [euros, 'Example Store', -84_90, 'Card payment', 9],
    [euros, 'Example Estates Ltd', -665_10, 'Rent', 3],
    [dollars, 'Cash & deposits', 50_000_00, 'Opening deposit', 28],
    [dollars, 'Example Supplies Ltd', -1_800_00, 'Supplier payment', 6],
  ];
  for (const [{ id, currency }, other, change, text, daysAgo] of examples) {
    const own = accountRef(id);
    const sides = change > 0 ? { debit: other, credit: own } : { debit: own, credit: other };
    const date = dayOf(new Date(bank.now().getTime() - daysAgo * DAY));
    enter(bank, book, { ...sides, amount: Math.abs(change), text, date, currency });
  }
  return book;
}

/** The book that a tab kept, if it is one. */
export function readBook(kept: string | null): DemoBook | undefined {
  try {
    const book = JSON.parse(kept ?? '') as Partial<DemoBook> | null;
    return Array.isArray(book?.accounts) && Array.isArray(book.entries) ? ({ cards: [], ...book } as DemoBook) : undefined;
  } catch {
    return undefined;
  }
}

export function demoBalance({ entries }: DemoBook, id: string): number {
  const ref = accountRef(id);
  return entries.reduce((sum, { debit, credit, amount }) => sum + (credit === ref ? amount : 0) - (debit === ref ? amount : 0), 0);
}

export function demoView({ building, fees }: Pick<DemoBank, 'building' | 'fees'>, { accounts, cards, entries, since }: DemoBook): BankView {
  const numbers = new Map(accounts.map(({ id, number }) => [accountRef(id), number]));
  const statements = statementsOf(
    entries,
    accounts.map(({ id }) => accountRef(id)),
    (ref) => numbers.get(ref) ?? ref,
  );
  const own = accounts.filter(({ sponsoring }) => !sponsoring);
  return {
    building,
    fees,
    user: { username: 'Demo', name: 'Demo visitor', since, addresses: ['demo@zunt.example'] },
    accounts: own.map(({ id, number, type, currency, openedAt }): BankAccount => {
      const balance = fmt(statements.get(accountRef(id))!.balance);
      const state = { status: 'active' as const, balance, balanceText: `${currency} ${balance}` };
      return { id, number, type, currency, openedAt, holderName: 'Demo visitor', ...state };
    }),
    statements: Object.fromEntries(accounts.map(({ id }) => [id, statements.get(accountRef(id))!.rows])),
    cards: cards.map(({ id, accountId, number, name, kind, blocked, daily, monthly, orderedAt }) => {
      const account = accounts.find((one) => one.id === accountId);
      const of = { accountId, accountNumber: account?.number ?? '', currency: account?.currency ?? '' };
      const limits = { daily: fmt(daily), monthly: fmt(monthly) };
      return { id, ...of, last4: number.slice(-4), name, kind, state: 'active', blocked, ...limits, orderedAt };
    }),
    sponsoring: accounts.flatMap(({ id, number, type, currency, sponsoring }) =>
      sponsoring ? [{ id, number, type, currency, status: 'active', ...sponsoring, identified: false }] : [],
    ),
  };
}
