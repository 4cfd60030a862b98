// The example members' cards, with the payments that their statements name.
import { accountRef } from '#bank/rules/book.ts';
import { run } from '../../base/data/database.ts';
import type { Platform } from '../../base/platform.ts';
import { EXAMPLE_PEOPLE } from '../../identity/identity.ts';
import { accountsOf } from '../accounts.ts';
import { bookings } from '../book.ts';
import { type Card, orderCard } from './cards.ts';

const DAY = 86_400_000;
const SECTORS: Record<string, string> = { 'Book shop': 'shop', 'Café Lantern, Vienna': 'restaurant', 'Train tickets': 'travel' };

export function seedCards(platform: Platform): void {
  const { database } = platform;
  const [anna, jonas] = EXAMPLE_PEOPLE;
  let ordered = 0;
  const order = ({ id, name }: { id: string; name: string }, place: number, kind: string, daily: number, monthly: number): Card =>
    orderCard(platform, accountsOf(database, id)[place]!, { kind, name, daily, monthly }, Date.now() - (60 - ordered++) * DAY);
  const black = order(anna!, 0, 'black', 5_000_00, 40_000_00);
  run(database, `update bank_cards set state = 'active' where id = ?`, black.id);
  order(anna!, 0, 'offline', 5_000_00, 40_000_00);
  order(anna!, 0, 'virtual', 250_00, 1_000_00);
  order(anna!, 0, 'gold', 2_000_00, 20_000_00);
  order(anna!, 1, 'virtual', 1_000_00, 10_000_00);
  order(jonas!, 0, 'virtual', 1_000_00, 10_000_00);

  const paid = bookings(database, `debit = ? and credit = 'gl:cards'`, accountRef(black.account));
  for (const { booking, reference, amount, date } of paid) {
    const at = new Date(`${date}T10:24Z`).getTime() - DAY;
    run(
      database,
      `insert into bank_card_payments (card, account, merchant, sector, amount, paid_at, reason, run, booking) values (?, ?, ?, ?, ?, ?, '', 0, ?)`,
      ...[black.id, black.account, reference, SECTORS[reference] ?? 'other', amount, at, booking],
    );
  }
}
