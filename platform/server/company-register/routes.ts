// The register page, what is typed there, and the road on which a company is formed. Each call that changes the register answers with
// all that the member sees of it.

import type { CompanyApplication } from '#company/rules/records.ts';
import type { CardAnswer } from '#company-register/rules/card-payment.ts';
import type { ContactsAnswer } from '#company-register/rules/cards.ts';
import type { RoadSetup } from '#company-register/rules/road.ts';
import { forGuests, upTo } from '../base/access.ts';
import { inOneStep } from '../base/database.ts';
import { anything, flag, list, oneOf, optional, readFields, record, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import { page } from '../base/pages.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerUnlessKept } from '../base/unchanged.ts';
import { corporateState, isRegistered } from '../companies/state.ts';
import { LARGEST_RECORD } from '../companies/store.ts';
import { applicationTables, apply, changeApplication, ownAddresses, ownApplication, saveOwners } from './applications.ts';
import { invitationRoutes } from './artwork/invitation.ts';
import { artworkRoutes, DESIGN_IDS } from './artwork/routes.ts';
import { cardsOf } from './cards.ts';
import { companyRoutes } from './company-routes.ts';
import { draftRoutes, draftTables } from './drafts.ts';
import { feeTables } from './fees.ts';
import { formCompany } from './formation.ts';
import { paperTables } from './papers.ts';
import { amountOf, checkPayment, paymentTables, startPayment, takeCard } from './payments.ts';
import { portraitOf } from './portraits.ts';
import { projectWords } from './project.ts';
import { registerPage } from './register-page.ts';
import { seedRegister } from './seed.ts';

const REGISTER = '/marketplace/api/corporate';
const APPLICATIONS = `${REGISTER}/applications`;
/** A project document of 5 MB in letters and digits. */
const PROJECT_LIMIT = 7_500_000;

const phones = list(record({ label: textUpTo(20), value: textUpTo(60) }));
const somebody = {
  name: textUpTo(120),
  email: textUpTo(254),
  street: textUpTo(160),
  postalCode: textUpTo(16),
  city: textUpTo(80),
  country: textUpTo(2),
  phones,
};
const values = (given: unknown): Record<string, unknown> =>
  given && typeof given === 'object' && !Array.isArray(given) ? (given as Record<string, unknown>) : {};

export const companyRegister: Subsystem = {
  name: 'company-register',
  tables: [...draftTables, ...applicationTables, ...paymentTables, ...paperTables, ...feeTables],
  routes(app, platform) {
    const { database } = platform;

    app.get('/exchange/register', forGuests, (asked) => registerPage(asked, platform));
    draftRoutes(app, platform);
    artworkRoutes(app, platform);
    invitationRoutes(app, platform);
    app.get('/exchange/register/robots/:file{[a-z-]+\\.svg}', forGuests, (asked) => {
      const portrait = portraitOf(asked.req.param('file').replace('.svg', ''));
      if (!portrait) return asked.notFound();
      return answerUnlessKept(asked, portrait, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=3600' });
    });

    /** The application that a request names, of somebody who may keep one. */
    const applicationOf = (asked: Asked): CompanyApplication => {
      const person = asked.get('person');
      if (!isRegistered(platform, person)) refuse(403, 'Only a registered user registers here.');
      return ownApplication(database, person.id, asked.req.param('id') ?? '');
    };
    const state = (asked: Asked, made?: { created?: string; open?: string }) =>
      asked.json(corporateState(platform, asked.get('person'), made));

    app.get(`${REGISTER}/contacts`, (asked) => asked.json({ contacts: cardsOf(platform, asked.get('person')) } satisfies ContactsAnswer));
    app.get(`${APPLICATIONS}/setup`, (asked) =>
      asked.json({ domains: [platform.settings.memberDomain], own: ownAddresses(platform, asked.get('person')) } satisfies RoadSetup),
    );

    app.post(APPLICATIONS, upTo(LARGEST_RECORD), async (asked) => {
      const person = asked.get('person');
      if (!isRegistered(platform, person)) refuse(403, 'Only a registered user registers here.');
      const { requestId, data, ...sent } = await readFields(asked, {
        applicant: record(somebody),
        data: anything,
        companyEmail: record({ address: textUpTo(254), name: textUpTo(64), domain: textUpTo(250) }),
        design: textUpTo(100),
        requestId: textUpTo(80),
      });
      return state(asked, { open: once(asked, platform, requestId, () => apply(platform, person, { ...sent, data: values(data) })) });
    });

    app.put(`${APPLICATIONS}/:id`, upTo(LARGEST_RECORD), async (asked) => {
      const { id } = applicationOf(asked);
      const { capital, holders } = await readFields(asked, {
        capital: anything,
        holders: list(
          record({
            contactId: textUpTo(100),
            company: flag,
            kept: textUpTo(100),
            contact: optional(record(somebody)),
            shares: textUpTo(40),
          }),
        ),
      });
      inOneStep(database, () => saveOwners(platform, asked.get('person'), id, { capital: values(capital), holders }));
      return state(asked);
    });

    app.put(`${APPLICATIONS}/:id/design`, async (asked) => {
      const { design } = await readFields(asked, { design: oneOf(...DESIGN_IDS) });
      const application = applicationOf(asked);
      if (application.status === 'formed') refuse(409, 'The company is formed. Its certificates keep their design.');
      changeApplication(database, application, { design });
      return state(asked);
    });

    app.post(`${APPLICATIONS}/:id/pay`, (asked) => {
      const start = inOneStep(database, () => startPayment(database, applicationOf(asked)));
      if (start) return asked.json(start);
      inOneStep(database, () => checkPayment(database, applicationOf(asked)));
      return state(asked);
    });
    app.post(`${APPLICATIONS}/:id/pay/check`, (asked) => {
      inOneStep(database, () => checkPayment(database, applicationOf(asked)));
      return state(asked);
    });

    const projectFile = record({ fileName: textUpTo(250), contentBase64: text });
    app.post(`${REGISTER}/formation`, upTo(PROJECT_LIMIT), async (asked) => {
      const { application, project } = await readFields(asked, { application: textUpTo(100), project: projectFile });
      const { id } = asked.get('person');
      const own = (): CompanyApplication => ownApplication(database, id, application);
      // One that is formed needs no project again: its answer was lost.
      const words = own().status === 'paid' ? await projectWords(project) : '';
      return state(asked, { created: inOneStep(database, () => formCompany(platform, id, own(), words)) });
    });

    companyRoutes(app, platform);

    // The example provider of card payments: its field, and the page of the card's bank.
    if (!platform.settings.exampleData) return;
    app.get('/example-card-payment', forGuests, (asked) => {
      const { secret = '', back = '/' } = asked.req.query();
      const amount = amountOf(database, secret) ?? refuse(404, 'This payment is not known');
      return page(asked, platform, 'card-payment', { words: { amount, back: back.startsWith('/exchange/register') ? back : '' } });
    });
    app.post('/example-card-payment', forGuests, async (asked) => {
      const { secret, number, confirmed } = await readFields(asked, { secret: textUpTo(100), number: textUpTo(40), confirmed: flag });
      return asked.json(takeCard(database, secret, number, confirmed) satisfies CardAnswer);
    });
  },
  seed: seedRegister,
};
