// The two sides of a certificate: its paper as a picture, and what is written on it as text that grows with the paper.
import { h } from '#ui/h.ts';
import { page } from '../page.ts';
import type { CertificateSet, GreenCertificate, StockCertificate, StockPaper } from '../rules/certificates.ts';

const WIDTHS = [240, 480, 960, 1280, 1920];
const USUAL = 1280;
/** For a `srcset`. */
export const inWidths = (picture: string): string => WIDTHS.map((width) => `${picture}?w=${width} ${width}w`).join(', ');
/** So wide one stands in the row of certificates. */
export const ROW_SIZE = '177px';
const NONE = '—';

const layer = (name: string, ...lines: (string | Node | false | undefined)[]): HTMLElement =>
  h(
    'div',
    { class: `cs-layer ${name}` },
    lines.filter((line) => line !== false && line !== undefined && line !== '').map((line) => h('p', {}, line as string | Node)),
  );

const DISPLAY = '600 100px "Playfair Display Variable"';
const SERIF = '400 100px "Source Serif 4 Variable"';
const SANS = '600 100px "Inter Variable"';
let pen: CanvasRenderingContext2D | undefined;

/** How wide words are, in heights of their letters. */
function widthOf(text: string, font: string): number {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.font = font;
  return pen.measureText(text).width / 100;
}

/** Runs at once, and again when the typeface is there. */
function withFont(font: string, text: string, measure: () => void): void {
  measure();
  void document.fonts.load(font, text).then(measure);
}

/** Long names are written smaller, so that they stay whole in their place, and in the middle of its height. `room` is its width. */
function fitted(text: string, room: number, font = DISPLAY): HTMLElement {
  const line = h('span', { class: 'cs-fitted' }, text);
  withFont(font, text, () => {
    const scale = Math.min(1, room / widthOf(text, font));
    Object.assign(line.style, { fontSize: `${scale.toFixed(3)}em`, top: `${((scale - 1) / (3 * scale)).toFixed(3)}em` });
  });
  return line;
}

const code = (name: string, picture: string, caption: string): HTMLElement =>
  layer(name, picture && h('img', { src: picture, alt: '', width: 240, height: 240 }), caption);

type Facts = readonly (readonly [name: string, value: string])[];

/** Named values between two lines, which has so much room for words. */
const FACTS_ROOM = 62;
function factsRow(facts: Facts): HTMLElement {
  const row = h(
    'dl',
    { class: 'cs-layer cs-facts' },
    facts.map(([name, value]) => h('div', {}, h('dt', {}, name), h('dd', {}, value))),
  );
  const measure = (): void => {
    const width = facts.reduce((sum, [name, value]) => sum + Math.max(widthOf(name, SANS) * 0.8, widthOf(value, SANS)), 0);
    row.style.setProperty('--cs-fit', Math.min(1, FACTS_ROOM / width).toFixed(3));
  };
  withFont(SANS, facts.flat().join(''), measure);
  return row;
}

function certSide(picture: string, label: string, ...layers: HTMLElement[]): HTMLElement {
  const paper = h('img', {
    class: 'cs-paper',
    srcset: inWidths(picture),
    sizes: '(max-width:1000px) 100vw, 940px',
    src: `${picture}?w=${USUAL}`,
    alt: label,
    loading: 'lazy',
    width: 1414,
    height: 1000,
    'data-full': picture,
  });
  // What is written largest has the colour of its paper's frame.
  const [, design = ''] = /-([a-z]+)\.jpg$/.exec(picture) ?? [];
  return h('figure', { class: 'cs-side', 'data-design': design }, paper, layers);
}

