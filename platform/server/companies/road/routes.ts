// The road on which a company is formed: the application, its owners, the fees and the formation.
import type { CompanyApplication } from '#company/rules/records.ts';
import type { CardAnswer } from '#company-register/rules/card-payment.ts';
import { STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import type { RoadSetup } from '#company-register/rules/road.ts';
import { inOneStep } from '../../base/data/database.ts';
import { forGuests, upTo } from '../../base/people/access.ts';
import { whenSomebodyGoes } from '../../base/people/farewells.ts';
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { anything, flag, list, oneOf, optional, readFields, record, textUpTo } from '../../base/requests/fields.ts';
import { recordChanges } from '../../base/requests/record-changes.ts';
import { servicesOf } from '../../base/services.ts';
import { page } from '../../base/site/pages.ts';
import { answerUnlessKept } from '../../base/site/unchanged.ts';
import { answerRegister, madeOnce, REGISTER, registeredPerson } from '../asked.ts';
import { dayOfAsked } from '../books/day.ts';
import { projectWords } from '../project.ts';
import { LARGEST_RECORD } from '../store.ts';
import { PROJECT_LIMIT, projectFile } from '../way-routes.ts';
import { apply, applyAgain, changeApplication, companyAt, ownAddresses, ownApplication, unpaidApplicants } from './applications.ts';
import { sentCards } from './cards.ts';
import { needFeeAccount, passOnFeeAccount } from './fees.ts';
import { formCompany } from './form-company.ts';
import { changeOwners, saveOwners } from './owners.ts';
import { amountOf, checkPayment, startPayment, takeCard } from './payments.ts';

const APPLICATIONS = `${REGISTER}/applications`;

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
const owner = record({
  contactId: textUpTo(100),
  company: flag,
  kept: textUpTo(100),
  contact: optional(record(somebody)),
  shares: textUpTo(40),
});
const values = (given: unknown): Record<string, unknown> =>
  given && typeof given === 'object' && !Array.isArray(given) ? (given as Record<string, unknown>) : {};

export function roadRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  servicesOf(database).companyAt = (email) => companyAt(database, email);
  whenSomebodyGoes(database, { stepsDown: () => passOnFeeAccount(database) });
  passOnFeeAccount(database);
  // Where nobody could hold the fees when somebody applied, an administrator may have come since.
  for (const owner of unpaidApplicants(database)) needFeeAccount(database, owner);
  /** The application that a request names, for the member whose it is. */
  const askedApplication = (asked: Asked): CompanyApplication =>
    ownApplication(database, registeredPerson(asked, platform).id, asked.req.param('id') ?? '');

  app.get(`${REGISTER}/contacts`, (asked) => {
    const headers = { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' };
    return answerUnlessKept(asked, sentCards(platform, asked.get('person')), headers);
  });
  app.get(`${APPLICATIONS}/setup`, (asked) =>
    asked.json({ domains: [platform.settings.memberDomain], own: ownAddresses(platform, asked.get('person')) } satisfies RoadSetup),
  );

  app.post(APPLICATIONS, upTo(LARGEST_RECORD), async (asked) => {
    const person = registeredPerson(asked, platform);
    const { requestId, ...sent } = await readFields(asked, {
      applicant: record(somebody),
      data: anything,
      companyEmail: record({ address: textUpTo(254), name: textUpTo(64), domain: textUpTo(250) }),
      design: textUpTo(100),
      requestId: textUpTo(80),
    });
    needFeeAccount(database, person.id);
    const application = { ...sent, data: values(sent.data) };
    const make = (): string => apply(platform, person, application, requestId);
    const again = (id: string): void => applyAgain(platform, person, id, application);
    return answerRegister(asked, platform, { open: madeOnce(asked, platform, requestId, make, again) });
  });

  app.put(`${APPLICATIONS}/:id`, upTo(LARGEST_RECORD), async (asked) => {
    const { id } = askedApplication(asked);
    const person = asked.get('person');
    needFeeAccount(database, person.id);
    const { changes, capital, holders } = await readFields(asked, {
      changes: optional(recordChanges),
      capital: anything,
      holders: list(owner),
    });
    inOneStep(database, () => {
      if (changes) changeOwners(platform, person, id, changes, (sent) => owner(sent, 'holders'));
      else saveOwners(platform, person, id, { capital: values(capital), holders });
    });
    return answerRegister(asked, platform);
  });

  app.put(`${APPLICATIONS}/:id/design`, async (asked) => {
    const { design } = await readFields(asked, { design: oneOf(...STOCK_DESIGNS) });
    const application = askedApplication(asked);
    if (application.status === 'formed') refuse(409, 'The company is formed. Its certificates keep their design.');
    // A copy that was changed waits while another design is chosen.
    const { own, left, copied = own ? application.design : undefined } = application.designer;
    changeApplication(database, application, { design, designer: { own: design === copied, left, copied } });
    return answerRegister(asked, platform);
  });

  app.post(`${APPLICATIONS}/:id/pay`, (asked) => {
    const start = inOneStep(database, () => startPayment(database, askedApplication(asked)));
    if (start) return asked.json(start);
    inOneStep(database, () => checkPayment(database, askedApplication(asked)));
    return answerRegister(asked, platform);
  });
  app.post(`${APPLICATIONS}/:id/pay/check`, (asked) => {
    inOneStep(database, () => checkPayment(database, askedApplication(asked)));
    return answerRegister(asked, platform);
  });

  app.post(`${REGISTER}/formation`, upTo(PROJECT_LIMIT), async (asked) => {
    const { application, project } = await readFields(asked, { application: textUpTo(100), project: projectFile });
    const { id } = asked.get('person');
    const own = (): CompanyApplication => ownApplication(database, id, application);
    // One that is formed needs no project again: its answer was lost.
    const words = own().status === 'paid' ? await projectWords(project) : '';
    return answerRegister(asked, platform, {
      created: inOneStep(database, () => formCompany(platform, id, own(), words, dayOfAsked(asked))),
    });
  });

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
}
