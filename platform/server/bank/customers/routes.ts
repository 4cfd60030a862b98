import type { BankView, HistoryRow, ListPart } from '#bank/rules/records.ts';
import { changesBetween } from '#page/rules/record-changes.ts';
import { type Database, everyNowAndThen, run } from '../../base/data/database.ts';
import { everybody, personById } from '../../base/people/sessions.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { optional, readFields, record, text, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { merged } from '../../base/requests/record-changes.ts';
import { memberBehind } from '../../mail/mailboxes.ts';
import { type Account, accountById, accountsOf, BUILDING, openAccount } from '../accounts.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { ACCOUNT_TYPES, checkKind } from '../fields.ts';
import { bookerNames, linesAfter, linesOn, partOf, sideNames, sideOf, statementPart, type Wanted, wantedPart } from '../statements.ts';
import { blockCustomer, remindBlocked, unblockCustomer } from './blocks.ts';
import { listed } from './listed.ts';

/** A part of the bookings on all accounts of a customer, oldest first. */
function historyOf(database: Database, accounts: readonly Account[], wanted: Wanted = {}): ListPart<HistoryRow> {
  const sides = accounts.map((account) => ({ account, side: sideOf(account), count: linesOn(database, sideOf(account)) }));
  const total = sides.reduce((sum, { count }) => sum + count, 0);
  const { from, many } = partOf(total, wanted);
  // What is wanted is among as many of the newest of each account.
  const newest = total - from;
  const shown = sides
    .flatMap(({ side, count }, of) => linesAfter(database, side, count - newest).map((line) => ({ ...line, of })))
    .sort((one, other) => one.booking - other.booking || one.of - other.of)
    .slice(-newest || total)
    .slice(0, many);
  const names = { nameOf: sideNames(database) };
  const rows = sides.flatMap(({ account, side }, of) => {
    const places = shown.filter((line) => line.of === of).map(({ place }) => place);
    if (!places.length) return [];
    const part = statementPart(database, side, { from: places[0]! - 1, count: places.length }, names);
    return part.rows.map((row) => ({ ...row, account: account.number, of }));
  });
  rows.sort((one, other) => one.booking - other.booking || one.of - other.of);
  return { count: total, from, rows: rows.map(({ of: _, ...row }) => row) };
}

/** The statement of the account that is open on the page comes along. */
function customers(database: Database, { account = '', customer, known }: Record<string, string | undefined>): Partial<BankView> {
  const shown = accountById(database, account);
  const history = customer ? historyOf(database, accountsOf(database, customer)) : undefined;
  const part = shown && statementPart(database, sideOf(shown), {}, { bookers: bookerNames(database) });
  return {
    building: BUILDING,
    ...listed(database, known),
    ...(customer && history && { customerHistory: { customer, rows: history.rows.toReversed(), earlier: history.from } }),
    ...(part && { statement: { account: shown.id, rows: part.rows, earlier: part.from } }),
  };
}

export const customerRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { staff } = bankAnswers(platform);
  staff.show((asked) => customers(database, asked.req.query()));

  everyNowAndThen(database, 60_000, 'Reminding blocked customers', () => remindBlocked(platform));

  app.get(`${STAFF}/users`, (asked) => asked.json({ users: everybody(database).map(({ email, name }) => ({ email, name })) }));

  app.get(`${STAFF}/customers/:id/history`, (asked) =>
    asked.json(historyOf(database, accountsOf(database, asked.req.param('id')), wantedPart(asked.req.query()))),
  );

  const accountName = textUpTo(120);
  app.post(`${STAFF}/accounts`, async (asked) => {
    const wanted = { holderEmail: text, holderName: accountName, type: text, currency: text, requestId: text };
    const { holderEmail, holderName, type, currency, requestId } = await readFields(asked, wanted);
    checkKind(type, currency);
    const holder = memberBehind(database, holderEmail);
    if (!holder) return refuse(404, 'No user has this email address', { field: 'holderEmail' });
    const holder_name = holderName.trim() || refuse(400, 'Enter the company or full name');
    return staff.once(asked, requestId, () => ({ account: openAccount(database, { holder: holder.id, type, currency, holder_name }).id }));
  });
  app.post(`${STAFF}/customers/block`, async (asked) => {
    const { customer, note, requestId } = await readFields(asked, { customer: text, note: textUpTo(300), requestId: text });
    const wanted = note.trim() || refuse(400, 'Write what the user must do to unblock', { field: 'note' });
    const { id } = asked.get('person');
    once(asked, platform, requestId, () => void blockCustomer(platform, id, customer, wanted));
    return staff.answer(asked);
  });
  app.post(`${STAFF}/customers/unblock`, async (asked) => {
    const { customer, requestId } = await readFields(asked, { customer: text, requestId: text });
    const { id } = asked.get('person');
    once(asked, platform, requestId, () => void unblockCustomer(platform, id, customer));
    return staff.answer(asked);
  });
  const names = { holderName: accountName, type: text };
  app.put(`${STAFF}/accounts/:id`, async (asked) => {
    const { seen, ...wanted } = await readFields(asked, { ...names, seen: optional(record(names)) });
    wanted.holderName = wanted.holderName.trim() || refuse(400, 'Enter the company or full name', { field: 'holderName' });
    if (!ACCOUNT_TYPES.some(([key]) => key === wanted.type)) refuse(400, 'Choose an account type');
    const account = accountById(database, asked.req.param('id')) ?? refuse(404, 'This account was not found');
    const now = { holderName: account.holder_name || personById(database, account.holder)!.name, type: account.type };
    const saved = merged(now, changesBetween(seen ?? now, wanted));
    run(database, 'update bank_accounts set holder_name = ?, type = ? where id = ?', saved.holderName, saved.type, account.id);
    return staff.answer(asked);
  });
};
