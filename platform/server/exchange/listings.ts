// The listing data bank. A member writes a security's sheet, counsel looks at it, and then it trades.

import type { FuturesSeries, FuturesTerms } from '#company/rules/futures.ts';
import { cutTo, decimal, decimalText, typedDecimal } from '#exchange/rules/decimal.ts';
import { isEditable, type ListingBankState, type ListingEvent, type ListingRecord } from '#exchange/rules/listing-records.ts';
import { type Database, row, rows, run } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import type { Person } from '../base/sessions.ts';
import { isBlocked } from '../mail/mailboxes.ts';
import { takeOverPayments } from './actions.ts';
import { type DistributedUnits, waitingIn } from './corporate-register.ts';
import { bookCustody, CUSTODY, issuedBy } from './custody.ts';
import { openSecuritiesAccount } from './members.ts';
import { capitalBookedFor, dayOf, isDebt, listSecurity, openTrading, sharesOfCompany, type Terms } from './securities.ts';
import { DOCUMENTS, derived, kindLabel, labelOf, OWN_GATEWAY, STANDARDS, STATUSES, TEMPLATES } from './templates.ts';
import { typedFigure } from './typed.ts';
import { addUnits, freeUnits } from './wallets.ts';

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

function keep(database: Database, { id, kind, status, data, history, more }: Listing, at: number): void {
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
  keep(database, { ...listing, kind, data: { ...STANDARDS[kind], ...known(kind, data) } }, at);
}

export function saveListing(database: Database, listing: Listing, data: Record<string, string>, at = Date.now()): void {
  if (!isEditable(listing.status)) refuse(409, 'This listing can no longer be changed');
  keep(database, { ...listing, data: { ...listing.data, ...known(listing.kind, data) } }, at);
}

/** What a security is called says nothing about its terms: it is written into the sheet at any time. */
export function writeCodes(database: Database, id: string, codes: Record<string, string>, at = Date.now()): void {
  const listing = listingOf(database, id);
  keep(database, { ...listing, data: { ...listing.data, ...known(listing.kind, codes) } }, at);
}

/** Moves a listing on, and writes down who did it. */
function move(
  database: Database,
  listing: Listing,
  person: Person,
  status: string,
  { action = status, note = '', more = {} },
  at: number,
): void {
  const event = { action, at: new Date(at).toISOString(), by: person.name, note };
  keep(database, { ...listing, status, history: [...listing.history, event], more: { ...listing.more, ...more } }, at);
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
function check(database: Database, { id, kind, status, data, more }: Listing): void {
  const missing = fieldsOf(kind).filter(({ key, required }) => required && !data[key]?.trim());
  if (missing.length) refuse(422, `Please fill in: ${missing.map(({ label }) => label).join(', ')}`);
  for (const { key, label, options } of fieldsOf(kind)) {
    const isOffered = options?.some((option) => data[key] === (typeof option === 'string' ? option : option[0]));
    if (options && data[key] && !isOffered) refuse(422, `${label}: choose one of the list`);
  }
  const { symbol = '', units = '', refPrice = '', nominal = '', couponRate = '', maturity = '', redemption = '' } = data;
  if (!/^[A-Z][A-Z0-9]{1,11}$/.test(symbol)) refuse(422, 'A symbol has 2 to 12 capital letters and digits, such as OSTR');
  if (isSymbolTaken(database, symbol, id)) refuse(409, `The symbol ${symbol} is taken`);
  const booked = capitalBookedFor(database, id);
  if (booked && booked !== symbol) refuse(409, `The shares lie in custody as ${booked}. Keep this symbol.`);
  const issued = typedFigure(units, { places: 0, wanted: 'Units issued: enter a whole number', field: 'units', status: 422 });
  const distributed = more.distribution?.reduce((sum, { shares }) => sum + decimal(shares), 0n);
  // Each shareholder keeps their part of the company.
  if (distributed !== undefined && distributed !== issued) refuse(422, `Units issued: the company has ${decimalText(distributed)} shares`);
  typedFigure(refPrice, { places: 4, wanted: 'Issue price: enter a price such as 100.00', field: 'refPrice', status: 422 });
  if (!isDebt(kind)) return;
  typedFigure(nominal, { places: 2, wanted: 'Denomination: enter an amount such as 1000', field: 'nominal', status: 422 });
  if (!isPercentage(couponRate)) refuse(422, 'Coupon: enter a rate such as 4.25');
  if (redemption && !isPercentage(redemption)) refuse(422, 'Redemption: enter a percentage such as 100');
  if (!/^\d{4}-\d\d-\d\d$/.test(maturity) || Number.isNaN(Date.parse(maturity)) || maturity <= dayOf(Date.now())) {
    if (!isEditable(status)) refuse(409, 'The maturity has passed. Withdraw this listing at ZUNT XCHG and begin a new one.');
    refuse(422, 'Maturity: choose a day to come');
  }
}
export const isPercentage = (text: string): boolean => /^\d{1,3}(\.\d{1,4})?$/.test(text);

export function submitListing(database: Database, listing: Listing, person: Person, at = Date.now()): void {
  if (!isEditable(listing.status)) refuse(409, 'This listing is with counsel already');
  check(database, listing);
  move(database, listing, person, 'review', { action: 'submitted' }, at);
}

export function withdrawListing(database: Database, listing: Listing, person: Person, at = Date.now()): void {
  if (listing.status === 'live') refuse(409, 'A security that trades cannot be withdrawn');
  if (listing.status === 'withdrawn') return;
  move(database, listing, person, 'withdrawn', {}, at);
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
    move(database, listing, counsel, 'returned', { note }, at);
  } else move(database, listing, counsel, 'approved', { action: 'green light', note, more: { greenLight: { name: counsel.name } } }, at);
}

