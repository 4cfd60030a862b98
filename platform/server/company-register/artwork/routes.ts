// The register's papers as pictures: the designs to choose from, the paper that certificates are written on, and examples.

import { STOCK_DESIGNS } from '#company-register/rules/certificates.ts';
import type { RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { forGuests } from '../../base/people/access.ts';
import type { App, Asked } from '../../base/platform.ts';
import { answerUnlessKept } from '../../base/site/unchanged.ts';
import { written } from '../../base/words/lettering.ts';
import { LOOKS, type Look, type Paper, WIDTH } from './paper.ts';
import { certificatePicture, PICTURE_WIDTHS } from './pictures.ts';

const TRANSFERS = ['Date', 'Transferred by', 'Transferred to', 'Shares', 'Registrar'];
const USUAL_DESIGN = 'wine';

export const stockFront = (look: Look): Paper => ({
  look,
  micro: 'REGISTERED STOCK CERTIFICATE · ',
  seal: { words: 'CORPORATE REGISTER · STOCK CERTIFICATE · ', emblem: 'star' },
  field: { x: 707, y: 343, half: 205, radius: 42 },
});
export const REGISTER_PAPER: Paper = {
  look: LOOKS.night,
  micro: 'CORPORATE REGISTER CERTIFICATE · ',
  seal: { words: 'ZUNT LAND FREE ZONE · CORPORATE REGISTER · ', emblem: 'star' },
  field: { x: 707, y: 343, half: 290, radius: 48 },
};
export const GREEN_PAPER: Paper = {
  look: LOOKS.forest,
  micro: 'GREEN CERTIFICATE · ',
  seal: { words: 'QUORLEN COLLATERAL HOUSE · GREEN CERTIFICATE · ', emblem: 'sprig' },
  field: { x: 707, y: 426, half: 290, radius: 48 },
};
/** The frame and the rose alone, for a table to stand on. */
const reverseOf = ({ look, micro }: Paper, columns: readonly string[]): Paper => ({ look, micro, columns });
export const stockReverse = (look: Look): Paper => reverseOf(stockFront(look), TRANSFERS);
export const GREEN_REVERSE = reverseOf(GREEN_PAPER, ['Date', 'Evidence', 'Reported by', 'Checked by']);

const isDesign = (name: string): name is (typeof STOCK_DESIGNS)[number] => (STOCK_DESIGNS as readonly string[]).includes(name);
export const designLook = (design: string): Look => LOOKS[isDesign(design) ? design : USUAL_DESIGN];

const PAPERS: Record<string, Paper> = {
  'green-front': GREEN_PAPER,
  'green-reverse': GREEN_REVERSE,
  ...Object.fromEntries(
    STOCK_DESIGNS.flatMap((id): [string, Paper][] => [
      [`stock-front-${id}`, stockFront(LOOKS[id])],
      [`stock-reverse-${id}`, stockReverse(LOOKS[id])],
    ]),
  ),
};

const paperAddress = (name: string): string => `/exchange/register/certificate-paper/${name}.jpg`;
export function stockPaper(design = ''): { stockFront: string; stockReverse: string } {
  const id = isDesign(design) ? design : USUAL_DESIGN;
  return { stockFront: paperAddress(`stock-front-${id}`), stockReverse: paperAddress(`stock-reverse-${id}`) };
}

export const CERTIFICATES: Pick<RegisterPageConfig, 'certificates' | 'designs'> = {
  certificates: { ...stockPaper(), greenFront: paperAddress('green-front'), greenReverse: paperAddress('green-reverse') },
  designs: STOCK_DESIGNS.map((id) => ({ id })),
};

/** What somebody sees who chooses one: whose paper it is, and that it is none yet. */
function sampleWords({ ink }: Look, ...lines: string[]): string {
  const line = (text: string, y: number, size: number, spacing = 0): string =>
    written(text, { x: WIDTH / 2, y, size, spacing, face: spacing ? 'sans' : 'display', fill: ink, most: 1080 });
  return [line('SAMPLE', 358, 40, 12), ...lines.map((text, index) => line(text, 520 + index * 118, 108))].join('');
}

const widthFor = (asked: Asked, usual: number): number => PICTURE_WIDTHS.find((one) => one === Number(asked.req.query('w'))) ?? usual;

export function artworkRoutes(app: App): void {
  const finished = new Map<string, Promise<Uint8Array<ArrayBuffer>>>();
  const picture = async (
    asked: Asked,
    found: { paper: Paper; words?: string } | undefined,
    width: number,
    keep: string,
  ): Promise<Response> => {
    if (!found) return asked.notFound();
    // The same bytes each time: they are marked and kept once, however many ask.
    const name = `${asked.req.path} ${width}`;
    const drawing = finished.get(name) ?? certificatePicture(found.paper, found.words, width);
    finished.set(name, drawing);
    drawing.catch(() => finished.delete(name));
    const bytes = await drawing;
    return answerUnlessKept(asked, bytes, { 'Content-Type': 'image/jpeg', 'Cache-Control': keep });
  };
  const A_DAY = 'public, max-age=86400';

  app.get('/exchange/register/certificate-paper/:name{[a-z-]+\\.jpg}', forGuests, (asked) => {
    const paper = PAPERS[asked.req.param('name').slice(0, -4)];
    return picture(asked, paper && { paper }, widthFor(asked, 2828), A_DAY);
  });
  app.get('/exchange/register/certificate-designs/:id{[a-z]+\\.jpg}', forGuests, (asked) => {
    const id = asked.req.param('id').slice(0, -4);
    const paper = isDesign(id) && stockFront(LOOKS[id]);
    return picture(
      asked,
      paper ? { paper, words: sampleWords(paper.look, 'Stock', 'Certificate') } : undefined,
      widthFor(asked, 960),
      A_DAY,
    );
  });
  // Administrators can upload others at any time.
  const artwork: [kind: string, paper: Paper, title: [string, string]][] = [
    ['company', REGISTER_PAPER, ['Corporate', 'Register']],
    ['stock', stockFront(LOOKS[USUAL_DESIGN]), ['Stock', 'Certificate']],
  ];
  for (const [kind, paper, title] of artwork)
    app.get(`/exchange/register/certificate-artwork/${kind}.png`, forGuests, (asked) =>
      picture(asked, { paper, words: sampleWords(paper.look, ...title) }, widthFor(asked, 960), 'no-cache'),
    );
}
