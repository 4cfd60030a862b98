// The exchange as its administrators see it, and what they decide.
import type { ExchangeAdminView } from '#exchange/rules/records.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { everybody } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { listingsWhere } from './listings.ts';
import { bookedSecurities, dayOf, securityOf } from './securities.ts';

const timeText = (at: number): string => new Date(at).toISOString();

export function adminView(database: Database, now = Date.now()): ExchangeAdminView {
  const count = (sql: string, ...values: (string | number)[]): number => row<{ count: number }>(database, sql, ...values)!.count;
  const perSecurity = (sql: string): Map<string, number> =>
    new Map(rows<{ symbol: string; count: number }>(database, sql).map(({ symbol, count: found }) => [symbol, found]));
  const holders = perSecurity(`select symbol, count(*) as count from exchange_holdings where units <> '0' group by symbol`);
  const open = perSecurity(`select symbol, count(*) as count from exchange_orders where status = 'open' group by symbol`);
  const people = new Map(everybody(database).map((person) => [person.id, person]));
  const nameOf = (id: string): string => people.get(id)?.name ?? '';
  const listings = listingsWhere(database, 'true');
  return {
    counts: {
      wallets: count('select count(*) as count from exchange_accounts'),
      open: count(`select count(*) as count from exchange_orders where status = 'open'`),
      today: count('select count(*) as count from exchange_trades where at >= ?', Date.parse(dayOf(now))),
      trades: count('select count(*) as count from exchange_trades'),
    },
    instruments: bookedSecurities(database).map(({ symbol, kind, status, units, keeper, terms }) => ({
      symbol,
      kind,
      issuer: terms.issuer,
      keeperName: nameOf(keeper),
      units,
      holders: holders.get(symbol) ?? 0,
      open: open.get(symbol) ?? 0,
      status,
    })),
    listings: {
      listings: listings.map(({ no, kind, status, keeper, data, updatedAt }) => ({
        no,
        symbol: data.symbol ?? '',
        name: data.name ?? '',
        kind,
        keeperName: nameOf(keeper),
        status,
        updatedAt: timeText(updatedAt),
      })),
      keepers: [...new Set(listings.map(({ keeper }) => keeper))].map((keeper) => ({
        name: nameOf(keeper),
        email: people.get(keeper)?.email ?? '',
        acceptedAt: listings.findLast((listing) => listing.keeper === keeper)!.history[0]?.at ?? '',
      })),
      counsel: rows<{ person: string; added_at: number }>(database, 'select person, added_at from exchange_counsel order by added_at').map(
        ({ person, added_at }) => ({
          profileId: person,
          name: nameOf(person),
          email: people.get(person)!.email,
          addedAt: timeText(added_at),
        }),
      ),
    },
    // A dividend is paid as soon as it is decided; what debt pays waits for its keeper's money.
    due: rows(database, `select kind, symbol, date, total from exchange_actions where status = 'due' order by no`),
  };
}

/** Open orders stay in the book while trading rests. */
export function setTrading(database: Database, symbol: string, status: 'listed' | 'halted'): void {
  if (securityOf(database, symbol).status === 'matured') refuse(409, `${symbol} has matured`);
  run(database, 'update exchange_securities set status = ? where symbol = ?', status, symbol);
}

export function addCounsel(database: Database, email: string): void {
  const person = memberBehind(database, email);
  if (!person) refuse(404, 'No registered user has this email address', { field: 'email' });
  run(database, 'insert into exchange_counsel values (?, ?) on conflict do nothing', person.id, Date.now());
}

export const removeCounsel = (database: Database, person: string): number =>
  run(database, 'delete from exchange_counsel where person = ?', person);
