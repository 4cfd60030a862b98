// What the bank's securities screens share: the classes of assets, and how values and long codes are written.
import type { HouseInstrument } from '#exchange/rules/house-records.ts';
import type { Figure } from '#exchange/rules/records.ts';

interface AssetClass {
  key: string;
  label: string;
  kinds: readonly (readonly [kind: string, label: string])[];
}
export const CLASSES: readonly AssetClass[] = [
  {
    key: 'FIXED_INCOME',
    label: 'Fixed income (bond)',
    kinds: [
      ['note', 'Note'],
      ['bond', 'Bond'],
      ['cd', 'CD / CMO'],
    ],
  },
  { key: 'EQUITY', label: 'Equity (stock)', kinds: [['share', 'Share']] },
  {
    key: 'DIGITAL_ASSET',
    label: 'Digital asset (crypto)',
    kinds: [
      ['token', 'Crypto token'],
      ['asset', 'Asset-backed token'],
      ['commodity', 'Commodity token'],
    ],
  },
];

/** A kind that no class lists counts as fixed income. */
export const classOf = (kind: string): string => CLASSES.find(({ kinds }) => kinds.some(([key]) => key === kind))?.key ?? 'FIXED_INCOME';

/** The numbers under which an instrument is known. */
export const codes = ({ isin, cusip, wkn, commonCode }: Pick<HouseInstrument, 'isin' | 'cusip'> & Partial<HouseInstrument>): string =>
  [isin, cusip, wkn, commonCode].filter(Boolean).join(' · ') || '—';

/** Debt is quoted in per cent of its nominal. What has none, such as a fund, has a price of its own. */
export const isDebt = ({ kind, nominal }: { kind: string; nominal?: Figure }): boolean =>
  classOf(kind) === 'FIXED_INCOME' && Number(nominal) > 0;

/** Of one unit. */
export const unitValue = (item: { kind: string; nominal?: Figure }, price: number): number =>
  isDebt(item) ? (Number(item.nominal) * price) / 100 : price;

export const two = (amount: number): string =>
  (Math.round(amount * 100) / 100).toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** A plain decimal text, however long, with a comma between groups of three. */
export function grouped(value: string): string {
  const [whole = '', fraction] = value.split('.');
  const groups = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  return fraction === undefined ? groups : `${groups}.${fraction}`;
}
