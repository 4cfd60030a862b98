// The sheets that a security's keeper fills in, by kind, and what most of them say.
import type { FieldType, RegisterFieldDef } from '#company/rules/records.ts';
import type { ListingSection, ListingSettings } from '#exchange/rules/listing-records.ts';
import { CURRENCIES } from '../bank/rates.ts';
import { DEBT_KINDS, KINDS } from './securities.ts';

const field = (key: string, label: string, type: FieldType = 'text', more: Partial<RegisterFieldDef> = {}): RegisterFieldDef => ({
  key,
  label,
  type,
  ...more,
});
const needed = { required: true };

const ISSUER: ListingSection = {
  title: 'Issuer',
  fields: [
    field('issuer', 'Issuer', 'text', needed),
    field('domicile', 'Domicile', 'country', needed),
    field('sector', 'Sector'),
    field('lei', 'Legal entity identifier', 'text', { max: 20 }),
  ],
};
const description = field('description', 'About the security', 'textarea');

const identity = (): RegisterFieldDef[] => [
  field('symbol', 'Symbol', 'text', { ...needed, max: 12 }),
  field('name', 'Name', 'text', needed),
  field('isin', 'ISIN', 'text', { max: 12 }),
  field('fisn', 'FISN', 'text', { max: 35 }),
  field('cfi', 'CFI', 'readonly'),
  field('currency', 'Currency', 'select', { ...needed, options: CURRENCIES }),
  field('units', 'Units issued', 'int', needed),
];

const equity = (): ListingSection[] => [
  {
    title: 'Security',
    fields: [...identity(), field('nominal', 'Nominal', 'decimal'), field('refPrice', 'Issue price', 'decimal', needed)],
  },
  ISSUER,
  { title: 'Description', fields: [description] },
];
const debt = (): ListingSection[] => [
  {
    title: 'Security',
    fields: [...identity(), field('nominal', 'Denomination', 'decimal', needed), field('refPrice', 'Issue price in %', 'decimal', needed)],
  },
  {
    title: 'Terms',
    fields: [
      field('couponRate', 'Coupon in % a year', 'decimal', needed),
      field('couponsPerYear', 'Coupons a year', 'select', {
        ...needed,
        options: [
          ['1', 'Annually'],
          ['2', 'Semi-annually'],
          ['4', 'Quarterly'],
          ['12', 'Monthly'],
        ],
      }),
      field('maturity', 'Maturity', 'date', needed),
      field('redemption', 'Redemption in %', 'decimal'),
      field('dayCount', 'Day count', 'select', { options: ['30E/360', 'ACT/360', 'ACT/365'] }),
    ],
  },
  ISSUER,
  { title: 'Description', fields: [field('useOfProceeds', 'Use of proceeds', 'textarea'), description] },
];
const digital = (): ListingSection[] => [
  { title: 'Security', fields: [...identity(), field('refPrice', 'Issue price', 'decimal', needed)] },
  {
    title: 'Ledger',
    fields: [field('network', 'Network', 'text', needed), field('contract', 'Contract / hash'), field('backing', 'Backed by', 'textarea')],
  },
  ISSUER,
  { title: 'Description', fields: [description] },
];

const future = (): ListingSection[] => [
  { title: 'Security', fields: [...identity(), field('refPrice', 'Issue price', 'decimal', needed)] },
  {
    title: 'Contract',
    fields: [
      field('underlying', 'Underlying', 'text', needed),
      field('contractSize', 'Contract size', 'text', needed),
      field('maturity', 'Delivery', 'date', needed),
      field('settlement', 'Settlement', 'select', { options: ['Delivery', 'Cash'] }),
    ],
  },
  ISSUER,
  { title: 'Description', fields: [description] },
];

export const TEMPLATES: Record<string, ListingSection[]> = {
  share: equity(),
  fund: equity(),
  bond: debt(),
  note: debt(),
  cd: debt(),
  asset: digital(),
  commodity: digital(),
  token: digital(),
  future: future(),
};

const DEBT_STANDARD = { currency: 'EUR', nominal: '1000', refPrice: '100', couponsPerYear: '1', redemption: '100', dayCount: '30E/360' };
/** What a new sheet says before anybody has written in it. */
export const STANDARDS: Record<string, Record<string, string>> = Object.fromEntries(
  Object.keys(TEMPLATES).map((kind) => [kind, DEBT_KINDS.includes(kind) ? DEBT_STANDARD : { currency: 'EUR' }]),
);

export const STATUSES: [string, string][] = [
  ['draft', 'Draft'],
  ['review', 'With counsel'],
  ['returned', 'Returned'],
  ['approved', 'Approved'],
  ['live', 'Live'],
  ['withdrawn', 'Withdrawn'],
];
export const DOCUMENTS: [string, string][] = [
  ['prospectus', 'Prospectus'],
  ['articles', 'Articles'],
  ['final-terms', 'Final Terms'],
];

export const OWN_GATEWAY = 'zunt';
export const LISTING_SETTINGS: ListingSettings = {
  statuses: STATUSES,
  templates: TEMPLATES,
  gateways: [
    { key: OWN_GATEWAY, name: 'ZUNT XCHG', connected: true },
    { key: 'holvant', name: 'HOLVANT Gateway', connected: false },
  ],
  documents: DOCUMENTS,
};

export const labelOf = (pairs: readonly (readonly [string, string])[], key: string): string =>
  pairs.find(([one]) => one === key)?.[1] ?? key;
export const kindLabel = (kind: string): string => KINDS[kind] ?? kind;

const CFI: Record<string, string> = {
  share: 'ESVUFR',
  fund: 'CIOGES',
  bond: 'DBFTFR',
  note: 'DTFTFR',
  cd: 'DYFTXR',
  asset: 'TTNXXX',
  commodity: 'TCNXXX',
  token: 'TMXXXX',
};
const FISN_KIND: Record<string, string> = { share: 'SH', fund: 'UT', bond: 'BD', note: 'NT', cd: 'CD' };

/** What follows from the rest of a sheet. */
export function derived(kind: string, { issuer = '', symbol = '' }: Record<string, string>): Record<string, string> {
  const short = issuer
    .toUpperCase()
    .normalize('NFD')
    .replace(/[^A-Z0-9 ]/g, '')
    .replace(/ +/g, ' ')
    .trim()
    .slice(0, 15);
  return { cfi: CFI[kind] ?? '', fisn: short ? `${short}/${FISN_KIND[kind] ?? 'TK'} ${symbol}`.trim() : '' };
}
