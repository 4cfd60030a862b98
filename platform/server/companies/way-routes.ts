// What leads a company to the exchange, step by step, and what the law firm's people decide on the way.
import { upTo } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { flag, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { bankState, newListing } from '../exchange/listings.ts';
import { administers } from '../exchange/members.ts';
import { answerRegister, askedCompany, changeAsked, REGISTER } from './asked.ts';
import { dayOfAsked } from './books/day.ts';
import { readCodes } from './identifiers.ts';
import { prepareListing } from './listing.ts';
import { projectWords, sellProject, writeProject } from './project.ts';
import { giveCodes, receivePapers, returnPapers, reviewedCompany } from './review.ts';
import { followAcceptance } from './road/cards.ts';
import { type Company, companyById, companyName } from './store.ts';
import { convertShares, sendPapers } from './way.ts';

/** A project document of 5 MB in letters and digits. */
export const PROJECT_LIMIT = 7_500_000;
export const projectFile = record({ fileName: textUpTo(250), contentBase64: text });

export function wayRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const requestId = textUpTo(80);

  app.post(`${REGISTER}/:id/project`, upTo(PROJECT_LIMIT), async (asked) => {
    askedCompany(asked, platform);
    const { project, ...sent } = await readFields(asked, { project: optional(projectFile), requestId });
    const words = project && (await projectWords(project));
    return changeAsked(asked, platform, sent.requestId, (company) => writeProject(platform, company, words));
  });

  app.post(`${REGISTER}/:id/project-sale`, async (asked) => {
    const { requestId: id, ...sale } = await readFields(asked, { title: textUpTo(160), value: textUpTo(40), declaration: flag, requestId });
    return changeAsked(asked, platform, id, (company) => sellProject(platform, company, sale, dayOfAsked(asked)));
  });

  app.post(`${REGISTER}/:id/split`, async (asked) => {
    const { shares, ...sent } = await readFields(asked, { shares: textUpTo(60), requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => convertShares(database, company, shares));
  });

  app.post(`${REGISTER}/:id/lawfirm/sent`, async (asked) => {
    const { reference, ...sent } = await readFields(asked, { reference: textUpTo(80), requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => sendPapers(database, company, reference));
  });

  /** Changes a company that waits for the reviewer who asks. */
  function review(asked: Asked, id: string, work: (company: Company) => unknown): Response {
    once(asked, platform, id, () => void work(reviewedCompany(database, asked.get('person'), asked.req.param('id')!)));
    return answerRegister(asked, platform);
  }
  app.post(`${REGISTER}/:id/lawfirm/received`, async (asked) => {
    const { seen, ...sent } = await readFields(asked, { seen: optional(text), requestId });
    return review(asked, sent.requestId, (company) => {
      receivePapers(database, company, asked.get('person').name, seen);
      followAcceptance(platform, company);
    });
  });
  app.post(`${REGISTER}/:id/lawfirm/returned`, async (asked) => {
    const { note, seen, ...sent } = await readFields(asked, { note: textUpTo(600), seen: optional(text), requestId });
    return review(asked, sent.requestId, (company) => returnPapers(database, company, note, seen));
  });

  app.put(`${REGISTER}/:id/identifiers`, async (asked) => {
    const { requestId: id, ...sent } = await readFields(asked, { isin: text, cusip: text, commonCode: text, wkn: text, requestId });
    const codes = readCodes(sent);
    // Whoever gives their own company its codes is no reviewer of it.
    const isOwn = companyById(database, asked.req.param('id'))?.owner === asked.get('person').id;
    if (!isOwn) return review(asked, id, (company) => giveCodes(database, company, codes));
    return changeAsked(asked, platform, id, (company) => giveCodes(database, company, codes));
  });

  // Another security of the company's: what the register knows of it stands in the sheet already.
  app.post(`${REGISTER}/:id/sheet`, async (asked) => {
    const { kind, ...sent } = await readFields(asked, { kind: text, requestId });
    const company = askedCompany(asked, platform);
    const issuer = companyName(company);
    const { domicile = '', lei = '' } = company.kept.data;
    const data = { issuer, domicile, lei, ...(company.kept.symbol && { name: issuer }) };
    const made = once(asked, platform, sent.requestId, () => newListing(database, asked.get('person'), { kind, data }));
    return asked.json(bankState(database, asked.get('person'), { admin: administers(asked, platform), open: made }));
  });

  app.post(`${REGISTER}/:id/listing`, async (asked) => {
    const { refPrice, ...sent } = await readFields(asked, { refPrice: textUpTo(40), requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => prepareListing(database, asked.get('person'), company, refPrice));
  });
}
