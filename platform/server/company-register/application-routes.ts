// A company's certificates as pictures and papers, from the day its owners are saved, and the changes of their design.
import type { CompanyApplication } from '#company/rules/records.ts';
import type { DocumentSet } from '#company-register/rules/document-sets.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { answerRegister, REGISTER, registeredPerson } from '../companies/asked.ts';
import { ownApplications } from '../companies/state.ts';
import {
  type CertificatePaper,
  certificatesOf,
  ownerPlace,
  registerSheet,
  type Sheet,
  sampleStock,
  stockSheets,
} from './application-papers.ts';
import { certificatePicture, picturePdf } from './artwork/pictures.ts';
import { changeDesign, lookOf, originalDesign, undoDesign } from './certificate-designer.ts';
import { stockOf } from './stock-certificates.ts';

const APPLICATION = `${REGISTER}/applications/:id`;
const SIZES: Record<string, number> = { thumb: 480, preview: 1280 };
const PRIVATE = { 'Cache-Control': 'private, no-cache', 'X-Content-Type-Options': 'nosniff' };

const setOf = (application: CompanyApplication): DocumentSet => ({
  id: application.id,
  company: application.data.issuer,
  no: application.no,
  ...(application.acceptedAt && { accepted: true }),
  documents: certificatesOf(application).map((paper) => ({ ...paper, kind: 'certificate' })),
});

export function applicationPaperRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const applicationOf = (asked: Asked): CompanyApplication =>
    ownApplications(database, registeredPerson(asked, platform).id).find(({ id }) => id === asked.req.param('id')) ??
    refuse(404, 'This application is not among yours.');
  /** Front and reverse of a certificate. Once the company is accepted they are those that it prints. */
  const sheetsOf = (application: CompanyApplication, key: string): (Sheet | undefined)[] => {
    const place = ownerPlace(key);
    if (place === undefined) return [registerSheet(application)];
    const { acceptedAt, companyId = '' } = application;
    const stock = acceptedAt ? stockOf(database, companyId, place + 1) : sampleStock(application, place);
    return stock ? stockSheets(stock, lookOf(database, application), !acceptedAt) : [];
  };
  /** The certificate that an address names, with its ending. */
  const certificate = (asked: Asked): { application: CompanyApplication; paper: CertificatePaper; sheets: Sheet[] } => {
    const application = applicationOf(asked);
    const key = asked.req.param('file')!.replace(/\.\w+$/, '');
    const paper = certificatesOf(application).find((one) => one.key === key);
    const sheets = paper ? sheetsOf(application, key).filter((sheet) => !!sheet) : [];
    return paper && sheets.length > 0 ? { application, paper, sheets } : refuse(404, 'There is no such certificate.');
  };

  app.get(`${REGISTER}/documents`, (asked) => {
    const sets = ownApplications(database, registeredPerson(asked, platform).id).filter(({ holders }) => holders.length > 0);
    return asked.json({ sets: sets.map(setOf) });
  });
  app.get(`${APPLICATION}/certificates/:file{[a-z\\d-]+\\.jpg}`, async (asked) => {
    const [front] = certificate(asked).sheets;
    const bytes = await certificatePicture(front!.paper, front!.words, SIZES[asked.req.query('size') ?? ''] ?? SIZES.preview);
    return asked.body(bytes, 200, { ...PRIVATE, 'Content-Type': 'image/jpeg' });
  });
  app.get(`${APPLICATION}/documents/:file{[a-z\\d-]+\\.pdf}`, async (asked) => {
    const { application, paper, sheets } = certificate(asked);
    const isSaved = asked.req.query('download') === '1';
    if (isSaved && !application.acceptedAt) refuse(403, 'This is a sample until the registration is accepted.');
    const name = encodeURIComponent(`${paper.title} · ${application.data.issuer}.pdf`);
    const pages = await Promise.all(sheets.map((sheet) => certificatePicture(sheet.paper, sheet.words)));
    return asked.body(picturePdf(pages, paper.title), 200, {
      ...PRIVATE,
      'Content-Type': 'application/pdf',
      ...(isSaved && { 'Content-Disposition': `attachment; filename*=UTF-8''${name}` }),
    });
  });

  app.post(`${APPLICATION}/design/change`, async (asked) => {
    const { request, requestId } = await readFields(asked, { request: textUpTo(300), requestId: textUpTo(80) });
    once(asked, platform, requestId, () => changeDesign(database, applicationOf(asked), request));
    return answerRegister(asked, platform);
  });
  for (const [path, work] of [
    ['undo', undoDesign],
    ['original', originalDesign],
  ] as const)
    app.post(`${APPLICATION}/design/${path}`, async (asked) => {
      const { requestId } = await readFields(asked, { requestId: textUpTo(80) });
      once(asked, platform, requestId, () => work(database, applicationOf(asked)));
      return answerRegister(asked, platform);
    });
}
