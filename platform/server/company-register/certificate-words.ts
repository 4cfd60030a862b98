// What stands on a certificate, drawn as curves for its picture and its PDF. Everything has the place in which the page writes it over the
// same paper, so that what is seen, printed and saved is one.
import QRCode from 'qrcode';
import type { CertificateSet, GreenCertificate, StockCertificate } from '#company-register/rules/certificates.ts';
import { type Face, straight, written } from '../base/words/lettering.ts';
import { type Look, WIDTH } from './artwork/paper.ts';

const DARK = '#20232b';
const [LEFT, RIGHT] = [126, WIDTH - 129];
const NONE = '—';

export const middle = (
  text: string,
  y: number,
  size: number,
  fill = DARK,
  face: Face = 'serif',
  { spacing = 0, most = 1080 } = {},
): string => written(text, { x: WIDTH / 2, y, size, face, fill, spacing, most });

type Facts = readonly (readonly [label: string, value: string])[];

/** Named values between two lines, as far apart as there is room. */
export function factsRow(facts: Facts, y: number, ink: string): string {
  const shown = facts.map(([label, value]) => [label, value || NONE] as const);
  const widths = shown.map(([label, value]) => Math.max(straight(label, 'label', 13.4).width, straight(value, 'sans', 16.3).width));
  const all = widths.reduce((sum, width) => sum + width, 0);
  const shrunk = Math.min(1, (RIGHT - LEFT - 24 * (facts.length - 1)) / all);
  const gap = (RIGHT - LEFT - all * shrunk) / Math.max(1, facts.length - 1);
  let x = LEFT;
  const words = shown.map(([label, value], place) => {
    const most = widths[place]! * shrunk;
    const line = { x, anchor: 'start', fill: DARK, most } as const;
    x += most + gap;
    return (
      written(label, { ...line, y: y + 27, size: 13.4, face: 'label' }) + written(value, { ...line, y: y + 49, size: 16.3, face: 'sans' })
    );
  });
  return `<path d="M${LEFT} ${y}H${RIGHT}M${LEFT} ${y + 65}H${RIGHT}" stroke="${ink}" stroke-width="1.1" opacity=".7"/>${words.join('')}`;
}

export function signatures(names: readonly string[]): string {
  return names
    .map((name, place) => {
      const x = 358 + place * 368;
      const words = written(name, { x, y: 874, size: 14.8, face: 'label', fill: DARK, anchor: 'start', most: 326 });
      return `<path d="M${x} 850h327" stroke="${DARK}" stroke-width="1.4"/>${words}`;
    })
    .join('');
}

const CODE = 119;
/** What a camera reads, with a caption below; `top` is where the code begins. */
export function cameraCode(text: string, caption: string, top = 735, x = 1214): string {
  const { size, data } = QRCode.create(text, { errorCorrectionLevel: 'M' }).modules;
  const dots = Array.from(data, (isDark, place) => (isDark ? `M${(place % size) + 1} ${Math.floor(place / size) + 1}h1v1h-1z` : '')).join(
    '',
  );
  const below = written(caption, { x, y: top + CODE + 19, size: 12, face: 'label', fill: DARK, most: 183 });
  return `<g transform="translate(${x - CODE / 2} ${top}) scale(${(CODE / (size + 2)).toFixed(3)})"><path d="${dots}" fill="${DARK}" shape-rendering="crispEdges"/></g>${below}`;
}

/** Across the whole sheet, so that nobody takes it for one that holds. */
export const stamped = (word: string, { ink }: Look): string =>
  `<g opacity=".13" transform="rotate(-24 ${WIDTH / 2} 500)">${written(word, { x: WIDTH / 2, y: 600, size: 290, face: 'sans', spacing: 30, fill: ink, most: 1060 })}</g>`;

interface Sides {
  front: string;
  reverse: string;
}

export interface Stock {
  company: CertificateSet['company'];
  certificate: Omit<StockCertificate, 'qr'>;
  /** What its code tells a camera. */
  record: string;
}

