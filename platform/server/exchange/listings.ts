// The listing data bank. A member writes a security's sheet, and counsel looks at it, before it goes live (`going-live.ts`).

import type { FuturesSeries, FuturesTerms } from '#company/rules/futures.ts';
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import { isEditable, type ListingBankState, type ListingEvent, type ListingRecord } from '#exchange/rules/listing-records.ts';
import { type Database, row, rows, run } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { isBlocked } from '../mail/mailboxes.ts';
import type { DistributedUnits } from './corporate-register.ts';
import { capitalBookedFor, dayOf, isDebt } from './securities.ts';
import { DOCUMENTS, derived, kindLabel, labelOf, STANDARDS, STATUSES, TEMPLATES } from './templates.ts';
import { typedFigure } from './typed.ts';

export const listingTables = `
  create table exchange_listings (
    no integer primary key autoincrement, id text not null unique, keeper text not null references people, kind text not null,
    status text not null default 'draft', data text not null, history text not null default '[]', more text not null default '{}',
    updated_at integer not null);
  create index exchange_listings_of_keeper on exchange_listings (keeper);
  create table exchange_counsel (person text primary key references people on delete cascade, added_at integer not null);`;

/** A paper of the registration, as it is kept. */
export interface KeptPaper {
  id: string;
  group: string;
  name: string;
  digest: string;
}
type More = Pick<ListingRecord, 'composed' | 'greenLight' | 'prospectus' | 'press' | 'debtOf' | 'liveAt'> & {
  distribution?: DistributedUnits[];
  /** A company's contract on a commodity. */
  future?: CompanyFuture;
  files?: KeptPaper[];
  icon?: { digest: string; type: string };
  contract?: { by: string; at: string; terms: string; code: string };
  delivery?: { by: string; at: string; text: string };
};

/** What counsel's sheet has no place for. */
export interface CompanyFuture {
  company: string;
  terms: FuturesTerms;
  series: FuturesSeries[];
}

export interface Listing {
  no: number;
  id: string;
  keeper: string;
  kind: string;
  status: string;
  data: Record<string, string>;
  history: ListingEvent[];
  more: More;
  updatedAt: number;
}
interface ListingRow {
  no: number;
  id: string;
  keeper: string;
  kind: string;
  status: string;
  data: string;
  history: string;
  more: string;
  updated_at: number;
}

const read = ({ data, history, more, updated_at, ...found }: ListingRow): Listing => ({
  ...found,
  data: JSON.parse(data) as Listing['data'],
  history: JSON.parse(history) as ListingEvent[],
  more: JSON.parse(more) as More,
  updatedAt: updated_at,
});

export const listingsWhere = (database: Database, condition: string, ...values: string[]): Listing[] =>
  rows<ListingRow>(database, `select * from exchange_listings where ${condition} order by no desc`, ...values).map(read);

export const listingOf = (database: Database, id: string): Listing =>
  listingsWhere(database, 'id = ?', id)[0] ?? refuse(404, 'This listing is not there');

/** The keeper's own alone. */
export function keptListing(database: Database, person: Person, id: string): Listing {
  const listing = listingOf(database, id);
  return listing.keeper === person.id ? listing : refuse(404, 'This listing is not there');
}

export function keepListing(database: Database, { id, kind, status, data, history, more }: Listing, at: number): void {
  run(
    database,
    'update exchange_listings set kind = ?, status = ?, data = ?, history = ?, more = ?, updated_at = ? where id = ?',
    kind,
    status,
    JSON.stringify(data),
    JSON.stringify(history),
    JSON.stringify(more),
    at,
    id,
  );
}

/** Makes a draft and gives its id. A sheet begins with the standard of its kind. */
export function newListing(
  database: Database,
  keeper: Person,
  { kind, data = {}, more = {} }: { kind: string; data?: Record<string, string>; more?: More },
  at = Date.now(),
): string {
  if (!Object.hasOwn(TEMPLATES, kind)) refuse(400, 'Choose a kind of security');
  const id = crypto.randomUUID();
  const history: ListingEvent[] = [{ action: 'created', at: new Date(at).toISOString(), by: keeper.name, note: '' }];
  run(
    database,
    'insert into exchange_listings (id, keeper, kind, data, history, more, updated_at) values (?, ?, ?, ?, ?, ?, ?)',
    id,
    keeper.id,
    kind,
    JSON.stringify({ ...STANDARDS[kind], ...known(kind, data) }),
    JSON.stringify(history),
    JSON.stringify(more),
    at,
  );
  return id;
}

const fieldsOf = (kind: string) => TEMPLATES[kind]!.flatMap(({ fields }) => fields);

/** Only what the sheet asks for, and no more than there is room for. */
function known(kind: string, data: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    fieldsOf(kind)
      .filter(({ key, type }) => type !== 'readonly' && Object.hasOwn(data, key))
      .map(({ key, type, max }) => {
        const value = data[key]!.trim().slice(0, max ?? (type === 'textarea' ? 2000 : 140));
        return [key, key === 'symbol' ? value.toUpperCase() : value];
      }),
  );
}

