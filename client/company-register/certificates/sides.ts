// The two sides of a certificate: its paper as a picture, and what is written on it as text that grows with the paper.
import { h } from '#ui/h.ts';
import { page } from '../page.ts';
import type { CertificateSet, GreenCertificate, StockCertificate, StockPaper } from '../rules/certificates.ts';

const WIDTHS = [960, 1280, 1920];
const USUAL = 1280;
const NONE = '—';

const layer = (name: string, ...lines: (string | Node | false | undefined)[]): HTMLElement =>
  h(
    'div',
    { class: `cs-layer ${name}` },
    lines.filter((line) => line !== false && line !== undefined && line !== '').map((line) => h('p', {}, line as string | Node)),
  );

/** Long names are written smaller, so that they stay whole in their place. `room` is how many letters fit at full size. */
const fitted = (text: string, room: number): HTMLElement =>
  h('span', { style: `font-size: ${Math.min(1, room / Math.max(1, text.length)).toFixed(2)}em` }, text);

const code = (name: string, picture: string, caption: string): HTMLElement =>
  layer(name, picture && h('img', { src: picture, alt: '', width: 240, height: 240 }), caption);

export function certSide(picture: string, label: string, ...layers: HTMLElement[]): HTMLElement {
  const paper = h('img', {
    class: 'cs-paper',
    srcset: WIDTHS.map((width) => `${picture}?w=${width} ${width}w`).join(', '),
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
  { stockFront, stockReverse }: StockPaper = page.config.certificates,
): HTMLElement[] {
  const [label, known] = company.isin || !company.cusip ? ['ISIN', company.isin || NONE] : ['CUSIP', company.cusip];
  const facts = [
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
    layer('cs-name', fitted(company.name, 32)),
    layer('cs-kind', 'Registered stock certificate'),
    layer('cs-form', [company.legalForm, company.jurisdiction, company.registerNumber].filter(Boolean).join(' · ')),
    layer('cs-shares', `${shares} shares`),
    layer('cs-nominal', `Nominal value: ${company.nominal} per share`, `Total nominal share capital: ${company.capital}`),
    layer('cs-holder-label', 'Registered shareholder'),
    layer('cs-holder', h('strong', {}, fitted(holder, 46)), `Ownership: ${ownership}`),
    layer('cs-represents', `This certificate represents ${shares} registered shares recorded in the company stock register.`),
    h(
      'dl',
      { class: 'cs-layer cs-facts' },
      facts.map(([name, value]) => h('div', {}, h('dt', {}, name), h('dd', {}, value))),
    ),
    ...(company.sector ? [layer('cs-tag', company.sector)] : []),
    layer('cs-sign', `Authorised Director · ${company.director}`, `Corporate Secretary · ${company.secretary}`),
    code('cs-qr', qr, 'Certificate verification'),
  );
  const reverse = certSide(
    stockReverse,
    `Transfer register ${serial}`,
    layer('cr-name', fitted(company.name, 30)),
    layer('cr-kind', 'Stock certificate · Transfer register'),
    layer('cr-facts', `Certificate No. ${serial} · ${label} ${known} · LEI ${company.lei || NONE}`),
    layer(
      'cr-issued',
      `Issued shares: ${company.shares} · Nominal value: ${company.nominal} each`,
      `Registered shareholder: ${holder} · Ownership: ${ownership}`,
    ),
    code('cr-qr', qr, 'Certificate / token record'),
  );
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
    layer(
      'cg-lines',
      `Legal issuing entity QUORLEN Collateral House · Jurisdiction ${country || NONE}`,
      h('strong', {}, fitted(`Company / project ${data.company} / ${data.project}`, 58)),
      `Qualified as ${kinds.join(' · ') || NONE}`,
      `Industry field ${data.sector}`,
      `Certificate No. ${number} · Issue date ${issued}`,
      `Valid until ${until}`,
    ),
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
    layer('cr-kind', `Certificate No. ${number} · ${data.company}`),
    layer('cr-facts', `${data.framework} · Valid until ${until}`),
    code('cr-qr', qr, 'Evidence & reporting'),
  );
  return [front, reverse];
}
