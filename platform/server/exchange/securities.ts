// The securities of the exchange: their terms, and what has become of their prices.
import { decimal, decimalText, ONE, PRICE_PLACES, roundTo, times } from '#exchange/rules/decimal.ts';
import type { DailyCandle, Instrument, MarketEntry } from '#exchange/rules/records.ts';
import { unitCost } from '#exchange/rules/ticket.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { accruedInterest } from './interest.ts';

export const securityTables = `
  create table exchange_securities (
    symbol text primary key, place integer not null, kind text not null, status text not null, currency text not null,
    decimals integer not null, units text not null, keeper text not null, listing text, last integer, terms text not null,
    opened_at integer not null);
  create table exchange_days (
    symbol text not null references exchange_securities, day text not null, o integer not null, h integer not null, l integer not null,
    c integer not null, v text not null, primary key (symbol, day)) without rowid;`;

/** The company of the corporate register whose capital it is, where that was booked in custody before it traded. */
export const companyColumn = 'alter table exchange_securities add column company text;';

export const KINDS: Record<string, string> = {
  share: 'Share',
  fund: 'Fund',
  bond: 'Bond',
  note: 'Note',
  cd: 'Certificate of deposit',
  asset: 'Asset token',
  commodity: 'Commodity',
  token: 'Crypto token',
  future: 'Future',
};
export const DEBT_KINDS = ['bond', 'note', 'cd'];
const TOKEN_KINDS = ['asset', 'commodity', 'token'];
export const isDebt = (kind: string): boolean => DEBT_KINDS.includes(kind);
/** A digital asset is held to eight places, every other security in whole units. */
export const isDigital = (kind: string): boolean => TOKEN_KINDS.includes(kind);
export const placesOf = (kind: string): number => (isDigital(kind) ? 8 : 0);

/** What a security's sheet says of it for good. */
export interface Terms {
  name: string;
  shortName?: string;
  issuer: string;
  isin?: string;
  cusip?: string;
  wkn?: string;
  commonCode?: string;
  cfi?: string;
  fisn?: string;
  custodian?: string;
  depository?: string;
  registrar?: string;
  legalForm?: string;
  nominal?: string;
  couponRate?: string;
  couponsPerYear?: number;
  /** The day on which the security came to trade. */
  issued?: string;
  maturity?: string;
  redemption?: string;
  dayCount?: string;
  network?: string;
  contract?: string;
  domicile?: string;
  sector?: string;
  refPrice?: string;
  dividend?: string;
  exDividend?: string;
}

/** Not every security has a short name. */
export const shortNameOf = ({ shortName, name }: Terms): string => shortName || name;

export interface Security {
  symbol: string;
  kind: string;
  /** `pending`: it is issued and lies in custody, but nobody trades it yet. `matured`: its term is over, and nobody trades it any more. */
  status: 'listed' | 'halted' | 'pending' | 'matured';
  currency: string;
  decimals: number;
  /** Issued. */
  units: string;
  /** Who keeps the security's record. */
  keeper: string;
  listing: string | null;
  /** The last price, in ten-thousandths. */
  last: number | null;
  terms: Terms;
}

/** Prices are kept as whole ten-thousandths, so that the database can sort them. */
export const PRICE_UNIT = ONE / 10n ** BigInt(PRICE_PLACES);
export const priceOf = (kept: number): bigint => BigInt(kept) * PRICE_UNIT;
export const priceText = (kept: number): string => decimalText(priceOf(kept), 2);

const read = ({ terms, ...found }: Omit<Security, 'terms'> & { terms: string }): Security => ({
  ...found,
  terms: JSON.parse(terms) as Terms,
});
const COLUMNS = 'symbol, kind, status, currency, decimals, units, keeper, listing, last, terms';

const securitiesWhere = (database: Database, condition: string, ...values: string[]): Security[] =>
  rows<Omit<Security, 'terms'> & { terms: string }>(
    database,
    `select ${COLUMNS} from exchange_securities where ${condition} order by place`,
    ...values,
  ).map(read);

export const securityOf = (database: Database, symbol: string): Security =>
  securitiesWhere(database, `symbol = ? and status <> 'pending'`, symbol)[0] ??
  refuse(404, `${symbol || 'This security'} is not listed here`);

export const allSecurities = (database: Database): Security[] => securitiesWhere(database, `status <> 'pending'`);

/** With those that do not trade yet. */
export const bookedSecurities = (database: Database): Security[] => securitiesWhere(database, 'true');

/** A company's shares, from the time on when its capital lies in custody or its listing trades. */
export const sharesOfCompany = (database: Database, company: string, listing = ''): Security | undefined =>
  securitiesWhere(database, 'company = ? or listing = ?', company, listing)[0];

/** The symbol under which a company's capital lies in custody until its listing trades. */
export const capitalBookedFor = (database: Database, listing: string): string | undefined =>
  securitiesWhere(database, `status = 'pending' and listing = ?`, listing)[0]?.symbol;

/** The listing under which booked capital will trade. */
export const nameListing = (database: Database, company: string, listing: string): number =>
  run(database, `update exchange_securities set listing = ? where company = ? and status = 'pending'`, listing, company);

/** A company's shares get their codes, whenever they come. */
export const nameCodes = (database: Database, company: string, listing: string, codes: Partial<Terms>): number =>
  run(
    database,
    'update exchange_securities set terms = json_patch(terms, ?) where company = ? or listing = ?',
    ...[JSON.stringify(codes), company, listing],
  );

