// What staff book by hand, on any account, and take back.
import type { ListPart, StatementRow } from '#bank/rules/records.ts';
import type { Database } from '../../base/data/database.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { accountById } from '../accounts.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { book, reverse } from '../book.ts';
import { amountOf, checkValueDate } from '../fields.ts';
import { ledgerAccounts, ledgerSide } from '../ledger.ts';
import { bookerNames, statementPart, wantedPart } from '../statements.ts';

interface ManualBooking {
  debit: string;
  credit: string;
  amount: string;
  date: string;
  text: string;
  reference: string;
}

const sideNamed = (database: Database, ref: string): { currency: string } =>
  ledgerSide(database, ref) ?? accountById(database, ref.replace(/^acc:/, '')) ?? refuse(404, 'Choose the accounts to book on');

function bookByHand(database: Database, staff: string, typed: ManualBooking): number {
  const { debit, credit, date, reference } = typed;
  const sides = [debit, credit].map((ref) => sideNamed(database, ref));
  const currency = sides.find((side) => side.currency)?.currency ?? refuse(400, 'Choose an account or a holding to book on');
  checkValueDate(date);
  const text = typed.text.trim() || refuse(400, 'Enter the booking text', { field: 'text' });
  const amount = amountOf(typed.amount);
  return book(database, { debit, credit, amount, currency, date, text, reference }, { as: 'staff', by: staff });
}

export const manualBookingRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { staff } = bankAnswers(platform);
  staff.show(() => ({ ledgerAccounts: ledgerAccounts(database) }));

  // Of an account, or of something that the bank owns.
  app.get(`${STAFF}/statements/:side`, (asked) => {
    const ref = asked.req.param('side');
    const { currency } = sideNamed(database, ref);
    const side = { ref, currency, isBanks: ref.startsWith('gl:') };
    const part = statementPart(database, side, wantedPart(asked.req.query()), { bookers: bookerNames(database) });
    return asked.json(part satisfies ListPart<StatementRow>);
  });

  const wanted = { debit: text, credit: text, amount: text, date: text, text: textUpTo(140), reference: textUpTo(60), requestId: text };
  app.post(`${STAFF}/bookings`, async (asked) => {
    const { requestId, ...typed } = await readFields(asked, wanted);
    return staff.once(asked, requestId, () => ({ booking: bookByHand(database, asked.get('person').id, typed) }));
  });
  app.post(`${STAFF}/bookings/:id/reverse`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    return staff.once(asked, requestId, () =>
      reverse(database, asked.get('person').id, asked.req.param('id')) ? {} : { wasReversed: true },
    );
  });
};
