// Payments by card. What was paid is held on the account at once, and leaves it with the next reconciliation.
import { accountRef } from '#bank/rules/book.ts';
import { costOf, fmt } from '#bank/rules/money.ts';
import type { CardPayment, ReconciliationRun } from '#bank/rules/records.ts';
import { type Database, everyNowAndThen, inOneStep, row, rows, run } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { accountById } from '../accounts.ts';
import { balanceOn, book, freeOn, NOT_COVERED } from '../book.ts';
import { allFees } from '../exchange/fees.ts';
import { hold, release } from '../holds.ts';
import { type Card, isOver, maskedCard } from './cards.ts';
import { collectInstalments, drawForPayment } from './credits.ts';

export const paymentTables = `
  create table bank_card_payments (
    no integer primary key autoincrement, card text not null references bank_cards, account text not null references bank_accounts,
    merchant text not null, sector text not null, amount integer not null, paid_at integer not null, reason text not null,
    run integer, booking integer references bank_bookings);
  create index bank_card_payments_of_account on bank_card_payments (account, no);
  create index bank_card_payments_of_card on bank_card_payments (card, paid_at);
  create index bank_card_payments_waiting on bank_card_payments (no) where run is null and reason = '';
  create table bank_card_runs (no integer primary key autoincrement, cutoff integer not null unique, count integer not null, totals text not null, matched integer not null);
  insert into bank_fees values ('card', 'Card payments', '0.00', '140');`;

const LISTED_PAYMENTS = 200;
const LISTED_RUNS = 60;
const HALF_DAY = 12 * 3600_000;
const CLEARING = 'gl:cards';

interface Purchase {
  merchant: string;
  sector: string;
  amount: number;
}

const spentSince = (database: Database, card: string, since: number): number =>
  row<{ spent: number }>(
    database,
    `select coalesce(sum(amount), 0) as spent from bank_card_payments where card = ? and paid_at >= ? and reason = ''`,
    card,
    since,
  )!.spent;

/** Why the bank does not let a card pay this; empty when it does. */
function refusalOf(database: Database, card: Card, amount: number, at: number): string {
  const account = accountById(database, card.account)!;
  const day = new Date(at);
  const today = Date.UTC(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate());
  const thisMonth = Date.UTC(day.getUTCFullYear(), day.getUTCMonth(), 1);
  if (card.blocked) return 'Card blocked';
  if (isOver(card, at)) return 'Card expired';
  if (card.state === 'ordered') return 'Card not delivered yet';
  if (card.kind === 'offline') return 'An offline card pays by its code';
  if (account.status !== 'active') return 'Account blocked';
  if (spentSince(database, card.id, today) + amount > card.daily) return 'Above the daily limit';
  if (spentSince(database, card.id, thisMonth) + amount > card.monthly) return 'Above the monthly limit';
  return '';
}

/** What a merchant sends: the bank takes it or says why not, and keeps either. Gives the reason, empty when it was paid. */
export function payByCard(database: Database, card: Card, { merchant, sector, amount }: Purchase, at = Date.now()): string {
  return inOneStep(database, () => {
    const account = accountById(database, card.account)!;
    let reason = refusalOf(database, card, amount, at);
    const missing = amount - Math.max(0, freeOn(database, account));
    if (!reason && missing > 0 && !drawForPayment(database, card, { amount: missing, text: merchant, at })) reason = NOT_COVERED;
    const { no } = row<{ no: number }>(
      database,
      `insert into bank_card_payments (card, account, merchant, sector, amount, paid_at, reason) values (?, ?, ?, ?, ?, ?, ?) returning no`,
      ...[card.id, account.id, merchant, sector, amount, at, reason],
    )!;
    if (!reason) hold(database, `payment:${no}`, { account: account.id, amount });
    return reason;
  });
}

interface KeptPayment {
  no: number;
  last4: string;
  number: string;
  currency: string;
  merchant: string;
  sector: string;
  amount: number;
  paid_at: number;
  reason: string;
  debited_at: number | null;
  reversed: number;
}