export function stockSides(
  company: CertificateSet['company'],
  { serial, holder, shares, ownership, issued, qr }: StockCertificate,
  { stockFront, stockReverse, ink }: StockPaper = page.config.certificates,
): HTMLElement[] {
  const [label, known] = company.isin || !company.cusip ? ['ISIN', company.isin || NONE] : ['CUSIP', company.cusip];
  const facts: Facts = [
    ['Certificate No.', serial],
    ['Issue date', issued],
    ['Register folio', company.folio],
    [label, known],
    ['LEI', company.lei || NONE],
    ['Register no.', company.registerNumber || NONE],
  ];
  const front = certSide(
    stockFront,
    `Stock certificate ${serial}`,
    layer('cs-name', fitted(company.name, 15.6)),
    layer('cs-kind', 'Registered stock certificate'),
    layer('cs-form', [company.legalForm, company.jurisdiction, company.registerNumber].filter(Boolean).join(' · ')),
    layer('cs-shares', fitted(`${shares} shares`, 7.8)),
    layer('cs-nominal', `Nominal value: ${company.nominal} per share`, `Total nominal share capital: ${company.capital}`),
    layer('cs-holder-label', 'Registered shareholder'),
    layer('cs-holder', h('strong', {}, fitted(holder, 22.4)), `Ownership: ${ownership}`),
    layer('cs-represents', `This certificate represents ${shares} registered shares recorded in the company stock register.`),
    factsRow(facts),
    ...(company.sector ? [layer('cs-tag', company.sector)] : []),
    layer('cs-sign', `Authorised Director · ${company.director}`, `Corporate Secretary · ${company.secretary}`),
    code('cs-qr', qr, 'Certificate verification'),
  );
  const reverse = certSide(
    stockReverse,
    `Transfer register ${serial}`,
    layer('cr-name', fitted(company.name, 18.6)),
    layer('cr-kind', 'Stock certificate · Transfer register'),
    layer('cr-facts', `Certificate No. ${serial} · ${label} ${known} · LEI ${company.lei || NONE}`),
    layer(
      'cr-issued',
      `Issued shares: ${company.shares} · Nominal value: ${company.nominal} each`,
      fitted(`Registered shareholder: ${holder} · Ownership: ${ownership}`, 51.5, SERIF),
    ),
    code('cr-qr', qr, 'Certificate / token record'),
  );
  if (ink) for (const side of [front, reverse]) side.style.setProperty('--cs-ink', ink);
  return [front, reverse];
}

export function greenSides({ certificate, data, kinds }: GreenCertificate): HTMLElement[] {
  const { greenFront, greenReverse } = page.config.certificates;
  const { number, issuedAt, validUntil, qr } = certificate;
  const [issued, until] = [issuedAt.slice(0, 10), validUntil.slice(0, 10)];
  const country = /^[A-Z]{2}$/.test(data.country) ? new Intl.DisplayNames('en', { type: 'region' }).of(data.country) : data.country;
  const front = certSide(
    greenFront,
    `Green certificate ${number}`,
    layer('cs-name', 'Green certificate'),
    layer('cg-issuer', `Legal issuing entity QUORLEN Collateral House · Jurisdiction ${country || NONE}`),
    layer('cg-project', 'Company / project', h('strong', {}, fitted(`${data.company} / ${data.project}`, 27.7))),
    layer('cg-kinds', 'Qualified as', h('strong', {}, fitted(kinds.join(' · ') || NONE, 14.5))),
    factsRow([
      ['Industry field', data.sector || NONE],
      ['Certificate No.', number],
      ['Issue date', issued],
      ['Valid until', until],
    ]),
    layer(
      'cg-framework',
      `Selected framework ${data.framework}`,
      `Checked by the lawyers of QUORLEN Collateral House on ${issued}`,
      `Certificate reference ${number}`,
    ),
    code('cs-qr', qr, 'Certificate & evidence record'),
  );
  const reverse = certSide(
    greenReverse,
    `Green certificate ${number}, reverse`,
    layer('cr-name', 'Green certificate'),
    layer('cr-kind', fitted(`Certificate No. ${number} · ${data.company}`, 43, SANS)),
    layer('cr-facts', `${data.framework} · Valid until ${until}`),
    code('cr-qr', qr, 'Evidence & reporting'),
  );
  return [front, reverse];
}
