// The bank's book, and the one way in which money moves. Every booking has two sides, so it balances; what an account holds is what the
// book says. Each side keeps its balance after every booking, so that no question about an account reads all of them.
import { accountRef, type Booking, dayOf, type Entry } from '#bank/rules/book.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, row, rows, run, type Value } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { type Account, accountById, accountOf, isClosed } from './accounts.ts';
import { heldOn } from './holds.ts';
import { ledgerSide } from './ledger.ts';

export const NOT_COVERED = 'Not covered by the balance';

export const bookTables = `
  alter table bank_bookings add column whole integer references bank_bookings;
  alter table bank_bookings add column taken_back text not null default '';
  create index bank_bookings_whole on bank_bookings (whole) where whole is not null;
  update bank_bookings set whole = booking where credit = 'gl:exchange' and text like 'Currency exchange into %';
  update bank_bookings set whole = booking - 1 where debit = 'gl:exchange' and text like 'Currency exchange from %';
  update bank_bookings set whole = booking - 2 where credit = 'gl:fees' and text = 'Currency exchange commission';
  update bank_bookings set taken_back = 'The customer pays this back in the trading wallet'
    where 'gl:xchg' in (debit, credit) and reference = 'ZUNT XCHG';
  create table bank_lines (
    side text not null, currency text not null, booking integer not null references bank_bookings, change integer not null,
    balance integer not null, primary key (side, currency, booking)) without rowid;
  insert into bank_lines
    select side, currency, booking, change, sum(change) over (partition by side, currency order by booking) from (
      select credit as side, currency, booking, amount as change from bank_bookings
      union all select debit, currency, booking, -amount from bank_bookings);`;

/** What a side holds: what came into it less what went out. */
export const balanceOn = (database: Database, side: string, currency: string): number =>
  row<{ balance: number }>(
    database,
    'select balance from bank_lines where side = ? and currency = ? order by place desc limit 1',
    side,
    currency,
  )?.balance ?? 0;

export const balanceOf = (database: Database, { id, currency }: Pick<Account, 'id' | 'currency'>): number =>
  balanceOn(database, accountRef(id), currency);

/** What can be spent: the balance without what is held for something. */
export const freeOn = (database: Database, account: Pick<Account, 'id' | 'currency'>): number =>
  balanceOf(database, account) - heldOn(database, account.id);

/** What stands on the payer's statement, where that is not the same as on the receiver's. */
export const payerTables = `alter table bank_bookings add column payer_text text not null default '';`;

/** What a booking says on either side, as searches compare it. `foldStoredWords` folds the other letters of earlier bookings. */
export const wordTables = `
  alter table bank_bookings add column words text not null default '';
  alter table bank_bookings add column payer_words text not null default '';
  update bank_bookings set words = lower(text || char(10) || reference), payer_words = lower(payer_text);`;

export interface NewEntry extends Entry {
  payerText?: string;
  /** Where something else moved with the money: says where both are taken back, since the bank alone would leave half of it. */
  takenBack?: string;
  reverses?: number;
}

/**
 * Who has it booked. A `member` pays from their own accounts alone. The `bank` by itself, such as for a card payment, takes from any account
 * that is not blocked. `staff` book by hand on every account.
 */
type Booker = { as: 'member' | 'staff'; by: string } | { as: 'bank' };

interface HowBooked {
  at?: number;
  /** These entries are one thing, such as an exchange, and are only taken back together. */
  whole?: boolean;
}

const isCustomers = (side: string): boolean => side.startsWith('acc:');

/** The customer's account or the bank's own side that an entry names; refused when it takes another currency. */
function checkSide(database: Database, side: string, currency: string): Account | undefined {
  const account = isCustomers(side) ? accountById(database, side.slice(4)) : undefined;
  const known = account ?? ledgerSide(database, side) ?? refuse(404, 'Choose the accounts to book on');
  if (known.currency && known.currency !== currency) refuse(400, 'Both accounts need the same currency');
  if (account && isClosed(database, account.id)) refuse(409, `${account.number} is closed: its holder has left`);
  return account;
}

/**
 * Moves money, and gives the number of the first booking: all of these entries, or none. The bank's own sides may go below nothing, a
 * customer's account never does, and what is held on it stays.
 */
