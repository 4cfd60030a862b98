// Payment cards: who has which, and what their backs say. Number and code stand in the database locked, and go to nobody but the holder.
import { randomInt } from 'node:crypto';
import { CARD_KINDS, LONGEST_CARD_NAME, MAX_CARDS } from '#bank/rules/cards.ts';
import { fmt } from '#bank/rules/money.ts';
import type { BankCard, CardDetails } from '#bank/rules/records.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { lock, markOf, unlock } from '../../base/data/secrets.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { type Account, accountById, accountOf } from '../accounts.ts';

export const cardTables = `
  create table bank_cards (
    id text primary key, account text not null references bank_accounts, name text not null, kind text not null,
    state text not null check (state in ('ordered', 'active')), blocked text not null default '', daily integer not null,
    monthly integer not null, last4 text not null, number text not null, number_mark text not null unique, code text not null,
    valid_thru text not null, ordered_at integer not null, designed_at integer not null);
  create index bank_cards_of_account on bank_cards (account);`;

export interface Card {
  id: string;
  account: string;
  name: string;
  kind: string;
  state: 'ordered' | 'active';
  /** By whom: `member` or `bank`; empty when it is not. */
  blocked: string;
  daily: number;
  monthly: number;
  last4: string;
  number: string;
  code: string;
  valid_thru: string;
  ordered_at: number;
  designed_at: number;
  design: string;
}

/** A card is good until the end of its month. Given the present one (`monthOf`). */
const IN_FORCE = 'substr(valid_thru, 4) || substr(valid_thru, 1, 2) >= ?';
const monthOf = (at: number): string => new Date(at).toISOString().replace(/^..(..)-(..).*/, '$1$2');
/** A card that is over stays in sight as long as its credit runs. */
const LISTED = `(${IN_FORCE} or exists (select 1 from bank_credits where card = bank_cards.id and status = 'active'))`;

export const isOver = ({ valid_thru }: Pick<Card, 'valid_thru'>, at = Date.now()): boolean =>
  valid_thru.slice(3) + valid_thru.slice(0, 2) < monthOf(at);

/** Whoever had them has the account no more. */
export const blockCardsOf = (database: Database, account: string): number =>
  run(database, `update bank_cards set blocked = 'bank' where account = ?`, account);

/** These are there as soon as they are ordered. */
const MADE_AT_ONCE = ['virtual', 'offline'];
const YEARS = 4;
const ISSUER = '941075';

