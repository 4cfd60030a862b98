// The corporate register: a member's companies, and the applications for new ones. Each call that changes it answers with the whole
// register as the member sees it.

import { FIRST_HOLDERS, type HoldersAnswer } from '#company/rules/records.ts';
import { isFixed } from '#company/rules/steps.ts';
import { STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import type { Shareholding } from '#company-register/rules/page-config.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { upTo } from '../base/people/access.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, list, oneOf, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { recordChanges } from '../base/requests/record-changes.ts';
import { servicesOf } from '../base/services.ts';
import { whoeverHas } from '../exchange/members.ts';
import { answerRegister, askedCompany, changeAsked, madeOnce, REGISTER, registeredPerson } from './asked.ts';
import { bookTables } from './books/journal.ts';
import { bookRoutes } from './books/routes.ts';
import { keepCustody } from './custody.ts';
import { addWritten, changeWritten } from './data.ts';
import { documentRoutes } from './document-routes.ts';
import { seedRegister } from './examples/ostrelund.ts';
import { seedCompanies, seedLongBooks } from './examples/seed.ts';
import { exchangeRoutes } from './exchange-routes.ts';
import { findHolders } from './holders.ts';
import { paperTables } from './papers.ts';
import { payrollTables } from './payroll/payroll.ts';
import { payrollRoutes } from './payroll/routes.ts';
import { applicationTables } from './road/applications.ts';
import { feeTables } from './road/fees.ts';
import { paymentTables } from './road/payments.ts';
import { roadRoutes } from './road/routes.ts';
import { knowByAddress } from './shareholder-members.ts';
import { sharedCompany, shareholdingsOf } from './shareholdings.ts';
import { changeCompany, companiesOf, companyTables, LARGEST_RECORD, ownCompany } from './store.ts';
import { wayRoutes } from './way-routes.ts';

const draft = {
  data: anything,
  holders: list(record({ id: text, name: textUpTo(120), email: textUpTo(254), address: textUpTo(400), shares: textUpTo(40) })),
};

export const companies: Subsystem = {
  name: 'companies',
  tables: [...companyTables, ...bookTables, ...payrollTables, ...applicationTables, ...paymentTables, ...paperTables, ...feeTables],
  routes(app, platform) {
    const { database } = platform;
    foldStoredWords(database, 'company_holders', ['company', 'place']);
    whenSomebodyGoes(database, { owes: (person) => sharedCompany(platform, person) });
    servicesOf(database).nameChanges = (person) => knowByAddress(database, person);
    whoeverHas(database, (person) => companiesOf(database, person).length > 0);

    app.get(REGISTER, (asked) => answerRegister(asked, platform));
    app.get('/marketplace/api/corporate-shareholdings', (asked) =>
      asked.json({ companies: shareholdingsOf(platform, asked.get('person')) } satisfies { companies: Shareholding[] }),
    );

    app.post(REGISTER, upTo(LARGEST_RECORD), async (asked) => {
      const owner = registeredPerson(asked, platform).id;
      const { requestId, ...sent } = await readFields(asked, { ...draft, design: optional(oneOf(...STOCK_DESIGNS)), requestId: text });
      const make = (): string => addWritten(database, owner, sent, requestId);
      const again = (id: string): void => changeWritten(database, ownCompany(database, owner, id), sent);
      return answerRegister(asked, platform, { created: madeOnce(asked, platform, requestId, make, again) });
    });
    app.put(`${REGISTER}/:id`, upTo(LARGEST_RECORD), async (asked) => {
      const sent = await readFields(asked, { ...draft, changes: optional(recordChanges) });
      return changeAsked(asked, platform, '', (company) => changeWritten(database, company, sent));
    });
    app.put(`${REGISTER}/:id/design`, async (asked) => {
      const { design } = await readFields(asked, { design: oneOf(...STOCK_DESIGNS) });
      return changeAsked(asked, platform, '', ({ id, kept }) => {
        if (kept.formation || isFixed(kept)) refuse(409, 'The company’s certificates keep their design.');
        changeCompany(database, id, { design });
      });
    });

    app.get(`${REGISTER}/:id/holders`, (asked) => {
      const { id } = askedCompany(asked, platform);
      const { from = '', find = '' } = asked.req.query();
      const { holders, count } = findHolders(database, id, find, Math.max(0, Number(from) || 0), FIRST_HOLDERS);
      // As the register's own answer has them: what is taken out is told with what was seen of it.
      return asked.json({ holders: holders.map(({ place: _, ...holder }) => holder), count } satisfies HoldersAnswer);
    });

    keepCustody(platform);
    roadRoutes(app, platform);
    wayRoutes(app, platform);
    exchangeRoutes(app, platform);
    documentRoutes(app, platform);
    bookRoutes(app, platform, `${REGISTER}/:id`);
    payrollRoutes(app, platform, `${REGISTER}/:id`);
  },
  seed(platform) {
    seedCompanies(platform);
    seedRegister(platform);
  },
  seedMuch: seedLongBooks,
};
