// A company's stock certificates: one for each shareholder, from the day on which the lawyers accepted the company.
import QRCode from 'qrcode';
import { capitalOf } from '#company/rules/numbers.ts';
import { type CompanyRecord, FIRST_HOLDERS } from '#company/rules/records.ts';
import type { CertificateSet, StockCertificate } from '#company-register/rules/certificates.ts';
import { europe, ownedPart } from '#company-register/rules/numbers.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerUnlessKept } from '../base/unchanged.ts';
import { ZONE } from '../companies/board.ts';
import { findHolders, holderAt, type PlacedHolder } from '../companies/holders.ts';
import { ISIC } from '../companies/isic.ts';
import { applicationsOf } from '../companies/road/applications.ts';
import { companyRecord } from '../companies/state.ts';
import { ownCompany } from '../companies/store.ts';
import { stockPaper } from './artwork/routes.ts';

const CERTIFICATES = '/marketplace/api/corporate/:id/certificates';

export function certificateRoutes(app: App, { database }: Platform): void {
  const accepted = (asked: Asked): CompanyRecord => {
    const company = companyRecord(database, ownCompany(database, asked.get('person').id, asked.req.param('id')!));
    return company.lawfirm.receivedAt ? company : refuse(409, 'The certificates are made once the law firm has accepted the company.');
  };

  app.get(CERTIFICATES, (asked) => {
    const company = accepted(asked);
    const { from = '', find = '' } = asked.req.query();
    const { holders, count } = findHolders(database, company.id, find, Math.max(0, Number(from) || 0), FIRST_HOLDERS);
    const { design } = applicationsOf(database, asked.get('person').id).find(({ companyId }) => companyId === company.id) ?? {};
    return asked.json({
      company: companyTexts(company),
      certificates: holders.map((holder) => certificateOf(company, holder)),
      count,
      paper: stockPaper(design),
    } satisfies CertificateSet);
  });

  // Drawn only for a certificate that somebody looks at.
  app.get(`${CERTIFICATES}/:place{\\d+}/code.png`, async (asked) => {
    const company = accepted(asked);
    const holder = holderAt(database, company.id, Number(asked.req.param('place'))) ?? refuse(404, 'There is no such certificate.');
    const { serial, shares, issued } = certificateOf(company, holder);
    const words = [`ZUNT XCHG Register ${serial}`, company.name, `${holder.name}: ${shares} shares`, `Issued ${issued}`];
    const picture = new Uint8Array(await QRCode.toBuffer(words.join('\n'), { margin: 1, width: 240 }));
    return answerUnlessKept(asked, picture, { 'Content-Type': 'image/png', 'Cache-Control': 'private, no-cache' });
  });
}

const certificateOf = (company: CompanyRecord, { place, name, shares }: PlacedHolder): StockCertificate => ({
  serial: `${company.no}-${String(place).padStart(2, '0')}`,
  holder: name,
  shares: europe(shares),
  ownership: ownedPart(shares, company.data.shares ?? '0'),
  issued: company.lawfirm.receivedAt!.slice(0, 10),
  qr: `${CERTIFICATES.replace(':id', company.id)}/${place}/code.png`,
});

function companyTexts(company: CompanyRecord): CertificateSet['company'] {
  const { data, board, no } = company;
  const money = (amount: string): string => `${data.currency} ${europe(amount)}`;
  const officer = (role: string): string => board.find(({ aicr }) => aicr === role)?.name ?? '—';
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
    sector: ISIC.flatMap(({ divisions }) => divisions).find(({ code }) => code === data.isic)?.title ?? '',
    director: officer('ceo'),
    secretary: officer('clo'),
  };
}
