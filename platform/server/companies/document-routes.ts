// A company's papers: what its owner uploads, what the board and the register write, and the reports made from the books.
import { FILING, RESOLUTION } from '#company/rules/records.ts';
import type { PaperSet } from '#company-register/rules/papers.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { askedCompany, changeAsked, REGISTER } from './asked.ts';
import { holdMeeting, writeFormation } from './board.ts';
import { dayOfAsked } from './books/day.ts';
import { reportPdf } from './books/reports.ts';
import { answerDocument, answerPreview, keepDocument, UPLOADED_KINDS, uploadedBytes } from './documents.ts';
import { keepFields, paperSet } from './papers.ts';
import { readableCompany } from './readers.ts';
import { mayReadProof } from './review.ts';
import { holdsShares } from './shareholdings.ts';
import { companyRecord } from './state.ts';
import { changeCompany, companyName } from './store.ts';
import { requireOpenFilings } from './way.ts';

export function documentRoutes(app: App, platform: Platform): void {
  const { database } = platform;

  app.post(`${REGISTER}/:id/documents`, async (asked) => {
    const sent = await readFields(asked, { kind: text, name: textUpTo(255), contentBase64: text, requestId: text });
    const { kind, requestId } = sent;
    if (!UPLOADED_KINDS.has(kind)) refuse(400, 'Choose what kind of document this is.');
    const content = uploadedBytes(sent.contentBase64);
    return changeAsked(asked, platform, requestId, ({ id, kept }) => {
      if (kind === FILING || kind === RESOLUTION) requireOpenFilings(kept);
      keepDocument(platform, id, { kind, name: sent.name || 'Document', content });
      changeCompany(database, id, {});
    });
  });

  app.get(`${REGISTER}/:id/documents/:document`, forGuests, (asked) => {
    const document = asked.req.param('document');
    const { id } = readableCompany(
      asked,
      platform,
      (person, company) => person.id === company.owner || mayReadProof(database, person, company, document),
    );
    return answerDocument(asked, platform, id, document);
  });
  app.get(`${REGISTER}/:id/documents/:document/preview`, forGuests, (asked) => {
    const { id } = readableCompany(asked, platform);
    return answerPreview(asked, platform, id, asked.req.param('document'));
  });

  app.post(`${REGISTER}/:id/formation/documents`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    return changeAsked(asked, platform, requestId, (company) => writeFormation(platform, company));
  });
  app.post(`${REGISTER}/:id/board/meetings`, async (asked) => {
    const { agenda, requestId } = await readFields(asked, { agenda: textUpTo(1200), requestId: text });
    return changeAsked(asked, platform, requestId, (company) => holdMeeting(platform, company, agenda, dayOfAsked(asked)));
  });

  const papers = (asked: Asked): Response =>
    asked.json(paperSet(database, companyRecord(database, askedCompany(asked, platform))) satisfies PaperSet);
  app.get(`${REGISTER}/:id/papers`, papers);
  app.put(`${REGISTER}/:id/papers`, async (asked) => {
    const { fields } = await readFields(asked, { fields: anything });
    if (!fields || typeof fields !== 'object') refuse(400, 'This request could not be read.');
    const { id } = askedCompany(asked, platform);
    keepFields(database, id, fields as Record<string, unknown>);
    // Other windows read the papers again once the company has changed.
    changeCompany(database, id, {});
    return papers(asked);
  });

  app.get(`${REGISTER}/:id/reports/:kind`, forGuests, (asked) => {
    // Whoever owns a part of a company reads its reports too.
    const company = readableCompany(asked, platform, (person, one) => person.id === one.owner || holdsShares(platform, person, one));
    const isSaved = asked.req.query('download') === '1';
    if (isSaved && !companyRecord(database, company).ready) refuse(409, 'Reports can be saved once the company is ready.');
    const { bytes, title } =
      reportPdf(database, company, asked.req.param('kind'), { day: dayOfAsked(asked) }) ?? refuse(404, 'There is no such report.');
    const name = encodeURIComponent(`${title} ${companyName(company)}.pdf`);
    return asked.body(bytes, 200, {
      'Content-Type': 'application/pdf',
      'Content-Disposition': `${isSaved ? 'attachment' : 'inline'}; filename*=UTF-8''${name}`,
      'Cache-Control': 'no-store',
    });
  });
}
