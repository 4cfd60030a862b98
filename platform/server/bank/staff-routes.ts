// What the bank's staff do: open accounts, book by hand, take a booking back, keep the bank's own holdings, and set the fees.
import { fmt } from '#bank/rules/money.ts';
import type { BankAnswer } from '#bank/rules/records.ts';
import { MONEY, readAmount, readCents, wantedAmount } from '#page/rules/amounts.ts';
import { type Database, inOneStep, row, rows, run } from '../base/database.ts';
import { optional, readFields, record, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { accountById, openAccount } from './accounts.ts';
import { book, reverse } from './book.ts';
import { ACCOUNT_TYPES, amountOf, checkKind } from './fields.ts';
import { ledgerSide } from './ledger.ts';
import { CURRENCIES } from './rates.ts';
import { HOLDING_KINDS, staffView } from './staff-view.ts';

const STAFF = '/admin/api/bank/holvant';
const MOST_FIXED = 10 ** 11;
const MOST_BPS = 10_000;

interface ManualBooking {
  debit: string;
  credit: string;
  amount: string;
  date: string;
  text: string;
  reference: string;
}

/** A day that the calendar has, as bookings carry it. */
const isDay = (date: string): boolean => /^\d{4}-\d\d-\d\d$/.test(date) && new Date(`${date}T00:00Z`).toJSON()?.slice(0, 10) === date;

function bookByHand(database: Database, staff: string, typed: ManualBooking): number {
  const { debit, credit, date, reference } = typed;
  const sides = [debit, credit].map(
    (side) =>
      ledgerSide(database, side) ?? accountById(database, side.replace(/^acc:/, '')) ?? refuse(404, 'Choose the accounts to book on'),
  );
  const currency = sides.find((side) => side.currency)?.currency ?? refuse(400, 'Choose an account or a holding to book on');
  if (!isDay(date)) refuse(400, 'Choose the value date');
  const text = typed.text.trim() || refuse(400, 'Enter the booking text');
  const amount = amountOf(typed.amount);
  return book(database, { debit, credit, amount, currency, date, text, reference }, { as: 'staff', by: staff });
}

export const staffRoutes: Subsystem['routes'] = (app, platform: Platform) => {
  const { database } = platform;
  const answer = (asked: Asked, made: Partial<BankAnswer> = {}): Response =>
    asked.json({ ...made, ...staffView(database, asked.req.query()) } satisfies BankAnswer);
  /** A request that comes again is carried out once, and its answer says so. */
  const answerOnce = (asked: Asked, requestId: string, work: () => Partial<BankAnswer>): Response => {
    let isNew = false;
    const made = once(asked, platform, requestId, () => {
      isNew = true;
      return work();
    });
    return answer(asked, { ...made, ...(!isNew && { repeated: true as const }) });
  };

  app.get(STAFF, (asked) => answer(asked));
  app.get(`${STAFF}/users`, (asked) => asked.json({ users: rows(database, 'select email, name from people order by name') }));

  const accountName = textUpTo(120);
  app.post(`${STAFF}/accounts`, async (asked) => {
    const wanted = { holderEmail: text, holderName: accountName, type: text, currency: text, requestId: text };
    const { holderEmail, holderName, type, currency, requestId } = await readFields(asked, wanted);
    checkKind(type, currency);
    const holder = row<{ id: string }>(database, 'select id from people where email = ?', holderEmail.trim());
    if (!holder) return refuse(404, 'No user has this email address');
    const holder_name = holderName.trim() || refuse(400, 'Enter the company or full name');
    return answerOnce(asked, requestId, () => ({ account: openAccount(database, { holder: holder.id, type, currency, holder_name }).id }));
  });
  app.put(`${STAFF}/accounts/:id`, async (asked) => {
    const { holderName, type } = await readFields(asked, { holderName: accountName, type: text });
    const name = holderName.trim() || refuse(400, 'Enter the company or full name');
    if (!ACCOUNT_TYPES.some(([key]) => key === type)) refuse(400, 'Choose an account type');
    const id = asked.req.param('id');
    if (!run(database, 'update bank_accounts set holder_name = ?, type = ? where id = ?', name, type, id))
      refuse(404, 'This account was not found');
    return answer(asked);
  });

  app.post(`${STAFF}/bookings`, async (asked) => {
    const wanted = { debit: text, credit: text, amount: text, date: text, text: textUpTo(140), reference: textUpTo(60), requestId: text };
    const { requestId, ...typed } = await readFields(asked, wanted);
    return answerOnce(asked, requestId, () => ({ booking: bookByHand(database, asked.get('person').id, typed) }));
  });
  app.post(`${STAFF}/bookings/:id/reverse`, (asked) => {
    const isNew = reverse(database, asked.get('person').id, asked.req.param('id'));
    return answer(asked, isNew ? {} : { repeated: true });
  });

  app.post(`${STAFF}/holdings`, async (asked) => {
    const wanted = { name: textUpTo(80), kind: text, currency: text, note: textUpTo(140), requestId: text };
    const { name, kind, currency, note, requestId } = await readFields(asked, wanted);
    if (!name.trim()) refuse(400, 'Enter the name of the holding');
    if (!HOLDING_KINDS.some(({ key }) => key === kind)) refuse(400, 'Choose the kind of holding');
    if (!CURRENCIES.includes(currency)) refuse(400, 'Choose a currency');
    return answerOnce(asked, requestId, () => {
      const { count } = row<{ count: number }>(database, 'select count(*) as count from bank_holdings')!;
      const key = `holding-${count + 1}`;
      run(database, 'insert into bank_holdings values (?, ?, ?, ?, ?, ?)', key, name.trim(), kind, currency, note.trim(), Date.now());
      return { holding: key };
    });
  });

  app.put(`${STAFF}/fees`, async (asked) => {
    const kinds = rows<{ kind: string }>(database, 'select kind from bank_fees').map(({ kind }) => kind);
    const fee = optional(record({ fixed: text, bps: text }));
    const fees = await readFields(asked, Object.fromEntries(kinds.map((kind) => [kind, fee])));
    inOneStep(database, () => {
      for (const kind of kinds) {
        const { fixed, bps } = fees[kind] ?? {};
        if (fixed === undefined || bps === undefined) continue;
        const amount = readCents(fixed);
        if (amount === undefined || amount >= MOST_FIXED)
          refuse(400, wantedAmount('Enter a fixed fee such as 0.50', fixed, MONEY), { field: `fixed-${kind}` });
        const points = readAmount(bps, MONEY);
        if (points === undefined || Number(points) > MOST_BPS)
          refuse(400, wantedAmount('Enter basis points from 0 to 10000', bps, MONEY), { field: `bps-${kind}` });
        run(database, 'update bank_fees set fixed = ?, bps = ? where kind = ?', fmt(amount), points, kind);
      }
    });
    return answer(asked);
  });
};
