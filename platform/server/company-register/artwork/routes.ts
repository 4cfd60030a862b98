// The register's papers as pictures: the designs to choose from, the paper that certificates are written on, and one company's certificates.

import { STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import type { RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { forGuests } from '../../base/access.ts';
import type { App, Asked } from '../../base/platform.ts';
import { answerUnlessKept } from '../../base/unchanged.ts';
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
export const stockPaper = (design = '') => withDesign(Object.hasOwn(DESIGNS, design) ? design : USUAL_DESIGN);
const withDesign = (design: string) => ({
  stockFront: paperAddress(`stock-front-${design}`),
  stockReverse: paperAddress(`stock-reverse-${design}`),
});

export const CERTIFICATES: Pick<RegisterPageConfig, 'certificates' | 'designs'> = {
  certificates: {
    ...stockPaper(),
    greenFront: paperAddress('green-front'),
    greenReverse: paperAddress('green-reverse'),
  },
  designs: STOCK_DESIGNS.map((id) => ({ id })),
};

export function artworkRoutes(app: App): void {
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
}