/** What somebody wrote for a draft, in place of all that it said before. */
export function rewriteDraft(database: Database, listing: Listing, kind: string, data: Record<string, string>, at = Date.now()): void {
  if (!isEditable(listing.status)) refuse(409, 'This listing can no longer be changed');
  keepListing(database, { ...listing, kind, data: { ...STANDARDS[kind], ...known(kind, data) } }, at);
}

export function saveListing(database: Database, listing: Listing, data: Record<string, string>, at = Date.now()): void {
  if (!isEditable(listing.status)) refuse(409, 'This listing can no longer be changed');
  keepListing(database, { ...listing, data: { ...listing.data, ...known(listing.kind, data) } }, at);
}

/** What a security is called says nothing about its terms: it is written into the sheet at any time. */
export function writeCodes(database: Database, id: string, codes: Record<string, string>, at = Date.now()): void {
  const listing = listingOf(database, id);
  keepListing(database, { ...listing, data: { ...listing.data, ...known(listing.kind, codes) } }, at);
}

/** Moves a listing on, and writes down who did it. */
export function moveListing(
  database: Database,
  listing: Listing,
  person: Person,
  status: string,
  { action = status, note = '', more = {} },
  at: number,
): void {
  const event = { action, at: new Date(at).toISOString(), by: person.name, note };
  keepListing(database, { ...listing, status, history: [...listing.history, event], more: { ...listing.more, ...more } }, at);
}

/** By a security that trades, or by another listing on its way there. */
export const isSymbolTaken = (database: Database, symbol: string, id = ''): boolean =>
  !!row(database, `select 1 from exchange_securities where symbol = ? and not (status = 'pending' and listing is ?)`, symbol, id) ||
  !!row(
    database,
    `select 1 from exchange_listings where id <> ? and status in ('review', 'approved') and json_extract(data, '$.symbol') = ?`,
    id,
    symbol,
  );

/** What trading relies on: a sheet that passes can go live. */
export function checkListing(database: Database, { id, kind, status, data, more }: Listing): void {
  const missing = fieldsOf(kind).filter(({ key, required }) => required && !data[key]?.trim());
  const [first] = missing;
  if (first) refuse(422, `Please fill in: ${missing.map(({ label }) => label).join(', ')}`, { field: first.key });
  for (const { key, label, options } of fieldsOf(kind)) {
    const isOffered = options?.some((option) => data[key] === (typeof option === 'string' ? option : option[0]));
    if (options && data[key] && !isOffered) refuse(422, `${label}: choose one of the list`, { field: key });
  }
  const { symbol = '', units = '', refPrice = '', nominal = '', couponRate = '', maturity = '', redemption = '' } = data;
  if (!/^[A-Z][A-Z0-9]{1,11}$/.test(symbol))
    refuse(422, 'A symbol has 2 to 12 capital letters and digits, such as OSTR', { field: 'symbol' });
  if (isSymbolTaken(database, symbol, id)) refuse(409, `The symbol ${symbol} is taken`, { field: 'symbol' });
  const booked = capitalBookedFor(database, id);
  if (booked && booked !== symbol) refuse(409, `The shares lie in custody as ${booked}. Keep this symbol.`);
  const issued = typedFigure(units, { places: 0, wanted: 'Units issued: enter a whole number', field: 'units', status: 422 });
  const distributed = more.distribution?.reduce((sum, { shares }) => sum + decimal(shares), 0n);
  // Each shareholder keeps their part of the company.
  if (distributed !== undefined && distributed !== issued) refuse(422, `Units issued: the company has ${decimalText(distributed)} shares`);
  typedFigure(refPrice, { places: 4, wanted: 'Issue price: enter a price such as 100.00', field: 'refPrice', status: 422 });
  if (!isDebt(kind)) return;
  typedFigure(nominal, { places: 2, wanted: 'Denomination: enter an amount such as 1000', field: 'nominal', status: 422 });
  if (!isPercentage(couponRate)) refuse(422, 'Coupon: enter a rate such as 4.25', { field: 'couponRate' });
  if (redemption && !isPercentage(redemption)) refuse(422, 'Redemption: enter a percentage such as 100', { field: 'redemption' });
  if (!/^\d{4}-\d\d-\d\d$/.test(maturity) || Number.isNaN(Date.parse(maturity)) || maturity <= dayOf(Date.now())) {
    if (!isEditable(status)) refuse(409, 'The maturity has passed. Withdraw this listing at ZUNT XCHG and begin a new one.');
    refuse(422, 'Maturity: choose a day to come', { field: 'maturity' });
  }
}
export const isPercentage = (text: string): boolean => /^\d{1,3}(\.\d{1,4})?$/.test(text);

