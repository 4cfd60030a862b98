// Who banks here, as the bank's staff see it: they open accounts for people and keep the names on them.
import type { BankView, Customer } from '#bank/rules/records.ts';
import { type Database, run } from '../../base/database.ts';
import { readFields, text, textUpTo } from '../../base/fields.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { everybody, type Person, personAt } from '../../base/sessions.ts';
import { type Account, allAccounts, BUILDING, openAccount } from '../accounts.ts';
import { bankAnswers, STAFF } from '../answers.ts';
import { ACCOUNT_TYPES, checkKind } from '../fields.ts';
import { shownAccount } from '../shown-account.ts';
import { sponsorships } from '../sponsorships.ts';
import { bookerNames, sideOf, statementPart } from '../statements.ts';

function customersOf(accounts: readonly Account[], people: readonly Person[]): Customer[] {
  const held = new Map<string, Account[]>();
  for (const account of accounts) {
    const own = held.get(account.holder);
    if (own) own.push(account);
    else held.set(account.holder, [account]);
  }
  return people.flatMap(({ id, name, email }) => {
    const own = held.get(id);
    const currencies = [...new Set(own?.map(({ currency }) => currency))];
    return own ? [{ key: id, name, email, accounts: own.map((account) => account.id), currencies }] : [];
  });
}

/** The statement of the account that is open on the page comes along. */
function customers(database: Database, open?: string): Partial<BankView> {
  const people = everybody(database);
  const holders = new Map(people.map((person) => [person.id, person]));
  const accounts = allAccounts(database);
  const shown = accounts.find(({ id }) => id === open);
  const part = shown && statementPart(database, sideOf(shown), {}, { bookers: bookerNames(database) });
  const sponsored = sponsorships(database);
  return {
    building: BUILDING,
    accounts: accounts.map((account) => shownAccount(database, account, holders.get(account.holder)!, sponsored.get(account.id))),
    customers: customersOf(accounts, people),
    ...(part && { statement: { account: shown.id, rows: part.rows, earlier: part.from } }),
  };
}

export const customerRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { staff } = bankAnswers(platform);
  staff.show((asked) => customers(database, asked.req.query('account')));

  app.get(`${STAFF}/users`, (asked) => asked.json({ users: everybody(database).map(({ email, name }) => ({ email, name })) }));

  const accountName = textUpTo(120);
  app.post(`${STAFF}/accounts`, async (asked) => {
    const wanted = { holderEmail: text, holderName: accountName, type: text, currency: text, requestId: text };
    const { holderEmail, holderName, type, currency, requestId } = await readFields(asked, wanted);
    checkKind(type, currency);
    const holder = personAt(database, holderEmail);
    if (!holder) return refuse(404, 'No user has this email address', { field: 'holderEmail' });
    const holder_name = holderName.trim() || refuse(400, 'Enter the company or full name');
    return staff.once(asked, requestId, () => ({ account: openAccount(database, { holder: holder.id, type, currency, holder_name }).id }));
  });
  app.put(`${STAFF}/accounts/:id`, async (asked) => {
    const { holderName, type } = await readFields(asked, { holderName: accountName, type: text });
    const name = holderName.trim() || refuse(400, 'Enter the company or full name');
    if (!ACCOUNT_TYPES.some(([key]) => key === type)) refuse(400, 'Choose an account type');
    const id = asked.req.param('id');
    if (!run(database, 'update bank_accounts set holder_name = ?, type = ? where id = ?', name, type, id))
      refuse(404, 'This account was not found');
    return staff.answer(asked);
  });
};