/** The last digit of a card's number shows a wrong one. */
function withCheckDigit(digits: string): string {
  const sum = [...digits].reverse().reduce((total, digit, place) => {
    const value = Number(digit) * (place % 2 ? 1 : 2);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return digits + ((10 - (sum % 10)) % 10);
}

const digitsOf = (count: number): string => String(randomInt(10 ** count)).padStart(count, '0');
const inFours = (digits: string): string => digits.replace(/(.{4})(?=.)/g, '$1 ');

interface NewCard {
  kind: string;
  name: string;
  daily: number;
  monthly: number;
}

export const checkLimits = (daily: number, monthly: number): void => {
  if (daily > monthly) refuse(400, 'The daily limit is at most the monthly limit', { field: 'daily' });
};

export function orderCard(
  platform: Platform,
  account: Account,
  { kind, name, daily, monthly }: NewCard,
  at = Date.now(),
  { isGift = false } = {},
): Card {
  const { database } = platform;
  const printed = name.replace(/\s+/g, ' ').trim();
  if (!Object.hasOwn(CARD_KINDS, kind)) refuse(400, 'Choose the card', { field: 'kind' });
  if (!isGift && cardsInForce(database, account.holder, at) >= MAX_CARDS) refuse(409, `A member keeps at most ${MAX_CARDS} cards`);
  if (!printed || printed.length > LONGEST_CARD_NAME)
    refuse(400, `The name on the card has up to ${LONGEST_CARD_NAME} letters`, { field: 'name' });
  checkLimits(daily, monthly);
  const digits = withCheckDigit(ISSUER + digitsOf(9));
  const ordered = new Date(at);
  const validThru = `${String(ordered.getUTCMonth() + 1).padStart(2, '0')}/${String((ordered.getUTCFullYear() + YEARS) % 100).padStart(2, '0')}`;
  const card: Card = {
    id: crypto.randomUUID(),
    account: account.id,
    name: printed,
    kind,
    state: MADE_AT_ONCE.includes(kind) ? 'active' : 'ordered',
    blocked: '',
    daily,
    monthly,
    last4: digits.slice(-4),
    number: lock(platform, inFours(digits)),
    code: lock(platform, digitsOf(3)),
    valid_thru: validThru,
    ordered_at: at,
    designed_at: at,
    design: '',
  };
  const kept = { ...card, number_mark: markOf(platform, digits) };
  run(
    database,
    `insert into bank_cards (${Object.keys(kept).join(', ')}) values (${Object.keys(kept).map(() => '?')})`,
    ...Object.values(kept),
  );
  return card;
}

export const cardById = (database: Database, id: string): Card =>
  row<Card>(database, 'select * from bank_cards where id = ?', id) ?? refuse(404, 'This card was not found');

/** A card that this member may use. */
export function ownCard(database: Database, holder: string, id: string): Card {
  const card = cardById(database, id);
  return accountOf(database, holder, card.account) ? card : refuse(404, 'This card was not found');
}

export const cardNumbered = (platform: Platform, number: string): Card | undefined =>
  row(platform.database, 'select * from bank_cards where number_mark = ?', markOf(platform, number.replace(/\D/g, '')));

export const cardsOfAccount = (database: Database, account: string): Card[] =>
  rows(database, `select * from bank_cards where account = ? and ${LISTED} order by ordered_at, id`, account, monthOf(Date.now()));

/** How many there are on each account. */
export const cardCounts = (database: Database): Map<string, number> =>
  new Map(
    rows<{ account: string; count: number }>(
      database,
      `select account, count(*) as count from bank_cards where ${LISTED} group by account`,
      monthOf(Date.now()),
    ).map(({ account, count }) => [account, count]),
  );

export const cardsOfMember = (database: Database, holder: string): Card[] =>
  rows(
    database,
    `select bank_cards.* from bank_cards join bank_accounts on bank_accounts.id = account
     where holder = ? and awaited = '' and ${LISTED} order by ordered_at, bank_cards.id`,
    holder,
    monthOf(Date.now()),
  );

/** How many somebody has, without one for each account that others opened for them: nobody fills somebody's wallet with these. */
function cardsInForce(database: Database, holder: string, at: number): number {
  const onAccounts = rows<{ count: number; isGiven: number }>(
    database,
    `select count(*) as count, exists (select 1 from bank_sponsorships where account = bank_accounts.id and is_managed = 0) as isGiven
     from bank_cards join bank_accounts on bank_accounts.id = account where holder = ? and awaited = '' and ${IN_FORCE}
     group by bank_accounts.id`,
    holder,
    monthOf(at),
  );
  return onAccounts.reduce((sum, { count, isGiven }) => sum + count - isGiven, 0);
}

export const cardDetails = (platform: Platform, { number, code, valid_thru }: Card): CardDetails => ({
  number: unlock(platform, number),
  validThru: valid_thru,
  cvv: unlock(platform, code),
});

export function shownCard(database: Database, card: Card): BankCard {
  const { id, account, last4, name, kind, design, state, blocked, daily, monthly, ordered_at } = card;
  const { number, currency } = accountById(database, account)!;
  return {
    ...{ id, accountId: account, accountNumber: number, currency, last4, name, kind, design, state, blocked },
    ...{ daily: fmt(daily), monthly: fmt(monthly), orderedAt: new Date(ordered_at).toISOString() },
  };
}

/** A card as merchants and statements name it. */
export const maskedCard = ({ last4 }: Pick<Card, 'last4'>): string => `********${last4}`;