export function book(database: Database, entries: NewEntry | readonly NewEntry[], booker: Booker, how: HowBooked = {}): number {
  const all = [entries].flat();
  return inOneStep(database, () => {
    const changes = new Map<string, { account: Account; change: number }>();
    for (const { debit, credit, amount, currency } of all) {
      if (debit === credit) refuse(400, 'Choose two different accounts');
      if (!Number.isSafeInteger(amount) || amount <= 0) throw new Error(`${amount} is no amount to book`);
      for (const [side, change] of [
        [debit, -amount],
        [credit, amount],
      ] as const) {
        const known = changes.get(side);
        const account = known?.account ?? checkSide(database, side, currency);
        if (known && known.account.currency !== currency) refuse(400, 'Both accounts need the same currency');
        if (account) changes.set(side, { account, change: (known?.change ?? 0) + change });
      }
    }
    for (const { account, change } of changes.values()) {
      if (change >= 0) continue;
      if (booker.as === 'member' && !accountOf(database, booker.by, account.id)) refuse(404, 'Choose one of your accounts');
      if (booker.as !== 'staff' && account.status !== 'active') refuse(409, 'This account is blocked');
      if (freeOn(database, account) + change < 0) refuse(409, NOT_COVERED);
    }
    return write(database, all, booker.as === 'bank' ? 'bank' : booker.by, how);
  });
}

function write(database: Database, entries: readonly NewEntry[], bookedBy: string, { at = Date.now(), whole = false }: HowBooked): number {
  let first = 0;
  for (const entry of entries) {
    const {
      date = dayOf(new Date(at)),
      text,
      reference = '',
      debit,
      credit,
      amount,
      currency,
      takenBack = '',
      payerText = '',
      reverses = null,
    } = entry;
    const { booking } = row<{ booking: number }>(
      database,
      `insert into bank_bookings (date, text, reference, debit, credit, amount, currency, booked_by, booked_at, reverses, taken_back, payer_text, words, payer_words)
       values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) returning booking`,
      ...[date, text, reference, debit, credit, amount, currency, bookedBy, at, reverses, takenBack, payerText],
      ...[searchable(`${text}\n${reference}`), searchable(payerText)],
    )!;
    first ||= booking;
    if (whole) run(database, 'update bank_bookings set whole = ? where booking = ?', first, booking);
    for (const [side, change] of [
      [debit, -amount],
      [credit, amount],
    ] as const) {
      run(
        database,
        `insert into bank_lines select ?1, ?2, coalesce(max(place), 0) + 1, ?3, ?4, coalesce(balance, 0) + ?4
         from bank_lines where side = ?1 and currency = ?2`,
        ...[side, currency, booking, change],
      );
    }
  }
  return first;
}

type KeptBooking = Booking & { booked_by: string; booked_at: number; whole: number | null; taken_back: string };

/**
 * Bookings in their order. `where` chooses among them; it is written here in the code, and `values` stand for its question marks.
 * Whether one is reversed comes as 1 or 0: the database knows nothing else.
 */
export const bookings = (database: Database, where = 'true', ...values: Value[]): KeptBooking[] =>
  rows(
    database,
    `select cast(booking as text) as id, booking, date, text, reference, debit, credit, amount, currency, booked_by, booked_at, whole, taken_back,
       reverses is not null as reversal,
       exists (select 1 from bank_bookings as mirror where mirror.reverses = bank_bookings.booking) as reversed
     from bank_bookings where ${where} order by booking`,
    ...values,
  );

/** What stands with a booking, without blanks and dashes; with the reversal of one it is what stood with that. */
const WORDS = `replace(replace(coalesce(
  (select text || ' ' || reference from bank_bookings as wrong where wrong.booking = bank_bookings.reverses), text || ' ' || reference),
  '-', ''), ' ', '')`;

/** The bookings of an account, by its reference, that name something in either of their fields. */
export const bookingsNaming = (database: Database, account: string, words: string): KeptBooking[] =>
  bookings(database, `(credit = ?1 or debit = ?1) and ${WORDS} like ?2`, account, `%${words.replace(/[\s-]/g, '')}%`);

/** Takes a booking back by its mirror, once, and with it all that was one thing with it. False when that had been done before. */
export function reverse(database: Database, staff: string, id: string): boolean {
  return inOneStep(database, () => {
    const [wrong] = bookings(database, 'booking = ?', id);
    if (!wrong) return refuse(404, 'This booking was not found');
    if (wrong.reversal) return refuse(409, 'A reversal cannot be reversed');
    if (wrong.reversed) return false;
    if (wrong.taken_back) refuse(409, wrong.taken_back);
    const all = wrong.whole ? bookings(database, 'whole = ?', wrong.whole).filter(({ reversed }) => !reversed) : [wrong];
    const mirrors = all.map(({ booking, debit, credit, amount, currency, reference }) => {
      const text = `Reversal of booking ${booking}`;
      return { debit: credit, credit: debit, amount, currency, text, reference, reverses: booking };
    });
    book(database, mirrors, { as: 'staff', by: staff });
    return true;
  });
}
