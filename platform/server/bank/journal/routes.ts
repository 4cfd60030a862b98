// The bank's book as a whole.
import { fmt } from '#bank/rules/money.ts';
import type { JournalRow, ListPart } from '#bank/rules/records.ts';
import { type Database, row } from '../../base/data/database.ts';
import type { Subsystem } from '../../base/platform.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { bookings } from '../book.ts';
import { bookerNames, finding, partOf, sideNames, type Wanted, wantedPart } from '../statements.ts';
import { checkBook } from './check-book.ts';

/** A part of all bookings, oldest first. */
function journalPart(database: Database, wanted: Wanted = {}): ListPart<JournalRow> {
  const found = wanted.find ? finding(database, wanted, ['debit', 'credit']) : { where: 'true', values: [] };
  const { count } = row<{ count: number }>(database, `select count(*) as count from bank_bookings where ${found.where}`, ...found.values)!;
  const { from, many } = partOf(count, wanted);
  const [nameOf, bookerOf] = [sideNames(database), bookerNames(database)];
  const where = `booking in (select booking from bank_bookings where ${found.where} order by booking limit ? offset ?)`;
  return {
    count,
    from,
    rows: bookings(database, where, ...found.values, many, from).map((booking) => ({
      booking: booking.booking,
      date: booking.date,
      text: booking.text,
      reference: booking.reference,
      reversed: !!booking.reversed,
      debit: nameOf(booking.debit),
      credit: nameOf(booking.credit),
      amount: `${booking.currency} ${fmt(booking.amount)}`,
      bookedBy: bookerOf(booking.booked_by),
    })),
  };
}

export const journalRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  bankAnswers(platform).staff.show(() => {
    const { rows, from } = journalPart(database);
    return { ...checkBook(database), journal: rows.toReversed(), earlierJournal: from };
  });
  app.get(`${STAFF}/journal`, (asked) => asked.json(journalPart(database, wantedPart(asked.req.query())) satisfies ListPart<JournalRow>));
};
