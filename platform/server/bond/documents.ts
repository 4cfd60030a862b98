// The bond's documents, written from its sheet: the terms and conditions, and the prospectus with every object of the collateral.
import type { BondDocument } from '#exchange/rules/bond.ts';
import { type Block, paperPdf } from '../companies/books/paper-pdf.ts';
import { type Bond, dollars, longDay } from './terms.ts';
import { CONDITIONS, QUESTIONS, RISKS } from './texts.ts';

const document = (id: string, label: string): BondDocument => ({
  id,
  label,
  view: `/exchange/documents/${id}.pdf`,
  download: `/exchange/documents/${id}.pdf?download=1`,
});
export const BOND_DOCUMENTS = [document('terms', 'Terms and conditions'), document('prospectus', 'Base prospectus')];

const STREETS = [
  'Harbour Street',
  'Lantern Quay',
  'Old Mill Lane',
  'Station Road',
  'Tide Walk',
  'Garden Row',
  'North Pier',
  'Weavers’ Yard',
];
const CITIES = ['Port Ravenna', 'Elmhaven', 'Tessmouth'];
const KINDS = ['Apartment building', 'School', 'Heat exchanger', 'Tidal turbine', 'Warehouse', 'Town library', 'Workshop hall'];

interface Collateral {
  name: string;
  place: string;
  value: number;
  lent: number;
  saved: number;
}
const collateral = (count: number): Collateral[] =>
  Array.from({ length: count }, (_, index) => {
    const value = 900_000 + ((index * 7_919) % 83) * 35_000;
    return {
      name: `${KINDS[index % KINDS.length]} ${index + 1}`,
      place: `${((index * 13) % 120) + 1} ${STREETS[(index * 5) % STREETS.length]}, ${CITIES[index % CITIES.length]}`,
      value,
      lent: Math.round(value * 0.00073) * 1000,
      saved: 18 + ((index * 31) % 47),
    };
  });

const object = ({ name, place, value, lent, saved }: Collateral, index: number): Block[] => [
  { heading: `${index + 1}. ${name}` },
  {
    text: `${place}. A first lien is entered for the trustee. The object was last valued in the half year before this document, and is insured against fire, storm and flood at its full worth.`,
  },
  {
    rows: [
      ['Valuation', dollars(value)],
      ['Lent against it', dollars(lent)],
      ['Energy saved a year', `${saved} %`],
      ['Next valuation', longDay(index % 2 ? '2027-06-30' : '2026-12-31')],
    ],
  },
];

const sheet = ({ sheet: terms, units, payments }: Bond): Block[] => [
  { heading: 'The notes at a glance' },
  {
    rows: [
      ['Issuer', terms.issuer],
      ['ISIN', terms.isin],
      ['CUSIP', terms.cusip],
      ['Issue volume', dollars(units * Number(terms.nominal))],
      ['Denomination', dollars(Number(terms.nominal))],
      ['Coupon', `${terms.couponRate} % a year`],
      ['Maturity', longDay(terms.maturity)],
    ],
  },
  { heading: 'Coupon dates' },
  { rows: payments.map((day, index): [string, string] => [`Coupon ${index + 1}`, longDay(day)]) },
];

const conditions = (): Block[] =>
  CONDITIONS.flatMap(({ label, clauses }, part) => [
    { heading: `${part + 1}. ${label}` },
    ...clauses.map(([title, text], clause): Block => ({ text: `${part + 1}.${clause + 1} ${title}. ${text}` })),
  ]);

const EXAMPLE = 'An example document. Nothing in it is an offer.';

const CONTENTS: Record<string, (bond: Bond) => Uint8Array<ArrayBuffer>> = {
  terms: (bond) =>
    paperPdf('Terms and conditions', `${bond.sheet.name}. ${EXAMPLE}`, [
      ...sheet(bond),
      ...conditions(),
      { heading: 'Schedule: the first objects of the collateral register' },
      ...collateral(58).flatMap(object),
    ]),
  prospectus: (bond) =>
    paperPdf('Base prospectus', `${bond.sheet.name}. ${EXAMPLE}`, [
      ...sheet(bond),
      { heading: 'Questions and answers' },
      ...QUESTIONS.map(([question, answer]): Block => ({ text: `${question} ${answer}` })),
      ...RISKS.flatMap(({ label, items }): Block[] => [
        { heading: `Risks: ${label.toLowerCase()}` },
        ...items.map(([title, text]): Block => ({ text: `${title}. ${text}` })),
      ]),
      ...conditions(),
      { heading: 'The collateral register' },
      ...collateral(538).flatMap(object),
    ]),
};

const written = new Map<string, Uint8Array<ArrayBuffer>>();

/** Written anew when the bond's sheet changed. */
export function bondDocument(id: string, bond: Bond): Uint8Array<ArrayBuffer> | undefined {
  const content = Object.hasOwn(CONTENTS, id) ? CONTENTS[id] : undefined;
  if (!content) return undefined;
  const key = id + JSON.stringify(bond);
  let bytes = written.get(key);
  if (!bytes) {
    for (const old of written.keys()) if (old.startsWith(id)) written.delete(old);
    bytes = content(bond);
    written.set(key, bytes);
  }
  return bytes;
}
