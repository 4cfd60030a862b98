// What the register page does with a company that is registered: its project, its papers, its listing, and who holds its shares.

import { decimalNumber } from '#company/rules/numbers.ts';
import type { Shareholding } from '#company-register/rules/page-config.ts';
import type { PaperSet } from '#company-register/rules/papers.ts';
import { PRICE_PLACES } from '#exchange/rules/decimal.ts';
import { forGuests, upTo } from '../base/access.ts';
import { anything, flag, optional, readFields, record, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { reportPdf } from '../companies/books/reports.ts';
import { companyRecord, corporateState, isRegistered } from '../companies/state.ts';
import { type Company, changeCompany, ownCompany } from '../companies/store.ts';
import { keptListing, newListing, submitListing } from '../exchange/listings.ts';
import { exampleCompany } from './examples.ts';
import { keepFields, paperSet } from './papers.ts';
import { projectWords, sellProject, writeProject } from './project.ts';
import { memberAt, shareholdingsOf } from './shareholdings.ts';

const REGISTER = '/marketplace/api/corporate';
/** A project document of 5 MB in letters and digits. */
const PROJECT_LIMIT = 7_500_000;

export function companyRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const own = (asked: Asked): Company => {
    if (!isRegistered(platform, asked.get('person'))) refuse(403, 'Only a registered user registers here.');
    return ownCompany(database, asked.get('person').id, asked.req.param('id')!);
  };
  /** Changes a company once for each request id, and answers with the register. */
  const change = (asked: Asked, requestId: string, work: (company: Company) => void): Response => {
    once(asked, platform, requestId, () => work(own(asked)));
    return asked.json(corporateState(platform, asked.get('person')));
  };

  app.post(`${REGISTER}/:id/project`, upTo(PROJECT_LIMIT), async (asked) => {
    own(asked);
    const { project, requestId } = await readFields(asked, {
      project: optional(record({ fileName: textUpTo(250), contentBase64: text })),
      requestId: textUpTo(80),
    });
    const words = project && (await projectWords(project));
    return change(asked, requestId, (company) => writeProject(platform, company, words));
  });

  app.post(`${REGISTER}/:id/project-sale`, async (asked) => {
    const { requestId, ...sale } = await readFields(asked, {
      title: textUpTo(160),
      value: textUpTo(40),
      declaration: flag,
      requestId: textUpTo(80),
    });
    return change(asked, requestId, (company) => sellProject(platform, company, sale));
  });

  app.post(`${REGISTER}/:id/listing`, async (asked) => {
    const { refPrice, requestId } = await readFields(asked, { refPrice: textUpTo(40), requestId: textUpTo(80) });
    return change(asked, requestId, (company) => prepareListing(platform, asked, company, refPrice));
  });

  const papers = (asked: Asked): Response => asked.json(paperSet(database, companyRecord(database, own(asked))) satisfies PaperSet);
  app.get(`${REGISTER}/:id/papers`, papers);
  app.put(`${REGISTER}/:id/papers`, async (asked) => {
    const { fields } = await readFields(asked, { fields: anything });
    if (!fields || typeof fields !== 'object') refuse(400, 'This request could not be read.');
    keepFields(database, own(asked).id, fields as Record<string, unknown>);
    return papers(asked);
  });

  app.get('/marketplace/api/corporate-shareholdings', (asked) =>
    asked.json({ companies: shareholdingsOf(platform, asked.get('person')) } satisfies { companies: Shareholding[] }),
  );

  app.get('/exchange/register/example-reports/:kind', forGuests, (asked) => {
    const { bytes } = reportPdf(database, exampleCompany(), asked.req.param('kind')) ?? refuse(404, 'There is no such report.');
    return asked.body(bytes, 200, { 'Content-Type': 'application/pdf', 'Cache-Control': 'no-store' });
  });
}

/** Makes a company's listing and hands it to counsel; once approved it goes live from the exchange. */
function prepareListing({ database }: Platform, asked: Asked, company: Company, refPrice: string): void {
  const { ready, formation, stockValue, listing, data, symbol, isin, holders } = companyRecord(database, company);
  if (listing) refuse(409, 'The listing is prepared');
  if (!ready) refuse(409, 'The company can be listed once all its steps are done');
  if (formation && !stockValue) refuse(409, 'Trading starts once the project is sold to the company.');
  const price = decimalNumber(refPrice, PRICE_PLACES);
  if (!price || !/[1-9]/.test(price)) refuse(400, `Write the issue price of a share with at most ${PRICE_PLACES} decimals, such as 1,50`);
  const { issuer = '', domicile = '', currency = '', nominal = '', shares = '', description = '', lei = '' } = data;
  const person = asked.get('person');
  const id = newListing(database, person, {
    kind: 'share',
    data: { issuer, name: issuer, domicile, currency, nominal, units: shares, description, lei, symbol, isin, refPrice: price },
    more: {
      distribution: holders.map(({ name, shares: held, email }) => ({ owner: memberAt(database, email), name, shares: held, to: email })),
    },
  });
  submitListing(database, keptListing(database, person, id), person);
  changeCompany(database, company.id, { listing: { id, at: new Date().toISOString() } });
}
