// A member's own accounts with their statements.
import { fmt } from '#bank/rules/money.ts';
import type { BankView, ListPart, StatementRow } from '#bank/rules/records.ts';
import type { Database } from '../../base/data/database.ts';
import type { Person } from '../../base/people/sessions.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { readFields, text } from '../../base/requests/fields.ts';
import { askedAgain } from '../../identity-check/review.ts';
import { accountOf, accountsOf, BUILDING, openAccount } from '../accounts.ts';
import { BANK, bankAnswers } from '../answers.ts';
import { freeOn } from '../book.ts';
import { askedOfBlocked } from '../customers/blocks.ts';
import { checkKind } from '../fields.ts';
import { heldOn } from '../holds.ts';
import { shownAccount } from '../shown-account.ts';
import { isUnidentified, refuseUnidentified, sponsorshipOf } from '../sponsorships.ts';
import { sideNames, sideOf, statementPart, wantedPart } from '../statements.ts';

function ownAccounts(database: Database, person: Person): Partial<BankView> {
  const { id, name, email } = person;
  const own = accountsOf(database, id);
  const names = { nameOf: sideNames(database) };
  const statements = own.map((account) => [account.id, statementPart(database, sideOf(account), {}, names)] as const);
  const known = own.map((account) => ({ account, sponsorship: sponsorshipOf(database, account.id) }));
  return {
    building: BUILDING,
    asked: [...askedOfBlocked(database, id), ...askedAgain(database, id)],
    ...(isUnidentified(database, id) && { unidentified: true }),
    user: { username: email, name, since: own[0] ? new Date(own[0].opened_at).toISOString() : '', addresses: [email] },
    accounts: known.map(({ account, sponsorship }) => ({
      ...shownAccount(database, account, person, sponsorship),
      ...(heldOn(database, account.id) > 0 && { available: fmt(freeOn(database, account)) }),
    })),
    statements: Object.fromEntries(statements.map(([account, { rows }]) => [account, rows])),
    earlier: Object.fromEntries(statements.map(([account, { from }]) => [account, from])),
  };
}

export const ownAccountRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { member } = bankAnswers(platform);
  member.show((asked) => ownAccounts(database, asked.get('person')));

  app.get(`${BANK}/me/statements/:account`, (asked) => {
    const account = accountOf(database, asked.get('person').id, asked.req.param('account')) ?? refuse(404, 'Choose one of your accounts');
    return asked.json(statementPart(database, sideOf(account), wantedPart(asked.req.query())) satisfies ListPart<StatementRow>);
  });

  app.post(`${BANK}/me/accounts`, async (asked) => {
    const { type, currency, requestId } = await readFields(asked, { type: text, currency: text, requestId: text });
    checkKind(type, currency);
    const holder = asked.get('person').id;
    return member.once(asked, requestId, () => {
      refuseUnidentified(database, holder, 'before you open an account');
      return { account: openAccount(database, { holder, type, currency }).id };
    });
  });
};
