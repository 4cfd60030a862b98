// Offline cards: money that waits for whoever knows the card's number and the code of its load.
import { randomInt } from 'node:crypto';
import { accountRef } from '#bank/rules/book.ts';
import { LONGEST_LOAD } from '#bank/rules/cards.ts';
import { fmt } from '#bank/rules/money.ts';
import type { OfflineLoad } from '#bank/rules/records.ts';
import { row, run } from '../../base/data/database.ts';
import { lock, unlock } from '../../base/data/secrets.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { accountById, receivingAccount } from '../accounts.ts';
import { book, freeOn, NOT_COVERED } from '../book.ts';
import { hold } from '../holds.ts';
import { type Card, cardDetails, cardNumbered, isOver, maskedCard } from './cards.ts';

export const loadTables = `
  create table bank_card_loads (
    card text primary key references bank_cards, code text not null, amount integer not null, collected integer not null default 0,
    wrong integer not null default 0, starts_at integer not null, expires_at integer not null);`;

interface Load {
  card: string;
  code: string;
  amount: number;
  collected: number;
  wrong: number;
  starts_at: number;
  expires_at: number;
}

const TRIES = 5;
const HOUR = 3600_000;

const loadOf = ({ database }: Platform, card: string): Load | undefined =>
  row(database, 'select * from bank_card_loads where card = ?', card);

function statusOf({ amount, collected, wrong, expires_at }: Load, now: number): OfflineLoad['status'] {
  if (collected === amount) return 'used';
  if (wrong >= TRIES) return 'locked';
  return expires_at <= now ? 'expired' : 'valid';
}

/** The last load of a card, as its holder sees it. */
export function shownLoad(platform: Platform, card: Card, now = Date.now()): OfflineLoad | undefined {
  const load = loadOf(platform, card.id);
  if (!load) return undefined;
  const { amount, collected, starts_at, expires_at } = load;
  const status = statusOf(load, now);
  return {
    status,
    number: cardDetails(platform, card).number,
    code: status === 'valid' ? unlock(platform, load.code) : '',
    amount: fmt(amount),
    collected: fmt(collected),
    left: fmt(status === 'valid' ? amount - collected : 0),
    startsAt: new Date(starts_at).toISOString(),
    expiresAt: new Date(expires_at).toISOString(),
  };
}

export function loadCard(platform: Platform, card: Card, { amount, hours }: { amount: number; hours: number }, now = Date.now()): void {
  const { database } = platform;
  if (card.kind !== 'offline') refuse(409, 'Only an offline card can be loaded');
  if (card.blocked) refuse(409, 'This card is blocked');
  if (isOver(card, now)) refuse(409, 'This card has expired');
  if (!Number.isInteger(hours) || hours < 1 || hours > LONGEST_LOAD) refuse(400, `The code is valid for 1 to ${LONGEST_LOAD} hours`);
  const before = loadOf(platform, card.id);
  if (before && statusOf(before, now) === 'valid') refuse(409, 'This card is loaded already');
  const account = accountById(database, card.account)!;
  if (account.status !== 'active') refuse(409, 'This account is blocked');
  if (amount > freeOn(database, account)) refuse(409, NOT_COVERED);
  const until = now + hours * HOUR;
  hold(database, `load:${card.id}`, { account: account.id, amount, until });
  const code = lock(platform, String(randomInt(1_000_000)).padStart(6, '0'));
  run(database, 'delete from bank_card_loads where card = ?', card.id);
  run(
    database,
    'insert into bank_card_loads (card, code, amount, starts_at, expires_at) values (?, ?, ?, ?, ?)',
    ...[card.id, code, amount, now, until],
  );
}

interface Collection {
  card: string;
  code: string;
  amount: number;
  to: string;
}

const UNKNOWN = 'No load with this card number and code can be collected';

/**
 * Pays from a load. A wrong code counts, so it comes back as words that are kept with the request, and not as a refusal that would undo
 * the count. Everything else may be another way at the next try, so it is not kept. Nobody learns from the words whether a card exists.
 */
export function collect(platform: Platform, wanted: Collection, now = Date.now()): { booking: number } | { refused: string } {
  const { database } = platform;
  const card = cardNumbered(platform, wanted.card);
  const load = card && loadOf(platform, card.id);
  if (!card || !load || card.blocked || isOver(card, now) || statusOf(load, now) !== 'valid') return refuse(409, UNKNOWN);
  if (unlock(platform, load.code) !== wanted.code.trim()) {
    run(database, 'update bank_card_loads set wrong = wrong + 1 where card = ?', card.id);
    // What was left is free again.
    if (load.wrong + 1 >= TRIES) hold(database, `load:${card.id}`, { account: card.account, amount: 0 });
    return { refused: UNKNOWN };
  }
  const { currency } = accountById(database, card.account)!;
  const left = load.amount - load.collected;
  if (wanted.amount > left) refuse(409, `Only ${currency} ${fmt(left)} is left on this card`, { field: 'amount' });
  const target = receivingAccount(database, wanted.to.trim(), currency);
  if (target?.status !== 'active' || target.currency !== currency)
    return refuse(404, `No account in ${currency} was found for this number`, { field: 'to' });
  if (target.id === card.account) refuse(409, 'The card belongs to this account', { field: 'to' });
  hold(database, `load:${card.id}`, { account: card.account, amount: left - wanted.amount, until: load.expires_at });
  run(database, 'update bank_card_loads set collected = collected + ?, wrong = 0 where card = ?', wanted.amount, card.id);
  const sides = { debit: accountRef(card.account), credit: accountRef(target.id) };
  const words = { text: 'Offline card payment', reference: maskedCard(card) };
  return { booking: book(database, { ...sides, amount: wanted.amount, currency, ...words }, { as: 'bank' }) };
}
