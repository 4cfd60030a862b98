// A company's contracts on commodities. Each is a sheet of the listing data bank, so that counsel decides on it as on any other.
import type { CompanyFutures, FuturesSeries, FuturesTerms } from '#company/rules/futures.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import {
  type CompanyFuture,
  keptListing,
  type Listing,
  listingsWhere,
  newListing,
  noteWritten,
  saveListing,
} from '../exchange/listings.ts';
import { typedFigure } from '../exchange/typed.ts';
import { freeRoot } from './debt.ts';
import { type Company, companyName } from './store.ts';
import { freeSymbol } from './way.ts';

const UNITS = ['t', 'kg', 'oz', 'bbl', 'MWh', 'm³', 'bushel'];
/** As exchanges name the months. */
const MONTHS = 'FGHJKMNQUVXZ';
const MOST_MONTHS = 24;

const contractsOf = (database: Database, company: string): Listing[] =>
  listingsWhere(database, `kind = 'future' and json_extract(more, '$.future.company') = ?`, company).reverse();

/** Once counsel has given the green light its months trade. */
const statusOf = ({ status }: Listing): string => (status === 'approved' ? 'live' : status);

export const futuresOf = (database: Database, { id }: Company): CompanyFutures => ({
  units: UNITS,
  contracts: contractsOf(database, id)
    .filter(({ status }) => status !== 'withdrawn')
    .map((listing) => {
      const { terms, series } = listing.more.future!;
      const note = listing.history.findLast(({ action }) => action === 'returned')?.note;
      return { id: listing.id, root: listing.data.symbol!, ...terms, status: statusOf(listing), ...(note && { note }), series };
    }),
});

/** The last day of the month that is neither a Saturday nor a Sunday. */
function lastDayOf(month: string): string {
  const [year = 0, number = 0] = month.split('-').map(Number);
  const day = new Date(Date.UTC(year, number, 0));
  while (day.getUTCDay() % 6 === 0) day.setUTCDate(day.getUTCDate() - 1);
  return day.toISOString().slice(0, 10);
}

function checked({ months, ...typed }: FuturesTerms & { months: string[] }): { terms: FuturesTerms; months: string[] } {
  const terms = Object.fromEntries(Object.entries(typed).map(([key, value]) => [key, value.trim()])) as unknown as FuturesTerms;
  if (!terms.commodity) refuse(400, 'Enter the commodity', { field: 'commodity' });
  if (!UNITS.includes(terms.unit)) refuse(400, 'Choose a unit', { field: 'unit' });
  const figure = (field: 'size' | 'tick' | 'reference' | 'margin', places: number, wanted: string): void => {
    if (typedFigure(terms[field], { places, wanted, field }) <= 0n) refuse(400, wanted, { field });
    terms[field] = terms[field].replaceAll(',', '');
  };
  terms.tick ||= '0.01';
  terms.margin ||= '10';
  figure('size', 0, 'Enter the lot as a whole number such as 25');
  figure('tick', 4, 'Enter a price step such as 0.50');
  figure('reference', 4, 'Enter a reference price such as 8200');
  figure('margin', 2, 'Enter a margin in per cent such as 10');
  const chosen = [...new Set(months)].filter((month) => /^\d{4}-(?:0[1-9]|1[0-2])$/.test(month)).sort();
  if (chosen.length === 0) refuse(400, 'Choose a delivery month');
  if (chosen.length > MOST_MONTHS) refuse(400, `Choose at most ${MOST_MONTHS} delivery months`);
  if (lastDayOf(chosen[0]!) < new Date().toISOString().slice(0, 10)) refuse(400, `${chosen[0]} is over`);
  return { terms, months: chosen };
}

const seriesOf = (root: string, months: readonly string[]): FuturesSeries[] =>
  months.map((month) => ({
    symbol: `${root}${MONTHS[Number(month.slice(5)) - 1]}${month.slice(2, 4)}`,
    month,
    status: 'open',
    lastDay: lastDayOf(month),
    interest: 0,
  }));

const sheetOf = (terms: FuturesTerms, months: readonly string[]): Record<string, string> => ({
  name: `${terms.commodity} futures`,
  units: terms.size,
  refPrice: terms.reference,
  underlying: terms.commodity,
  contractSize: `${terms.size} ${terms.unit}`,
  maturity: lastDayOf(months.at(-1)!),
  settlement: terms.settlement === 'cash' ? 'Cash' : 'Delivery',
  description: [terms.quality, terms.location && `Delivered at ${terms.location}`].filter(Boolean).join('\n'),
});

type TypedContract = FuturesTerms & { months: string[] };

const rootOf = (database: Database, { commodity }: FuturesTerms): string => freeRoot(database, freeSymbol(database, commodity));

/** Gives the contract's id. */
export function defineContract(database: Database, person: Person, company: Company, typed: TypedContract): string {
  const { terms, months } = checked(typed);
  const root = rootOf(database, terms);
  const { domicile = '', currency = 'EUR', lei = '' } = company.kept.data;
  return newListing(database, person, {
    kind: 'future',
    data: { symbol: root, issuer: companyName(company), domicile, currency, lei, ...sheetOf(terms, months) },
    more: { future: { company: company.id, terms, series: seriesOf(root, months) } },
  });
}

/** The contract that its owner names, with the company whose it is. */
export function ownContract(database: Database, person: Person, id: string): { listing: Listing; future: CompanyFuture } {
  const listing = keptListing(database, person, id);
  return { listing, future: listing.more.future ?? refuse(404, 'This contract is not there.') };
}

export function changeContract(database: Database, person: Person, id: string, typed: TypedContract): void {
  const { listing, future } = ownContract(database, person, id);
  const { terms, months } = checked(typed);
  const root = terms.commodity === future.terms.commodity ? listing.data.symbol! : rootOf(database, terms);
  saveListing(database, listing, { symbol: root, ...sheetOf(terms, months) });
  noteWritten(database, keptListing(database, person, id), { future: { ...future, terms, series: seriesOf(root, months) } });
}

/** Until its last day a month is settled; afterwards it expires, at the price of its last settlement. */
export function closeMonth(database: Database, person: Person, id: string, month: string, way: 'settle' | 'expire'): void {
  const { listing, future } = ownContract(database, person, id);
  if (statusOf(listing) !== 'live') refuse(409, 'This contract does not trade.');
  const found = future.series.find((one) => one.month === month) ?? refuse(404, 'This month is not there.');
  if (found.status !== 'open') refuse(409, `${found.symbol} is expired.`);
  const isOver = new Date().toISOString().slice(0, 10) > found.lastDay;
  if (way === 'settle' && isOver) refuse(409, `${found.symbol} traded for the last time on ${found.lastDay}: let it expire.`);
  if (way === 'expire' && !isOver) refuse(409, `${found.symbol} trades until ${found.lastDay}.`);
  const price = found.last ?? found.settle ?? future.terms.reference;
  const closed = way === 'settle' ? { ...found, settle: price } : { ...found, status: 'expired', finalSettle: price };
  noteWritten(database, listing, { future: { ...future, series: future.series.map((one) => (one === found ? closed : one)) } });
}
