// Credit on a card, against something that its holder has: it pays what the account does not cover, and costs interest from then on. Each
// month an instalment pays a part of it back.
import { accountRef, dayOf } from '#bank/rules/book.ts';
import { bookableOf, interestOn, monthsAfter, planOf, principalOf } from '#bank/rules/credit.ts';
import { fmt } from '#bank/rules/money.ts';
import type { CreditLine } from '#bank/rules/records.ts';
import { decimalText } from '#exchange/rules/decimal.ts';
import { type Database, inOneStep, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { type Account, accountById } from '../accounts.ts';
import { book, freeOn, NOT_COVERED } from '../book.ts';
import { heldAs, hold, release } from '../holds.ts';
import type { Card } from './cards.ts';
import { freePledge, isPledgedFor, pledge, pledgeOf } from './pledges.ts';

export const creditTables = `
  create table bank_credits (
    no integer primary key autoincrement, id text not null unique, card text not null references bank_cards,
    status text not null check (status in ('active', 'ended')), most integer not null, drawn integer not null default 0,
    booked integer not null default 0, accrued integer not null default 0, accrued_at integer not null, drawn_at integer not null,
    rate integer not null, advance integer not null, months integer not null, collateral text not null, granted_at integer not null);
  create unique index bank_credits_running on bank_credits (card) where status = 'active';
  create table bank_credit_spendings (credit text not null references bank_credits (id), text text not null, at integer not null, amount integer not null);
  create index bank_credit_spendings_of_credit on bank_credit_spendings (credit);`;

/** How many instalments were taken since `drawn_at`, and what each spending still owes, with its interest until `counted_at`. */
export const instalmentTables = `
  alter table bank_credits add column paid integer not null default 0;
  alter table bank_credit_spendings add column open integer not null default 0;
  alter table bank_credit_spendings add column interest integer not null default 0;
  alter table bank_credit_spendings add column counted_at integer not null default 0;
  update bank_credit_spendings set open = amount, counted_at = at;`;

/** The account lacked the money when the next instalment was due. */
export const missedTables = `alter table bank_credits add column missed integer not null default 0;`;

interface Credit {
  no: number;
  id: string;
  card: string;
  status: 'active' | 'ended';
  most: number;
  drawn: number;
  /** Interest that was booked, in cents, and what ran up until `accrued_at`, in millionths of one. */
  booked: number;
  accrued: number;
  accrued_at: number;
  /** From here the months of the plan are counted. */
  drawn_at: number;
  paid: number;
  missed: number;
  rate: number;
  advance: number;
  months: number;
  /** In words. */
  collateral: string;
  granted_at: number;
}

interface NewCredit {
  most: number;
  rate: number;
  advance: number;
  months: number;
  collateral: { account: string; amount: number } | { symbol: string; units: string };
}

const nameOf = ({ no, granted_at }: Credit): string => `${dayOf(new Date(granted_at)).slice(2, 4)}-${String(no).padStart(4, '0')}`;
const heldFor = ({ id }: Pick<Credit, 'id'>): string => `credit:${id}`;

const runningOn = (database: Database, card: string): Credit | undefined =>
  row(database, `select * from bank_credits where card = ? and status = 'active'`, card);

const accruedOn = ({ accrued, accrued_at, drawn, rate }: Credit, now: number): number =>
  accrued + interestOn(drawn, rate, now - accrued_at);

/** What is held for a credit, once there is one. */
interface Collateral {
  worth: number;
  text: string;
  take(): void;
}

const cashText = ({ currency, number }: Account, amount: number): string => `${currency} ${fmt(amount)} on ${number}`;

function cashOf(database: Database, account: Account, wanted: { account: string; amount: number }, id: string): Collateral {
  const none = (): never => refuse(400, `Choose another ${account.currency} account of the holder`, { field: 'collateralAccount' });
  const other = accountById(database, wanted.account) ?? none();
  const isHolders = other.holder === account.holder && other.id !== account.id;
  if (!isHolders || other.currency !== account.currency || other.status !== 'active') none();
  if (wanted.amount > freeOn(database, other)) refuse(409, NOT_COVERED, { field: 'collateral' });
  return {
    worth: wanted.amount,
    text: cashText(other, wanted.amount),
    take: () => hold(database, heldFor({ id }), { account: other.id, amount: wanted.amount }),
  };
}

function cryptoOf(database: Database, account: Account, wanted: { symbol: string; units: string }, id: string): Collateral {
  const { worth, ...pledged } = pledgeOf(database, account.holder, wanted, account.currency);
  return {
    worth,
    text: `${decimalText(pledged.units)} ${pledged.symbol} in the securities account`,
    take: () => void pledge(database, id, pledged),
  };
}

export function grantCredit(
  database: Database,
  card: Card,
  { most, rate, advance, months, collateral }: NewCredit,
  now = Date.now(),
): void {
  if (card.kind === 'offline') refuse(409, 'An offline card has no credit');
  if (runningOn(database, card.id)) refuse(409, 'This card has a credit already');
  const account = accountById(database, card.account)!;
  const id = crypto.randomUUID();
  const taken = 'symbol' in collateral ? cryptoOf(database, account, collateral, id) : cashOf(database, account, collateral, id);
  const highest = Math.floor((taken.worth * advance) / 100);
  if (most > highest) refuse(409, `This collateral allows a credit of up to ${account.currency} ${fmt(highest)}`, { field: 'limit' });
  run(
    database,
    `insert into bank_credits (id, card, status, most, accrued_at, drawn_at, rate, advance, months, collateral, granted_at)
     values (?, ?, 'active', ?, ?, ?, ?, ?, ?, ?, ?)`,
    ...[id, card.id, most, now, now, rate, advance, months, taken.text, now],
  );
  taken.take();
}

/** What can be owed at most: without its collateral a credit is only paid back. */
const limitOf = (database: Database, credit: Credit): number =>
  heldAs(database, heldFor(credit)) || isPledgedFor(database, credit.id) ? credit.most : credit.drawn;

/** Taken back alone, such a booking would leave the credit owing too much or too little. */
const takenBack = 'This belongs to a card credit. End the credit at its card instead.';

/** Pays with credit what the account lacks. False when there is none, or not enough. */
export function drawForPayment(
  database: Database,
  card: Card,
  { amount, text, at }: { amount: number; text: string; at: number },
): boolean {
  const credit = runningOn(database, card.id);
  if (!credit || credit.drawn + amount > limitOf(database, credit)) return false;
  const { id, currency } = accountById(database, card.account)!;
  const words = { text: `Credit ${nameOf(credit)}`, reference: text };
  book(database, { debit: 'gl:credits', credit: accountRef(id), amount, currency, ...words, takenBack }, { as: 'bank' }, { at });
  // The months begin anew with every spending, but the next instalment stays where it is: else who spends often would never pay one.
  const from = credit.drawn ? monthsAfter(new Date(credit.drawn_at), credit.paid).getTime() : at;
  run(
    database,
    'update bank_credits set drawn = drawn + ?, accrued = ?, accrued_at = ?, drawn_at = ?, paid = 0 where id = ?',
    ...[amount, accruedOn(credit, at), at, from, credit.id],
  );
  run(
    database,
    'insert into bank_credit_spendings (credit, text, at, amount, open, counted_at) values (?, ?, ?, ?, ?, ?)',
    ...[credit.id, text, at, amount, amount, at],
  );
  return true;
}

const runningCredit = (database: Database, id: string): Credit =>
  row<Credit>(database, `select * from bank_credits where id = ? and status = 'active'`, id) ?? refuse(404, 'This credit has ended');

const accountOf = (database: Database, { card }: Credit): Account =>
  row(database, 'select bank_accounts.* from bank_cards join bank_accounts on bank_accounts.id = account where bank_cards.id = ?', card)!;
const sideOf = ({ id, currency }: Account) => ({ debit: accountRef(id), currency });

/** Books the whole cents that ran up; the rest of the last one goes on. */
export function bookInterest(database: Database, staff: string, id: string, now = Date.now()): void {
  const credit = runningCredit(database, id);
  const { cents, rest } = bookableOf(accruedOn(credit, now));
  if (!cents) refuse(409, 'No whole cent of interest has run up yet');
  const words = { text: `Interest on credit ${nameOf(credit)}`, reference: rateText(credit.rate) };
  book(database, { ...sideOf(accountOf(database, credit)), credit: 'gl:interest', amount: cents, ...words }, { as: 'staff', by: staff });
  run(database, 'update bank_credits set booked = booked + ?, accrued = ?, accrued_at = ? where id = ?', cents, rest, now, id);
}

interface Spending {
  rowid: number;
  text: string;
  at: number;
  amount: number;
  open: number;
  interest: number;
  counted_at: number;
}

const interestOf = ({ open, interest, counted_at }: Spending, rate: number, now: number): number =>
  interest + interestOn(open, rate, now - counted_at);

/** What is paid back goes to the oldest spendings first. */
function payOff(database: Database, { id, rate }: Credit, amount: number, now: number): void {
  let left = amount;
  const owing = rows<Spending>(database, 'select rowid, * from bank_credit_spendings where credit = ? and open > 0 order by at, rowid', id);
  for (const spending of owing) {
    const open = spending.open - Math.min(left, spending.open);
    left -= spending.open - open;
    const values = [open, interestOf(spending, rate, now), now, spending.rowid];
    run(database, 'update bank_credit_spendings set open = ?, interest = ?, counted_at = ? where rowid = ?', ...values);
  }
}

/**
 * Takes the next instalment from the card's account if it is due and covered. False when there is none to take. One that was covered counts
 * from its day, however late somebody looks; one that was not goes on costing interest.
 */
function takeInstalment(database: Database, credit: Credit, now: number): boolean {
  const { id, drawn, months, paid, missed, rate } = credit;
  const due = monthsAfter(new Date(credit.drawn_at), paid + 1).getTime();
  if (!drawn || due > now) return false;
  const account = accountOf(database, credit);
  const principal = principalOf(drawn, months - paid);
  const at = missed ? now : Math.max(due, credit.accrued_at);
  const accrued = accruedOn(credit, at);
  // Interest that ran since then comes with the next one.
  const { cents } = bookableOf(Math.min(accrued, accruedOn(credit, due)));
  if (account.status !== 'active' || freeOn(database, account) < principal + cents) {
    if (!missed) run(database, 'update bank_credits set missed = 1 where id = ?', id);
    return false;
  }
  const entries = [
    { credit: 'gl:credits', amount: principal, text: `Credit ${nameOf(credit)}`, reference: `Instalment ${paid + 1}`, takenBack },
    { credit: 'gl:interest', amount: cents, text: `Interest on credit ${nameOf(credit)}`, reference: rateText(rate) },
  ].filter(({ amount }) => amount);
  book(
    database,
    entries.map((entry) => ({ ...sideOf(account), ...entry })),
    { as: 'bank' },
    { at },
  );
  payOff(database, credit, principal, at);
  run(
    database,
    'update bank_credits set drawn = drawn - ?, paid = paid + 1, missed = 0, booked = booked + ?, accrued = ?, accrued_at = ? where id = ?',
    ...[principal, cents, accrued - cents * 1_000_000, at, id],
  );
  return true;
}

/** Takes what is due. Where the account does not cover it, it stays due. */
export function collectInstalments(database: Database, now = Date.now()): void {
  const owing = rows<{ id: string }>(database, `select id from bank_credits where status = 'active' and drawn > 0`);
  for (const { id } of owing) {
    while (inOneStep(database, () => takeInstalment(database, runningCredit(database, id), now)));
  }
}

/**
 * Ends a credit: what is owed is taken from the card's account, then from the money that is blocked for it. Where both are too little they
 * pay a part, and the credit goes on for the rest alone. What else is pledged is not sold.
 */
export function endCredit(database: Database, staff: string, id: string, now = Date.now()): void {
  const credit = runningCredit(database, id);
  const account = accountOf(database, credit);
  const accrued = accruedOn(credit, now);
  const { cents } = bookableOf(accrued);
  const owed = credit.drawn + cents;
  const held = heldAs(database, heldFor(credit));
  const isPledged = isPledgedFor(database, id);
  const own = Math.max(0, Math.min(owed, freeOn(database, account)));
  const fromHeld = Math.min(owed - own, held?.amount ?? 0);
  const left = owed - own - fromHeld;
  if (left && (isPledged || left === owed)) refuse(409, `${NOT_COVERED}: ${account.currency} ${fmt(left)} is missing`);

  release(database, heldFor(credit));
  // Interest first: it costs none itself.
  let interest = Math.min(cents, own + fromHeld);
  const interestPaid = interest;
  const principalPaid = own + fromHeld - interest;
  for (const [from, amount] of [
    [account, own],
    [held && accountById(database, held.account)!, fromHeld],
  ] as const) {
    if (!from || !amount) continue;
    const ofInterest = Math.min(interest, amount);
    interest -= ofInterest;
    const entries = [
      { credit: 'gl:interest', amount: ofInterest, text: `Interest on credit ${nameOf(credit)}`, reference: rateText(credit.rate) },
      { credit: 'gl:credits', amount: amount - ofInterest, text: `Credit ${nameOf(credit)} paid back`, takenBack },
    ].filter((entry) => entry.amount);
    book(
      database,
      entries.map((entry) => ({ ...sideOf(from), ...entry })),
      { as: 'staff', by: staff },
    );
  }
  if (!left) {
    freePledge(database, id);
    run(database, `update bank_credits set status = 'ended', drawn = 0, accrued = 0 where id = ?`, id);
    return;
  }
  payOff(database, credit, principalPaid, now);
  const rest = credit.drawn - principalPaid;
  run(
    database,
    'update bank_credits set drawn = ?, booked = booked + ?, accrued = ?, accrued_at = ?, collateral = ? where id = ?',
    ...[rest, interestPaid, accrued - interestPaid * 1_000_000, now],
    ...[held ? cashText(accountById(database, held.account)!, 0) : credit.collateral, id],
  );
}

const rateText = (rate: number): string => `${rate / 10_000} %`;

function shown(database: Database, credit: Credit, currency: string, now: number): CreditLine {
  const { id, card, status, drawn, booked, rate, advance, months, collateral, drawn_at, paid, accrued, accrued_at } = credit;
  const spendings = rows<Spending>(
    database,
    'select rowid, * from bank_credit_spendings where credit = ? order by at desc, rowid desc limit 50',
    id,
  );
  const most = limitOf(database, credit);
  return {
    ...{ id, no: nameOf(credit), cardId: card, status, currency, advance, months, rate, rateText: rateText(rate) },
    ...{ limit: fmt(most), drawn: fmt(drawn), available: fmt(most - drawn), booked: fmt(booked), drawnMinor: drawn },
    unbookedMicro: accruedOn(credit, now),
    collateral: { text: collateral },
    ...planOf({ drawn, rate, months, from: new Date(drawn_at), paid, accrued, accruedAt: accrued_at }),
    spendings: spendings.map((spending) => ({
      ...{ text: spending.text, at: new Date(spending.at).toISOString(), amount: fmt(spending.amount), open: fmt(spending.open) },
      interest: fmt(bookableOf(interestOf(spending, rate, now)).cents),
    })),
  };
}

/** The credits that run on the cards of these accounts. */
export const creditsOn = (database: Database, accounts: readonly string[], now = Date.now()): CreditLine[] =>
  rows<Credit & { currency: string }>(
    database,
    `select bank_credits.*, bank_accounts.currency from bank_credits join bank_cards on bank_cards.id = card
       join bank_accounts on bank_accounts.id = bank_cards.account
     where bank_credits.status = 'active' and account in (select value from json_each(?)) order by no`,
    JSON.stringify(accounts),
  ).map(({ currency, ...credit }) => shown(database, credit, currency, now));