export function submitListing(database: Database, listing: Listing, person: Person, at = Date.now()): void {
  if (!isEditable(listing.status)) refuse(409, 'This listing is with counsel already');
  checkListing(database, listing);
  moveListing(database, listing, person, 'review', { action: 'submitted' }, at);
}

export function withdrawListing(database: Database, listing: Listing, person: Person, at = Date.now()): void {
  if (listing.status === 'live') refuse(409, 'A security that trades cannot be withdrawn');
  if (listing.status === 'withdrawn') return;
  moveListing(database, listing, person, 'withdrawn', {}, at);
  servicesOf(database).corporateRegister?.listingWithdrawn(listing.id);
}

export const statusLabelOf = (database: Database, id: string): string =>
  labelOf(STATUSES, row<{ status: string }>(database, 'select status from exchange_listings where id = ?', id)?.status ?? '');

/** Also while they are blocked. */
export const isNamedCounsel = (database: Database, person: string): boolean =>
  !!row(database, 'select 1 from exchange_counsel where person = ?', person);

export const isCounsel = (database: Database, { id }: Person): boolean => isNamedCounsel(database, id) && !isBlocked(database, id);

/** What was never submitted is its keeper's alone. */
export const readsListing = (database: Database, person: Person, { keeper, history }: Listing): boolean =>
  keeper === person.id || (isCounsel(database, person) && history.some(({ action }) => action === 'submitted'));

/** Nobody gives the green light to a security of their own. */
export function reviewListing(
  database: Database,
  counsel: Person,
  id: string,
  { action, note, seen }: { action: 'green-light' | 'return'; note: string; seen?: string },
  at = Date.now(),
): void {
  if (!isCounsel(database, counsel)) refuse(403, 'Only legal counsel reviews listings');
  const listing = listingOf(database, id);
  if (listing.keeper === counsel.id) refuse(403, 'Another counsel must review your own listing');
  if (listing.status !== 'review') refuse(409, 'This listing is not waiting for counsel');
  if (seen !== undefined && seen !== new Date(listing.updatedAt).toISOString())
    refuse(409, 'This listing has changed since you opened it. Look at it as it is now.');
  if (action === 'return') {
    if (!note.trim()) refuse(422, 'Say what is to be changed');
    moveListing(database, listing, counsel, 'returned', { note }, at);
  } else
    moveListing(database, listing, counsel, 'approved', { action: 'green light', note, more: { greenLight: { name: counsel.name } } }, at);
}

/** At any time: the certificate comes after the registration. */
export const linkCertificate = (database: Database, listing: Listing, number: string, at = Date.now()): void =>
  keepListing(database, { ...listing, data: { ...listing.data, greenNumber: number } }, at);

/** Marks what Z.U.N.T has written for a listing. */
export const noteWritten = (
  database: Database,
  listing: Listing,
  written: Pick<More, 'prospectus' | 'press' | 'files' | 'icon' | 'contract' | 'delivery' | 'future'>,
  at = Date.now(),
): void => keepListing(database, { ...listing, more: { ...listing.more, ...written } }, at);

export const documentsOf = ({ id, kind }: Pick<Listing, 'id' | 'kind'>): ListingRecord['documents'] =>
  DOCUMENTS.filter(([key]) => key !== 'final-terms' || isDebt(kind)).map(([key, title]) => ({
    key,
    title,
    href: `/exchange/listings/${encodeURIComponent(id)}/documents/${key}`,
  }));

function recordOf(listing: Listing): ListingRecord {
  const { no, id, kind, status, data, history, updatedAt } = listing;
  const { distribution, files = [], icon, contract, delivery, future: _, ...more } = listing.more;
  const address = `/marketplace/api/xchg/listings/${encodeURIComponent(id)}`;
  return {
    id,
    no,
    kind,
    kindLabel: kindLabel(kind),
    status,
    statusLabel: labelOf(STATUSES, status),
    data,
    auto: derived(kind, data),
    history,
    documents: documentsOf(listing),
    ...more,
    files: files.map(({ digest: _, ...file }) => ({ ...file, href: `${address}/files/${encodeURIComponent(file.id)}` })),
    ...(icon && { icon: { href: `${address}/icon?v=${icon.digest.slice(0, 12)}` } }),
    ...(contract && { contract: { by: contract.by, at: contract.at } }),
    ...(delivery && { delivery: { by: delivery.by, at: delivery.at } }),
    // Until then nobody has received anything.
    ...(distribution && status === 'live' && { distribution: distribution.map(({ name, shares, to }) => ({ name, shares, to })) }),
    updatedAt: new Date(updatedAt).toISOString(),
  };
}

export function bankState(database: Database, person: Person, { admin, open }: { admin: boolean; open?: string }): ListingBankState {
  const counsel = isCounsel(database, person);
  return {
    mine: listingsWhere(database, 'keeper = ?', person.id).map(recordOf),
    review: counsel ? listingsWhere(database, `status = 'review' and keeper <> ?`, person.id).map(recordOf) : [],
    role: { counsel, admin },
    admin,
    ...(open && { open }),
  };
}
