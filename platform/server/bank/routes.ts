// The bank: its page, and the services that stand in folders beside this file. One that is new is a `Subsystem` of its own in
// `subsystems.ts`, with its tables and example data.
import { type Database, row } from '../base/data/database.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { forGuests } from '../base/people/access.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import { hashToken, type Person, signedIn } from '../base/people/sessions.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { accountsOf, accountTables, BUILDING, closeAccounts, leavingTables } from './accounts.ts';
import { BANK, bankAnswers, DIVISION, STAFF } from './answers.ts';
import { balanceOf, bookTables, payerTables, wordTables } from './book.ts';
import { blockTables, reminderTables } from './customers/blocks.ts';
import { customerRoutes } from './customers/routes.ts';
import { allFees } from './exchange/fees.ts';
import { exchangeRoutes } from './exchange/routes.ts';
import { ACCOUNT_TYPES } from './fields.ts';
import { holdingRoutes } from './holdings/routes.ts';
import { holdTables } from './holds.ts';
import { journalRoutes } from './journal/routes.ts';
import { manualBookingRoutes } from './manual-bookings/routes.ts';
import { ownAccountRoutes } from './own-accounts/routes.ts';
import { CURRENCIES } from './rates.ts';
import { seedBank, seedManyBookings } from './seed.ts';
import { sponsorshipTables } from './sponsorships.ts';
import { lineTables } from './statements.ts';
import { beneficiaryTables, transferRoutes } from './transfers/routes.ts';

const SERVICES = [ownAccountRoutes, transferRoutes, exchangeRoutes, customerRoutes, manualBookingRoutes, holdingRoutes, journalRoutes];

/** What would be nobody's if somebody went; an empty account closes. */
function keptAtBank(database: Database, person: string): string {
  if (accountsOf(database, person).some((account) => balanceOf(database, account) !== 0)) return 'money at the bank';
  const credit = `select 1 from bank_credits join bank_cards on bank_cards.id = card join bank_accounts on bank_accounts.id = account
    where holder = ? and awaited = '' and bank_credits.status = 'active'`;
  return row(database, credit, person) ? 'a credit on a card' : '';
}

export const bank: Subsystem = {
  name: 'bank',
  tables: [
    ...accountTables,
    bookTables,
    lineTables,
    holdTables,
    beneficiaryTables,
    sponsorshipTables,
    blockTables,
    payerTables,
    reminderTables,
    wordTables,
    leavingTables,
  ],
  routes(app, platform) {
    for (const column of ['words', 'payer_words']) foldStoredWords(platform.database, 'bank_bookings', ['booking'], column);
    whenSomebodyGoes(platform.database, {
      owes: (person) => keptAtBank(platform.database, person),
      goes: (person) => void closeAccounts(platform.database, person),
    });
    const bankPage = (asked: Asked, mode: 'demo' | 'member' | 'back', person?: Person): Promise<Response> =>
      page(asked, platform, 'bank', {
        words: {
          mode,
          anonymous: signedIn(asked, platform, 'member') ? '' : 'true',
          division: DIVISION,
          types: JSON.stringify(ACCOUNT_TYPES),
          currencies: JSON.stringify(CURRENCIES),
          fees: JSON.stringify(allFees(platform.database)),
          number: BUILDING.number,
          building: BUILDING.name,
          publicSite: platform.settings.publicSite,
          person: person?.name ?? 'Demo visitor',
          // Tells this person's things in a browser's tab from another's, without naming them.
          owner: person ? hashToken(person.id).slice(0, 32) : '',
          another: mode === 'back' ? 'another=1&' : '',
          here: encodeURIComponent(asked.req.path),
        },
      });
    // A visitor finds the example bank here, which their browser keeps by itself. The first is the office's way in.
    for (const address of ['/bank', `/marketplace/hall/${DIVISION}/bank`]) {
      app.get(address, forGuests, (asked) => {
        const member = signedIn(asked, platform, 'member');
        return bankPage(asked, member ? 'member' : 'demo', member);
      });
    }
    // The example for members too: theirs begins empty.
    app.get(`/marketplace/hall/${DIVISION}/bank/demo`, forGuests, (asked) => bankPage(asked, 'demo', signedIn(asked, platform, 'member')));
    app.get(`/admin/bank/${DIVISION}`, (asked) => bankPage(asked, 'back', asked.get('person')));

    const { member, staff } = bankAnswers(platform);
    app.get(`${BANK}/me`, (asked) => member.answer(asked));
    app.get(STAFF, (asked) => staff.answer(asked));
    for (const addRoutes of SERVICES) addRoutes(app, platform);
  },
  seed: seedBank,
  seedMuch: seedManyBookings,
};
