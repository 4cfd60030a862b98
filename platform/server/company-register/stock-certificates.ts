// A company's stock certificates: one for each shareholder, from the day on which the lawyers accepted the company.
import QRCode from 'qrcode';
import { capitalOf } from '#company/rules/numbers.ts';
import { type CompanyRecord, FIRST_HOLDERS } from '#company/rules/records.ts';
import type { CertificateSet, StockCertificate } from '#company-register/rules/certificates.ts';
import { europe, ownedPart } from '#company-register/rules/numbers.ts';
import type { Database } from '../base/data/database.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { officerNamed, ZONE } from '../companies/board.ts';
import { findHolders, holderAt, type PlacedHolder } from '../companies/holders.ts';
import { divisionTitle } from '../companies/isic.ts';
import { applicationsOf } from '../companies/road/applications.ts';
import { companyRecord } from '../companies/state.ts';
import { companyById, ownCompany } from '../companies/store.ts';
import type { Look } from './artwork/paper.ts';
import { certificatePicture, PICTURE_WIDTHS } from './artwork/pictures.ts';
import { designLook, stockFront, stockPaper, stockReverse } from './artwork/routes.ts';
import { lookOf } from './certificate-designer.ts';
import type { Stock } from './certificate-words.ts';

const CERTIFICATES = '/marketplace/api/corporate/:id/certificates';

export function certificateRoutes(app: App, { database }: Platform): void {
  const accepted = (asked: Asked): CompanyRecord => {
    const company = companyRecord(database, ownCompany(database, asked.get('person').id, asked.req.param('id')!));
    return company.lawfirm.receivedAt ? company : refuse(409, 'The certificates are made once the law firm has accepted the company.');
  };
  /** The applicant's own copy of a design counts, when there is one. */
  const designOf = (asked: Asked, { id, design }: CompanyRecord): { look: Look; design: string; isOwn: boolean } => {
    const application = applicationsOf(database, asked.get('person').id).find(({ companyId }) => companyId === id);
    if (!application) return { look: designLook(design), design, isOwn: false };
    return { look: lookOf(database, application), design: application.design, isOwn: application.designer.own };
  };

  app.get(CERTIFICATES, (asked) => {
    const company = accepted(asked);
    const { from = '', find = '' } = asked.req.query();
    const { holders, count } = findHolders(database, company.id, find, Math.max(0, Number(from) || 0), FIRST_HOLDERS);
    const { look, design, isOwn } = designOf(asked, company);
    const own = (side: string): string => `${CERTIFICATES.replace(':id', company.id)}/${side}.jpg`;
    return asked.json({
      company: companyTexts(company),
      certificates: holders.map((holder) => ({
        ...certificateOf(company, holder),
        qr: own(`${holder.place}/code`).replace('.jpg', '.png'),
      })),
      count,
      paper: { ...(isOwn ? { stockFront: own('front'), stockReverse: own('reverse') } : stockPaper(design)), ink: look.ink },
    } satisfies CertificateSet);
  });

  app.get(`${CERTIFICATES}/:side{(?:front|reverse)\\.jpg}`, async (asked) => {
    const { look } = designOf(asked, accepted(asked));
    const paper = asked.req.param('side') === 'front.jpg' ? stockFront(look) : stockReverse(look);
    const width = PICTURE_WIDTHS.find((one) => one === Number(asked.req.query('w')));
    return answerUnlessKept(asked, await certificatePicture(paper, '', width), {
      'Content-Type': 'image/jpeg',
      'Cache-Control': 'private, no-cache',
    });
  });

  // Drawn only for a certificate that somebody looks at.
  app.get(`${CERTIFICATES}/:place{\\d+}/code.png`, async (asked) => {
    const { record } =
      stockOf(database, accepted(asked).id, Number(asked.req.param('place'))) ?? refuse(404, 'There is no such certificate.');
    const picture = new Uint8Array(await QRCode.toBuffer(record, { margin: 1, width: 480 }));
    return answerUnlessKept(asked, picture, { 'Content-Type': 'image/png', 'Cache-Control': 'private, no-cache' });
  });
}

const certificateOf = (company: CompanyRecord, { place, name, shares }: PlacedHolder): Omit<StockCertificate, 'qr'> => ({
  serial: `${company.no}-${String(place).padStart(2, '0')}`,
  holder: name,
  shares: europe(shares),
  ownership: ownedPart(shares, company.data.shares ?? '0'),
  issued: company.lawfirm.receivedAt!.slice(0, 10),
});

/** What stands on the certificate of a company's shareholder, by their place. */
export function stockOf(database: Database, id: string, place: number): Stock | undefined {
  const holder = holderAt(database, id, place);
  if (!holder) return undefined;
  const company = companyRecord(database, companyById(database, id)!);
  const certificate = certificateOf(company, holder);
  const { serial, shares, issued } = certificate;
  const record = [`ZUNT XCHG Register ${serial}`, company.name, `${holder.name}: ${shares} shares`, `Issued ${issued}`];
  return { company: companyTexts(company), certificate, record: record.join('\n') };
}

function companyTexts(company: CompanyRecord): CertificateSet['company'] {
  const { data, board, no } = company;
  const money = (amount: string): string => `${data.currency} ${europe(amount)}`;
  const shares = data.shares ?? '0';
  return {
    name: company.name,
    legalForm: data.legalForm ?? '',
    jurisdiction: company.formation ? ZONE.countryName : (new Intl.DisplayNames('en', { type: 'region' }).of(data.domicile || 'ZZ') ?? ''),
    registerNumber: data.companyNumber ?? '',
    folio: no,
    shares: europe(shares),
    nominal: money(data.nominal ?? '0'),
    capital: money(capitalOf(shares, data.nominal ?? '0')),
    isin: company.isin,
    cusip: company.cusip,
    lei: data.lei ?? '',
    sector: divisionTitle(data.isic),
    director: officerNamed('ceo', board),
    secretary: officerNamed('clo', board),
  };
}
