// The certificates of a company that is still applied for, filled with what was saved of it.
import QRCode from 'qrcode';
import { capitalOf } from '#company/rules/numbers.ts';
import type { CompanyApplication } from '#company/rules/records.ts';
import { europe, ownedPart } from '#company-register/rules/numbers.ts';
import { ISIC } from '../companies/isic.ts';
import { type Face, straight, written } from './artwork/lettering.ts';
import { type Look, type Paper, WIDTH } from './artwork/paper.ts';
import { REGISTER_PAPER, stockFront } from './artwork/routes.ts';

const REGISTER = 'register';
const STOCK = /^stock-(\d{1,3})$/;
const DARK = '#20232b';
const [LEFT, RIGHT] = [126, WIDTH - 129];

export interface CertificatePaper {
  key: string;
  title: string;
}

/** In the order in which they are shown. */
export const certificatesOf = ({ holders }: CompanyApplication): CertificatePaper[] =>
  holders.length === 0
    ? []
    : [
        { key: REGISTER, title: 'Corporate Register Certificate' },
        ...holders.map(({ name }, place) => ({ key: `stock-${place}`, title: `Stock Certificate · ${name}` })),
      ];

const middle = (text: string, y: number, size: number, fill = DARK, face: Face = 'serif', spacing = 0): string =>
  written(text, { x: WIDTH / 2, y, size, face, fill, spacing, most: 1080 });

/** Named values between two lines, as far apart as there is room. */
function factsRow(facts: readonly [label: string, value: string][], y: number, ink: string): string {
  const shown = facts.map(([label, value]) => [label, value || '—'] as const);
  const widths = shown.map(([label, value]) => Math.max(straight(label, 'label', 13).width, straight(value, 'sans', 16).width));
  const all = widths.reduce((sum, width) => sum + width, 0);
  const shrunk = Math.min(1, (RIGHT - LEFT - 24 * (facts.length - 1)) / all);
  const gap = (RIGHT - LEFT - all * shrunk) / Math.max(1, facts.length - 1);
  let x = LEFT;
  const words = shown.map(([label, value], place) => {
    const most = widths[place]! * shrunk;
    const line = { x, anchor: 'start', fill: DARK, most } as const;
    x += most + gap;
    return written(label, { ...line, y: y + 27, size: 13, face: 'label' }) + written(value, { ...line, y: y + 51, size: 16, face: 'sans' });
  });
  return `<path d="M${LEFT} ${y}H${RIGHT}M${LEFT} ${y + 69}H${RIGHT}" stroke="${ink}" stroke-width="1" opacity=".7"/>${words.join('')}`;
}

function signatures(names: readonly string[]): string {
  return names
    .map((name, place) => {
      const x = 358 + place * 369;
      const words = written(name, { x, y: 877, size: 15, face: 'label', fill: DARK, anchor: 'start', most: 326 });
      return `<path d="M${x} 850h326" stroke="${DARK}" stroke-width="1.2"/>${words}`;
    })
    .join('');
}

function code(text: string): string {
  const { size, data } = QRCode.create(text, { errorCorrectionLevel: 'M' }).modules;
  const dots = Array.from(data, (isDark, place) => (isDark ? `M${place % size} ${Math.floor(place / size)}h1v1h-1z` : '')).join('');
  const caption = written('Certificate verification', { x: 1214, y: 872, size: 12, face: 'label', fill: DARK, most: 150 });
  return `<g transform="translate(1154 735) scale(${(119 / size).toFixed(3)})"><path d="${dots}" fill="${DARK}" shape-rendering="crispEdges"/></g>${caption}`;
}

const sample = ({ ink }: Look): string =>
  `<g opacity=".13" transform="rotate(-24 ${WIDTH / 2} 500)">${written('SAMPLE', { x: WIDTH / 2, y: 600, size: 290, face: 'sans', spacing: 30, fill: ink, most: 1060 })}</g>`;

/** The paper and its words; nothing for a certificate that the application does not have. */
export function drawCertificate(application: CompanyApplication, key: string, look: Look): { paper: Paper; words: string } | undefined {
  const { no, companyNumber, data, capital, holders, savedAt = '', acceptedAt, zone } = application;
  if (!capital || holders.length === 0) return undefined;
  const { currency, shares, nominal } = capital;
  const money = (amount: string): string => `${currency} ${europe(amount)}`;
  const value = `Nominal value: ${money(nominal)} per share`;
  const total = `Total nominal share capital: ${money(capitalOf(shares, nominal))}`;
  const issued = (acceptedAt ?? savedAt).slice(0, 10);
  const form = [data.legalForm, zone.name, no].filter(Boolean).join(' · ');
  const sector = ISIC.flatMap(({ divisions }) => divisions).find(({ code: number }) => number === data.isic)?.title ?? '';
  const [, place] = STOCK.exec(key) ?? [];
  const holder = place === undefined ? undefined : holders[Number(place)];

  const head = ({ ink }: Look, kind: string): string =>
    middle(data.issuer, 172, 69, ink, 'display') + middle(kind, 210, 17, DARK, 'sans', 5) + middle(form, 245, 21);
  const foot = (serial: string): string =>
    middle(sector, 748, 17, DARK, 'italic') +
    signatures([`Registrar · ${zone.name}`, 'Applicant · '.concat(application.applicant.name)]) +
    code([`ZUNT XCHG Register ${serial}`, data.issuer, acceptedAt ? `Issued ${issued}` : 'SAMPLE'].join('\n'));
  const over = (shown: Look): string => (acceptedAt ? '' : sample(shown));

  if (key === REGISTER) {
    const { ink } = REGISTER_PAPER.look;
    const words = [
      head(REGISTER_PAPER.look, 'CORPORATE REGISTER CERTIFICATE'),
      middle(companyNumber, 360, 50, ink, 'display'),
      middle(`${europe(shares)} shares      ${value}`, 462, 20),
      middle(total, 498, 20),
      middle('Entered in the', 552, 14, DARK, 'sans'),
      middle(zone.register, 600, 38, DARK, 'display'),
      factsRow(
        [
          ['Register no.', no],
          ['Company number', companyNumber],
          ['Entered', issued],
          ['Seat', `${zone.postalCode} ${zone.city}`],
          ['Beneficial owners', String(holders.length)],
        ],
        652,
        ink,
      ),
      foot(no),
    ];
    return { paper: REGISTER_PAPER, words: words.join('') + over(REGISTER_PAPER.look) };
  }
  if (!holder) return undefined;
  const serial = `${no}-${String(Number(place) + 1).padStart(2, '0')}`;
  const words = [
    head(look, 'REGISTERED STOCK CERTIFICATE'),
    middle(`${europe(holder.shares)} shares`, 360, 51, look.ink, 'display'),
    middle(`${value}      ${total}`, 445, 20),
    middle('Registered shareholder', 503, 14, DARK, 'sans'),
    middle(holder.name, 556, 50, DARK, 'display'),
    middle(`Ownership: ${ownedPart(holder.shares, shares)}`, 591, 20),
    middle(
      `This certificate represents ${europe(holder.shares)} registered shares recorded in the company stock register.`,
      626,
      20,
      DARK,
      'italic',
    ),
    factsRow(
      [
        ['Certificate No.', serial],
        ['Issue date', issued],
        ['Register folio', no],
        ['ISIN', ''],
        ['LEI', ''],
        ['Register no.', companyNumber],
      ],
      652,
      look.ink,
    ),
    foot(serial),
  ];
  return { paper: stockFront(look), words: words.join('') + over(look) };
}
