// All accounts and their holders, which staff see with every answer. There are thousands, and a press moves a few of them: the rest is kept,
// and a page that says which state it has gets only what moved since.
import { randomUUID } from 'node:crypto';
import { accountRef } from '#bank/rules/book.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankAccount, BankView, Customer } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../../base/data/database.ts';
import { kept } from '../../base/data/kept.ts';
import { everybody } from '../../base/people/sessions.ts';
import { begunChecks, kycFiles } from '../../identity-check/review.ts';
import { kycStatus } from '../../identity-check/store.ts';
import { type Account, allAccounts } from '../accounts.ts';
import { balanceOf } from '../book.ts';
import { cardCounts } from '../cards/cards.ts';
import { addUp } from '../journal/check-book.ts';
import { terminals } from '../pos/terminals.ts';
import { shownBalance, shownHolding } from '../shown-account.ts';
import { sponsorships } from '../sponsorships.ts';
import { blocks } from './blocks.ts';

interface Listed {
  /** Another one whenever anything but the bookings has changed. */
  mark: string;
  accounts: Map<string, { account: Account; shown: Omit<BankAccount, keyof ReturnType<typeof shownBalance>> }>;
  customers: Map<string, { own: readonly Account[]; shown: Omit<Customer, 'turnover'> }>;
}

/** A present whose giver has left waits on for whoever it is for. */
const GONE = { id: '', name: '', email: '' };

/** Without what bookings move. */
function readAll(database: Database): Listed {
  const people = everybody(database);
  const holders = new Map(people.map((person) => [person.id, person]));
  const sponsored = sponsorships(database);
  const held = new Map<string, Account[]>();
  const accounts: Listed['accounts'] = new Map();
  for (const account of allAccounts(database)) {
    const { id, holder } = account;
    accounts.set(id, { account, shown: shownHolding(database, account, holders.get(holder) ?? GONE, sponsored.get(id)) });
    const own = held.get(holder);
    if (own) own.push(account);
    else held.set(holder, [account]);
  }
  const [blocked, cards, pos] = [blocks(database), cardCounts(database), terminals(database)];
  const checked = new Set(begunChecks(database));
  const customers: Listed['customers'] = new Map();
  for (const { id, name, email } of people) {
    const own = held.get(id);
    if (!own) continue;
    const block = blocked.get(id);
    const isKnown = checked.has(id);
    const shown = {
      ...{
        key: id,
        name,
        email,
        accounts: own.map((account) => account.id),
        currencies: [...new Set(own.map(({ currency }) => currency))],
      },
      cards: own.reduce((sum, account) => sum + (cards.get(account.id) ?? 0), 0),
      pos: pos.get(id) ?? '',
      ...{ light: block ? ('red' as const) : ('green' as const), note: block?.note ?? '', canBlock: !block, canUnblock: !!block },
      identity: isKnown ? (kycStatus(database, id).state ?? '') : 'not started',
      kycId: isKnown ? id : '',
      ...(isKnown && { kycFiles: kycFiles(database, id) }),
    };
    customers.set(id, { own, shown });
  }
  return { mark: randomUUID().slice(0, 8), accounts, customers };
}

const lastBooking = (database: Database): number =>
  row<{ last: number }>(database, 'select coalesce(max(booking), 0) as last from bank_bookings')!.last;

/** The accounts that were booked on since then. */
const movedSince = (database: Database, booking: number): string[] =>
  rows<{ ref: string }>(
    database,
    'select debit as ref from bank_bookings where booking > ?1 union select credit from bank_bookings where booking > ?1',
    booking,
  ).flatMap(({ ref }) => (ref.startsWith('acc:') ? ref.slice('acc:'.length) : []));

const balances = new WeakMap<Database, { upTo: number; known: Map<string, number> }>();

function balancesNow(database: Database): (account: Account) => number {
  const now = balances.get(database) ?? { upTo: 0, known: new Map<string, number>() };
  balances.set(database, now);
  if (now.known.size > 0) for (const id of movedSince(database, now.upTo)) now.known.delete(id);
  now.upTo = lastBooking(database);
  return (account) => {
    const balance = now.known.get(account.id) ?? balanceOf(database, account);
    now.known.set(account.id, balance);
    return balance;
  };
}

/** What moved on each account, in cents. */
function turnovers(database: Database): (account: Account) => number {
  const { debit, credit } = addUp(database);
  return ({ id, currency }) => {
    const key = `${accountRef(id)}\n${currency}`;
    return (debit.get(key)?.amount ?? 0) + (credit.get(key)?.amount ?? 0);
  };
}

function turnoverOf(own: readonly Account[], moved: (account: Account) => number): string[] {
  const sums = new Map<string, number>();
  for (const account of own) sums.set(account.currency, (sums.get(account.currency) ?? 0) + moved(account));
  return [...sums].map(([currency, sum]) => (sums.size > 1 ? `${currency} ${fmt(sum)}` : fmt(sum)));
}

/** `known` is the state that the page has. */
export function listed(database: Database, known = ''): Pick<BankView, 'accounts' | 'customers' | 'state' | 'onlyChanges'> {
  const all = kept(database, 'accounts and customers', () => readAll(database));
  const [mark, booking] = known.split('-');
  const isKnown = mark === all.mark;
  const accounts = isKnown ? movedSince(database, Number(booking)).flatMap((id) => all.accounts.get(id) ?? []) : [...all.accounts.values()];
  const customers = isKnown
    ? [...new Set(accounts.map(({ account }) => account.holder))].flatMap((holder) => all.customers.get(holder) ?? [])
    : [...all.customers.values()];
  const [balance, moved] = [balancesNow(database), turnovers(database)];
  return {
    state: `${all.mark}-${lastBooking(database)}`,
    ...(isKnown && { onlyChanges: true as const }),
    accounts: accounts.map(({ account, shown }) => ({ ...shown, ...shownBalance(account.currency, balance(account)) })),
    customers: customers.map(({ own, shown }) => ({ ...shown, turnover: turnoverOf(own, moved) })),
  };
}
