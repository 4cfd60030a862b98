// The register's papers as pictures: the designs to choose from, the paper that certificates are written on, and one company's certificates.

import QRCode from 'qrcode';
import { capitalOf } from '#company/rules/numbers.ts';
import type { CompanyRecord } from '#company/rules/records.ts';
import { type CertificateSet, STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import { europe, ownedPart } from '#company-register/rules/numbers.ts';
import type { RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { forGuests } from '../../base/access.ts';
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { answerUnlessKept } from '../../base/unchanged.ts';
import { ZONE } from '../../companies/board.ts';
import { ISIC } from '../../companies/isic.ts';
import { applicationsOf } from '../../companies/road/applications.ts';
import { companyRecord } from '../../companies/state.ts';
import { ownCompany } from '../../companies/store.ts';
import { certificatePaper, type Paper } from './certificates.ts';

const STOCK: Paper['title'] = ['Stock', 'Certificate'];
const DESIGNS = Object.fromEntries(STOCK_DESIGNS.map((ink): [string, Paper] => [ink, { ink, title: STOCK }]));
/** What administrators put into the databank. There is no stock certificate: the designs take its place. */
const UPLOADED: Record<string, Paper> = { company: { ink: 'night', title: ['Corporate', 'Register'] } };
const TRANSFERS = ['Date', 'Transferred by', 'Transferred to', 'Shares', 'Registrar'];
const PAPERS: Record<string, Paper> = {
  'green-front': { ink: 'forest' },
  'green-reverse': { ink: 'forest', columns: ['Date', 'Evidence', 'Reported by', 'Checked by'] },
  ...Object.fromEntries(
    Object.entries(DESIGNS).flatMap(([id, { ink }]) => [
      [`stock-front-${id}`, { ink }],
      [`stock-reverse-${id}`, { ink, columns: TRANSFERS }],
    ]),
  ),
};
const USUAL_DESIGN = 'sea';
const paperAddress = (name: string): string => `/exchange/register/certificate-paper/${name}.svg`;
const stockPaper = (design: string) => ({
  stockFront: paperAddress(`stock-front-${design}`),
  stockReverse: paperAddress(`stock-reverse-${design}`),
});

export const CERTIFICATES: Pick<RegisterPageConfig, 'certificates' | 'designs'> = {
  certificates: {
    ...stockPaper(USUAL_DESIGN),
    greenFront: paperAddress('green-front'),
    greenReverse: paperAddress('green-reverse'),
  },
  designs: STOCK_DESIGNS.map((id) => ({ id })),
};

export function artworkRoutes(app: App, platform: Platform): void {
  const pictures = (folder: string, ending: string, papers: Record<string, Paper>, keep: string): void => {
    const drawn = new Map<string, string>();
    app.get(`/exchange/register/${folder}/:file{[a-z-]+\\.${ending}}`, forGuests, (asked: Asked) => {
      const name = asked.req.param('file')!.slice(0, -ending.length - 1);
      const paper = Object.hasOwn(papers, name) && papers[name];
      if (!paper) return asked.notFound();
      if (!drawn.has(name)) drawn.set(name, certificatePaper(paper));
      return answerUnlessKept(asked, drawn.get(name)!, { 'Content-Type': 'image/svg+xml', 'Cache-Control': keep });
    });
  };
  pictures('certificate-paper', 'svg', PAPERS, 'public, max-age=86400');
  pictures('certificate-designs', 'jpg', DESIGNS, 'public, max-age=86400');
  // Another one can be uploaded at any time.
  pictures('certificate-artwork', 'png', UPLOADED, 'no-cache');

  app.get('/marketplace/api/corporate/:id/certificates', async (asked) => {
    const company = ownCompany(platform.database, asked.get('person').id, asked.req.param('id'));
    const { design } = applicationsOf(platform.database, company.owner).find(({ companyId }) => companyId === company.id) ?? {};
    const paper = stockPaper(design && Object.hasOwn(DESIGNS, design) ? design : USUAL_DESIGN);
    return asked.json({ ...(await certificatesOf(companyRecord(platform.database, company))), paper } satisfies CertificateSet);
  });
}

/** One certificate for each shareholder, from the day on which the lawyers accepted the company. */
async function certificatesOf(company: CompanyRecord): Promise<Omit<CertificateSet, 'paper'>> {
  const { data, lawfirm, board, holders, no } = company;
  if (!lawfirm.receivedAt) refuse(409, 'The certificates are made once the law firm has accepted the company.');
  const issued = lawfirm.receivedAt.slice(0, 10);
  const money = (amount: string): string => `${data.currency} ${europe(amount)}`;
  const officer = (role: string): string => board.find(({ aicr }) => aicr === role)?.name ?? '—';
  const shares = data.shares ?? '0';
  return {
    company: {
      name: company.name,
      legalForm: data.legalForm ?? '',
      jurisdiction: company.formation
        ? ZONE.countryName
        : (new Intl.DisplayNames('en', { type: 'region' }).of(data.domicile || 'ZZ') ?? ''),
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
    },
    certificates: await Promise.all(
      holders.map(async (holder, index) => {
        const serial = `${no}-${String(index + 1).padStart(2, '0')}`;
        const particulars = [
          `ZUNT XCHG Register ${serial}`,
          company.name,
          `${holder.name}: ${europe(holder.shares)} shares`,
          `Issued ${issued}`,
        ];
        return {
          serial,
          holder: holder.name,
          shares: europe(holder.shares),
          ownership: ownedPart(holder.shares, shares),
          issued,
          qr: await QRCode.toDataURL(particulars.join('\n'), { margin: 1, width: 240 }),
        };
      }),
    ),
  };
}