export function stockWords({ company, certificate, record }: Stock, { ink }: Look): Sides {
  const { name, legalForm, jurisdiction, registerNumber, folio, lei, sector, director, secretary } = company;
  const { serial, holder, shares, ownership, issued } = certificate;
  const [label, known] = company.isin || !company.cusip ? ['ISIN', company.isin || NONE] : ['CUSIP', company.cusip];
  const front = [
    middle(name, 172.6, 69.3, ink, 'display'),
    middle('REGISTERED STOCK CERTIFICATE', 210.3, 17, DARK, 'sans', { spacing: 5.1 }),
    middle([legalForm, jurisdiction, registerNumber].filter(Boolean).join(' · '), 245.4, 21.2),
    middle(`${shares} shares`, 362.8, 50.9, ink, 'display', { most: 400 }),
    middle(`Nominal value: ${company.nominal} per share          Total nominal share capital: ${company.capital}`, 444.2, 19.8),
    middle('Registered shareholder', 502.4, 14.8, DARK, 'sans'),
    middle(holder, 555.4, 48.1, DARK, 'display'),
    middle(`Ownership: ${ownership}`, 587.3, 19.8),
    middle(`This certificate represents ${shares} registered shares recorded in the company stock register.`, 622.4, 19.8, DARK, 'italic'),
    factsRow(
      [
        ['Certificate No.', serial],
        ['Issue date', issued],
        ['Register folio', folio],
        [label, known],
        ['LEI', lei],
        ['Register no.', registerNumber],
      ],
      651,
      ink,
    ),
    middle(sector, 747.6, 17.7, DARK, 'italic', { most: 848 }),
    signatures([`Authorised Director · ${director}`, `Corporate Secretary · ${secretary}`]),
    cameraCode(record, 'Certificate verification'),
  ];
  const reverse = [
    middle(name, 166.6, 45.2, ink, 'display', { most: 840 }),
    middle('Stock certificate · Transfer register', 204.6, 17, DARK, 'sans', { spacing: 1.7, most: 840 }),
    middle(`Certificate No. ${serial} · ${label} ${known} · LEI ${lei || NONE}`, 238.6, 17.7, DARK, 'serif', { most: 840 }),
    middle(`Issued shares: ${company.shares} · Nominal value: ${company.nominal} each`, 264.9, 16.3, DARK, 'serif', { most: 840 }),
    middle(`Registered shareholder: ${holder} · Ownership: ${ownership}`, 286.8, 16.3, DARK, 'serif', { most: 840 }),
    cameraCode(record, 'Certificate / token record', 119, 1216),
  ];
  return { front: front.join(''), reverse: reverse.join('') };
}

export type Green = Omit<GreenCertificate, 'certificate'> & { certificate: Omit<GreenCertificate['certificate'], 'qr'> };

export function greenWords({ certificate, data, kinds }: Green, record: string, { ink }: Look): Sides {
  const { number, issuedAt, validUntil } = certificate;
  const [issued, until] = [issuedAt.slice(0, 10), validUntil.slice(0, 10)];
  const country = /^[A-Z]{2}$/.test(data.country) ? new Intl.DisplayNames('en', { type: 'region' }).of(data.country) : data.country;
  const framework = { most: 735 };
  const front = [
    middle('Green certificate', 172.6, 69.3, ink, 'display'),
    middle(`Legal issuing entity QUORLEN Collateral House · Jurisdiction ${country || NONE}`, 220, 21.2),
    middle('Company / project', 274.8, 14.8, DARK, 'sans'),
    middle(`${data.company} / ${data.project}`, 323, 38.9, DARK, 'display'),
    middle('Qualified as', 403.4, 14.8, ink, 'sans'),
    middle(kinds.join(' · ') || NONE, 451.7, 38.9, ink, 'display', { most: 565 }),
    factsRow(
      [
        ['Industry field', data.sector],
        ['Certificate No.', number],
        ['Issue date', issued],
        ['Valid until', until],
      ],
      586,
      ink,
    ),
    middle(`Selected framework ${data.framework}`, 773.4, 21.9, DARK, 'strong', framework),
    middle(`Checked by the lawyers of QUORLEN Collateral House on ${issued}`, 805.4, 19.8, DARK, 'italic', framework),
    middle(`Certificate reference ${number}`, 836, 19.8, DARK, 'serif', framework),
    cameraCode(record, 'Certificate & evidence record'),
  ];
  const reverse = [
    middle('Green certificate', 166.6, 45.2, ink, 'display'),
    middle(`Certificate No. ${number} · ${data.company}`, 204.6, 17, DARK, 'sans', { spacing: 1.7, most: 840 }),
    middle(`${data.framework} · Valid until ${until}`, 238.6, 17.7, DARK, 'serif', { most: 840 }),
    cameraCode(record, 'Evidence & reporting', 119, 1216),
  ];
  return { front: front.join(''), reverse: reverse.join('') };
}