/** The newest payments of these accounts, newest first. */
export const cardPayments = (database: Database, accounts: readonly string[]): CardPayment[] =>
  rows<KeptPayment>(
    database,
    `select bank_card_payments.no, last4, bank_accounts.number, bank_accounts.currency, merchant, sector, bank_card_payments.amount, paid_at, reason,
       booked_at as debited_at, exists (select 1 from bank_bookings as mirror where mirror.reverses = bank_card_payments.booking) as reversed
     from bank_card_payments join bank_cards on bank_cards.id = card join bank_accounts on bank_accounts.id = bank_card_payments.account
       left join bank_bookings on bank_bookings.booking = bank_card_payments.booking
     where bank_card_payments.account in (select value from json_each(?)) order by paid_at desc, bank_card_payments.no desc limit ${LISTED_PAYMENTS}`,
    JSON.stringify(accounts),
  ).map(({ no, last4, number, currency, merchant, sector, amount, paid_at, reason, debited_at, reversed }) => ({
    ...{ no: String(no), accountNumber: number, card: maskedCard({ last4 }), merchant, sector, currency, reason },
    paidAt: new Date(paid_at).toISOString(),
    debitedAt: debited_at ? new Date(debited_at).toISOString() : '',
    amount: fmt(-amount),
    status: reason ? 'rejected' : reversed ? 'reversed' : 'successful',
  }));

interface Waiting {
  no: number;
  account: string;
  currency: string;
  merchant: string;
  last4: string;
  amount: number;
}

/** Takes what was paid before a time from the accounts, and the merchants' commission from what goes to them. */
export function reconcile(database: Database, cutoff: number): void {
  inOneStep(database, () => {
    if (row(database, 'select 1 from bank_card_runs where cutoff >= ?', cutoff)) return;
    const waiting = rows<Waiting>(
      database,
      `select no, bank_card_payments.account, bank_accounts.currency, merchant, last4, amount
       from bank_card_payments join bank_accounts on bank_accounts.id = bank_card_payments.account join bank_cards on bank_cards.id = card
       where run is null and reason = '' and paid_at < ? order by no`,
      cutoff,
    );
    const fees = allFees(database);
    const sums = new Map<string, { before: number; debited: number; commission: number }>();
    const { no: last } = row<{ no: number }>(database, 'select coalesce(max(no), 0) as no from bank_card_runs')!;
    // An account may have been blocked since it paid: the merchant gets their money all the same.
    const booker = { as: 'staff', by: 'bank' } as const;
    for (const { no, account, currency, merchant, last4, amount } of waiting) {
      const sum = sums.get(currency) ?? { before: balanceOn(database, CLEARING, currency), debited: 0, commission: 0 };
      release(database, `payment:${no}`);
      const sides = { debit: accountRef(account), credit: CLEARING };
      const reference = `${merchant} · ${maskedCard({ last4 })}`;
      const booking = book(database, { ...sides, amount, currency, text: 'Card payment', reference }, booker, { at: cutoff });
      run(database, 'update bank_card_payments set run = ?, booking = ? where no = ?', last + 1, booking, no);
      sum.debited += amount;
      sum.commission += Math.min(amount, costOf(fees, 'card', amount));
      sums.set(currency, sum);
    }
    let matched = true;
    const totals = [...sums].map(([currency, { before, debited, commission }]) => {
      const text = `Card payments, run ${last + 1}`;
      if (commission) book(database, { debit: CLEARING, credit: 'gl:fees', amount: commission, currency, text }, booker, { at: cutoff });
      const credited = balanceOn(database, CLEARING, currency) - before;
      matched &&= credited + commission === debited;
      return { currency, debited: fmt(debited), credited: fmt(credited), commission: fmt(commission) };
    });
    run(
      database,
      'insert into bank_card_runs (cutoff, count, totals, matched) values (?, ?, ?, ?)',
      ...[cutoff, waiting.length, JSON.stringify(totals), matched ? 1 : 0],
    );
  });
}

/** The last 00:00 or 12:00 UTC. */
const lastCutoff = (now = Date.now()): number => Math.floor(now / HALF_DAY) * HALF_DAY;

const LOOKS_EACH_MS = 60_000;

/** Takes card payments twice a day and instalments when they are due, also on a server that slept through the hour. */
export function collectOnTime({ database }: Platform): void {
  everyNowAndThen(database, LOOKS_EACH_MS, 'The card reconciliation', () => reconcile(database, lastCutoff()));
  everyNowAndThen(database, LOOKS_EACH_MS, 'The collection of instalments', () => collectInstalments(database));
}

export const reconciliations = (database: Database): ReconciliationRun[] =>
  rows<{ no: number; cutoff: number; count: number; totals: string; matched: number }>(
    database,
    `select * from bank_card_runs order by cutoff desc limit ${LISTED_RUNS}`,
  ).map(({ no, cutoff, count, totals, matched }) => ({
    no: String(no),
    cutoff: new Date(cutoff).toISOString(),
    count,
    totals: JSON.parse(totals),
    matched: !!matched,
  }));