const termsOf = (kind: string, data: Record<string, string>): Terms => {
  const { couponsPerYear, ...texts } = data;
  // As it was checked.
  const plain = (key: string, places: number): string => decimalText(typedDecimal(texts[key] ?? '', places) ?? 0n, 2);
  const shared = {
    name: texts.name ?? '',
    issuer: texts.issuer ?? '',
    isin: texts.isin,
    cfi: derived(kind, data).cfi,
    domicile: texts.domicile,
    sector: texts.sector,
    network: texts.network,
    contract: texts.contract,
    refPrice: plain('refPrice', 4),
  };
  if (!isDebt(kind)) return shared;
  return {
    ...shared,
    nominal: plain('nominal', 2),
    couponRate: plain('couponRate', 4),
    couponsPerYear: Number(couponsPerYear || 1),
    maturity: texts.maturity,
    redemption: texts.redemption ? plain('redemption', 4) : '100.00',
    dayCount: texts.dayCount || '30E/360',
  };
};

/**
 * Trading begins: the units come into being with the keeper. A company's lie in custody first, and each shareholder gets their part from
 * there; what belongs to people who are not registered waits for them.
 */
export function goLive(database: Database, listing: Listing, person: Person, gateways: readonly string[], at = Date.now()): void {
  if (listing.status !== 'approved')
    refuse(409, listing.status === 'live' ? 'This security trades already' : 'Counsel has not given the green light');
  if (listing.kind === 'future') refuse(409, 'ZUNT XCHG trades no futures');
  if (!gateways.includes(OWN_GATEWAY)) refuse(400, 'Every security trades on ZUNT XCHG');
  check(database, listing);
  const { id, kind, data, keeper, more } = listing;
  const symbol = data.symbol!;
  const units = typedDecimal(data.units!, 0)!;
  // What lay in custody has codes that no sheet asks for.
  const { shortName, cusip, wkn, commonCode, fisn } = sharesOfCompany(database, '', id)?.terms ?? {};
  const terms = { shortName, cusip, wkn, commonCode, fisn, ...termsOf(kind, data), issued: dayOf(at) };
  const isBooked = !!capitalBookedFor(database, id);
  if (isBooked) openTrading(database, { symbol, currency: data.currency!, keeper, terms }, at);
  else listSecurity(database, { symbol, kind, currency: data.currency!, units: decimalText(units), keeper, listing: id, terms }, at);
  if (more.distribution) {
    const issue = { reference: 'Issue', symbol, source: issuedBy(terms.issuer), destination: CUSTODY, units };
    if (!isBooked) bookCustody(database, issue, at);
    for (const part of more.distribution) giveOut(database, symbol, part, at);
  } else addUnits(database, keeper, symbol, units);
  move(database, listing, person, 'live', { more: { liveAt: new Date(at).toISOString() } }, at);
}

function giveOut(database: Database, symbol: string, { owner, shares }: DistributedUnits, at: number): void {
  const units = cutTo(decimal(shares), 0);
  if (!owner || units <= 0n) return;
  openSecuritiesAccount(database, owner);
  bookCustody(database, { reference: 'Shareholder’s part', symbol, source: CUSTODY, destination: owner, units }, at);
}

/** From now on a shareholder's part is somebody's, with what it has earned while it waited. */
export function creditPart(database: Database, id: string, part: DistributedUnits, owner: string, at = Date.now()): void {
  const listing = listingOf(database, id);
  const isIt = (one: DistributedUnits): boolean => !one.owner && one.holder === part.holder && one.name === part.name;
  const purse = waitingIn(database, listing.data.symbol ?? '').find((one) => isIt(one.part))?.purse;
  const to = owner === listing.keeper ? 'owner' : 'securities account';
  const distribution = listing.more.distribution!.map((one) => (isIt(one) ? { ...one, owner, to } : one));
  keep(database, { ...listing, more: { ...listing.more, distribution } }, at);
  if (purse) takeOverPayments(database, purse, owner);
}

/** The same, and the units that lie in custody for it come to their account. */
export function handOver(database: Database, id: string, part: DistributedUnits, owner: string, at = Date.now()): void {
  creditPart(database, id, part, owner, at);
  const { status, data } = listingOf(database, id);
  if (status === 'live') giveOut(database, data.symbol!, { ...part, owner }, at);
}

/** A shareholder has registered: from now on their part is theirs. */
export function welcomeHolder(database: Database, id: string, holder: string, owner: string, at = Date.now()): void {
  const listing = listingsWhere(database, 'id = ?', id)[0];
  const part = listing?.more.distribution?.find((one) => one.holder === holder && !one.owner);
  if (!listing || !part) return;
  // Before parts were handed over whole, staff may have given away what waited.
  if (listing.status === 'live' && freeUnits(database, CUSTODY, listing.data.symbol!) < decimal(part.shares)) return;
  handOver(database, id, part, owner, at);
}

/** At any time: the certificate comes after the registration. */
export const linkCertificate = (database: Database, listing: Listing, number: string, at = Date.now()): void =>
  keep(database, { ...listing, data: { ...listing.data, greenNumber: number } }, at);

/** Marks what Z.U.N.T has written for a listing. */
export const noteWritten = (
  database: Database,
  listing: Listing,
  written: Pick<More, 'prospectus' | 'press' | 'files' | 'icon' | 'contract' | 'delivery' | 'future'>,
  at = Date.now(),
): void => keep(database, { ...listing, more: { ...listing.more, ...written } }, at);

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
