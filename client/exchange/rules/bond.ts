// What the bond page works out by itself.
import { searchable } from '#page/rules/searchable.ts';

export interface BondFacts {
  series: string;
  /** A fraction: 0.05 for 5 %. */
  couponRate: number;
  /** Over the bond's whole life. */
  coupons: number;
  couponsPerYear?: number;
}

interface BondYield {
  perCoupon: number;
  annual: number;
  total: number;
}

const cents = (value: number): number => Math.round(value * 100) / 100;

export function yieldOf(amount: number, { couponRate, coupons, couponsPerYear }: BondFacts): BondYield | null {
  if (!Number.isFinite(amount) || amount <= 0) return null;
  const perCoupon = cents((amount * couponRate) / Math.max(1, couponsPerYear || 1));
  return { perCoupon, annual: cents(amount * couponRate), total: cents(perCoupon * coupons) };
}

export const wholeDollars = (value: number): string => `$${Math.round(value).toLocaleString('en-US')}`;

const counted = (count: number, unit: string): string => `about ${count} ${unit}${count === 1 ? '' : 's'} ago`;

export function relativeAge(time: string, now = Date.now()): string {
  if (!time) return '';
  const hours = Math.max(1, Math.round((now - Date.parse(time)) / 3_600_000));
  return hours < 24 ? counted(hours, 'hour') : counted(Math.round(hours / 24), 'day');
}

const cell = (value: unknown): string => {
  const text = String(value ?? '');
  return /[",\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
};
export const csvOf = (rows: readonly (readonly unknown[])[]): string => rows.map((row) => row.map(cell).join(',')).join('\r\n');

export interface BondDocument {
  id: string;
  label: string;
  /** Addresses: one shows the PDF, the other downloads it. */
  view: string;
  download: string;
}
export interface SearchEntry {
  type: 'tab' | 'doc';
  key: string;
  label: string;
}

export const searchIndex = (
  tabs: readonly { key: string; label: string }[],
  documents: readonly BondDocument[],
  series: string,
): SearchEntry[] => [
  ...tabs.map(({ key, label }): SearchEntry => ({ type: 'tab', key, label })),
  ...documents.map(({ id, label }): SearchEntry => ({ type: 'doc', key: id, label })),
  ...[series, 'ISIN', 'CUSIP'].map((label): SearchEntry => ({ type: 'tab', key: 'overview', label })),
];

const SHOWN = 8;
export function foundEntries(index: readonly SearchEntry[], typed: string): SearchEntry[] {
  const needle = searchable(typed.trim());
  return needle ? index.filter(({ label }) => searchable(label).includes(needle)).slice(0, SHOWN) : [];
}

/** Only an address that a browser opens as a page. */
export const outsideLink = (address: string): string | undefined =>
  URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : undefined;

export interface StockNewsArticle {
  link: string;
  title: string;
  source: string;
  publishedAt?: string;
  hasImage: boolean;
  /** These two name the picture, which this site serves itself. */
  imageRavav?: string;
  imageVersion?: string;
}
export interface StockNews {
  articles: StockNewsArticle[];
  /** The server could not reach its feed. */
  degraded: boolean;
}

export interface ChartSymbol {
  key: string;
  symbol: string;
  note: string;
}

/** What the server knows for the page. */
export interface BondPageData {
  EX_TAB_LABELS: { key: string; label: string }[];
  EX_DOCS: BondDocument[];
  EX_BOND: BondFacts;
  EX_NEWS_META: { slug: string }[];
  EX_CHART_SYMBOLS: ChartSymbol[];
}