export function openTrading(
  database: Database,
  { symbol, currency, keeper, terms }: Pick<Security, 'symbol' | 'currency' | 'keeper' | 'terms'>,
  now: number,
): void {
  run(
    database,
    `update exchange_securities set status = 'listed', currency = ?, keeper = ?, terms = ?, opened_at = ? where symbol = ?`,
    currency,
    keeper,
    JSON.stringify(terms),
    now,
    symbol,
  );
}

export function listSecurity(
  database: Database,
  {
    terms,
    status = 'listed',
    company = null,
    ...security
  }: Omit<Security, 'last' | 'status' | 'decimals'> & {
    status?: Security['status'];
    company?: string | null;
  },
  now = Date.now(),
): void {
  const { place } = row<{ place: number }>(database, 'select coalesce(max(place), 0) + 1 as place from exchange_securities')!;
  run(
    database,
    `insert into exchange_securities (symbol, place, kind, status, currency, decimals, units, keeper, listing, company, terms, opened_at, paid_until)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    security.symbol,
    place,
    security.kind,
    status,
    security.currency,
    placesOf(security.kind),
    security.units,
    security.keeper,
    security.listing,
    company,
    JSON.stringify(terms),
    now,
    dayOf(now),
  );
}

export const dayOf = (at: number): string => new Date(at).toISOString().slice(0, 10);

/** Interest that has grown on one unit of debt until a day. */
export const accruedOn = ({ kind, terms }: Security, at: number): bigint => (isDebt(kind) ? accruedInterest(terms, dayOf(at)) : 0n);

/** What one unit costs at a price, with the interest that its buyer pays besides. */
export const costOf = (security: Security, price: bigint, accrued: bigint): bigint =>
  unitCost({ isDebt: isDebt(security.kind), nominal: security.terms.nominal, accrued: decimalText(accrued) }, price);

/** What a quantity is worth at a price, without interest. */
export const worthOf = (security: Security, price: bigint, units: bigint): bigint => times(costOf(security, price, 0n), units);

/** What it costs now, or was issued at while nobody has traded it. */
export const priceNow = ({ last, terms }: Pick<Security, 'last' | 'terms'>): bigint =>
  last === null ? decimal(terms.refPrice || '0') : priceOf(last);

export const assetClass = (kind: string): string => (isDebt(kind) ? 'FIXED_INCOME' : isDigital(kind) ? 'DIGITAL_ASSET' : 'EQUITY');

export function noteTrade(database: Database, symbol: string, price: number, units: bigint, at: number): void {
  const day = dayOf(at);
  const today = row<{ v: string }>(database, 'select v from exchange_days where symbol = ? and day = ?', symbol, day);
  const volume = decimalText(decimal(today?.v ?? '0') + units);
  run(
    database,
    `insert into exchange_days values (?1, ?2, ?3, ?3, ?3, ?3, ?4)
     on conflict do update set h = max(h, excluded.h), l = min(l, excluded.l), c = excluded.c, v = excluded.v`,
    symbol,
    day,
    price,
    volume,
  );
  run(database, 'update exchange_securities set last = ? where symbol = ?', price, symbol);
}

interface Day {
  day: string;
  o: number;
  h: number;
  l: number;
  c: number;
  v: string;
}
const SHOWN_DAYS = 250;

/** Oldest first. */
export const daysOf = (database: Database, symbol: string): Day[] =>
  rows<Day>(
    database,
    'select day, o, h, l, c, v from exchange_days where symbol = ? order by day desc limit ?',
    symbol,
    SHOWN_DAYS,
  ).reverse();

export const candleOf = ({ day, o, h, l, c, v }: Day): DailyCandle => ({
  d: day,
  o: priceText(o),
  h: priceText(h),
  l: priceText(l),
  c: priceText(c),
  v,
});

/** Against the close before the last day that saw a trade. */
export const changeInPercent = (last: number | null, before: number | null | undefined): string =>
  last !== null && before ? decimalText(roundTo((BigInt(last - before) * 100n * ONE) / BigInt(before), 2), 2) : '';

export function instrumentOf({ symbol, kind, status, currency, decimals, units, listing, terms }: Security): Instrument {
  const { shortName, refPrice, dividend, exDividend, cusip, issued, ...shown } = terms;
  return { symbol, kind, status, currency, decimals, units, ...shown, ...(listing && { listingId: listing }) };
}

export function marketEntries(database: Database): MarketEntry[] {
  const prices = new Map(
    rows<{ symbol: string; before: number | null; ask: number | null }>(
      database,
      `select symbol,
         (select c from exchange_days where symbol = one.symbol order by day desc limit 1 offset 1) as before,
         (select min(price) from exchange_orders where symbol = one.symbol and side = 'sell' and status = 'open') as ask
       from exchange_securities as one`,
    ).map((found) => [found.symbol, found]),
  );
  return allSecurities(database).map(({ symbol, kind, status, currency, decimals, last, terms }) => {
    const { before, ask } = prices.get(symbol)!;
    return {
      symbol,
      name: terms.name,
      shortName: shortNameOf(terms),
      issuer: terms.issuer,
      isin: terms.isin ?? '',
      cusip: terms.cusip ?? '',
      kind,
      assetClass: assetClass(kind),
      status,
      last: last === null ? '' : priceText(last),
      changePct: changeInPercent(last, before),
      currency,
      ...(isDebt(kind) && { quotedIn: 'percent', nominal: terms.nominal }),
      decimals,
      network: terms.network ?? '',
      ask: ask === null ? '' : priceText(ask),
      refPrice: terms.refPrice ?? '',
      code: symbol,
    };
  });
}
