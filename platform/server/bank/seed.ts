// The example members' accounts, with a month behind them.
import { accountRef, dayOf } from '#bank/rules/book.ts';
import { type Database, inOneStep } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { EXAMPLE_PEOPLE } from '../identity/identity.ts';
import { type Account, openAccount } from './accounts.ts';
import { book } from './book.ts';

const DAY = 86_400_000;

/** Cents in or out, what for, by which way, and how many days ago. */
type Line = [change: number, text: string, reference: string, way: string, daysAgo: number];

const PRIVATE: Line[] = [
  [6_12, 'Interest', 'Quarter 3', 'gl:cash', 29],
  [-1_150_00, 'Standing order', 'Rent', 'gl:outside', 24],
  [-38_90, 'Card payment', 'Book shop', 'gl:cards', 20],
  [189_00, 'Dividend', '420 shares', 'gl:outside', 16],
  [2_400_00, 'Incoming transfer', 'Staging work 2026-118', 'gl:outside', 11],
  [-312_40, 'Grundstücksverkehrsgenehmigung', '', 'gl:outside', 7],
  [-12_40, 'Card payment', 'Café Lantern, Vienna', 'gl:cards', 3],
  [-84_00, 'Card payment', 'Train tickets', 'gl:cards', 1],
];
const BUSINESS: Line[] = [
  [12_800_00, 'Incoming transfer', 'Invoice 2026-41', 'gl:outside', 19],
  [-1_800_00, 'Supplier payment', 'Canvas and paint', 'gl:outside', 6],
];

/** Opens an account whose opening balance is what is missing to its balance today. */
function accountWith(database: Database, holder: string, type: string, currency: string, balance: number, lines: Line[]): Account {
  const opened = Date.now() - 400 * DAY;
  const account = openAccount(database, { holder, type, currency }, opened);
  const own = accountRef(account.id);
  const before = balance - lines.reduce((sum, [change]) => sum + change, 0);
  const all: Line[] = [[before, 'Opening balance', '', 'gl:opening', 30], ...lines];
  for (const [change, text, reference, way, daysAgo] of all) {
    const at = Date.now() - daysAgo * DAY;
    const sides = change > 0 ? { debit: way, credit: own } : { debit: own, credit: way };
    book(database, { ...sides, amount: Math.abs(change), text, reference, currency, date: dayOf(new Date(at)) }, { as: 'bank' }, { at });
  }
  return account;
}

export function seedBank({ database }: Platform): void {
  const [anna, ...others] = EXAMPLE_PEOPLE;
  accountWith(database, anna!.id, 'private', 'EUR', 12_450_00, PRIVATE);
  accountWith(database, anna!.id, 'business', 'USD', 48_200_00, BUSINESS);
  accountWith(database, anna!.id, 'private', 'CHF', 3_018_55, []);
  for (const { id } of others) accountWith(database, id, 'private', 'EUR', 2_500_00, []);
}

/** A long statement for the first example member. */
export function seedManyBookings({ database }: Pick<Platform, 'database'>, count = 2000): void {
  inOneStep(database, () => {
    const account = openAccount(database, { holder: EXAMPLE_PEOPLE[0]!.id, type: 'business', currency: 'EUR' });
    const own = accountRef(account.id);
    const entries = Array.from({ length: count }, (_, line) => {
      const sides = line % 3 ? { debit: own, credit: 'gl:cards' } : { debit: 'gl:cash', credit: own };
      const amount = line % 3 ? 100 + (line % 900) : 10_000;
      return { ...sides, amount, currency: 'EUR', text: `Example booking ${line + 1}` };
    });
    book(database, entries, { as: 'bank' });
  });
}
