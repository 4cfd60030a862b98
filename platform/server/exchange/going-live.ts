// A listing that counsel has approved begins to trade. Its units come into being, and each shareholder of a company gets their part, at once
// or when they register.
import { cutTo, decimal, decimalText, typedDecimal } from '#exchange/rules/decimal.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { takeOverPayments } from './actions.ts';
import { type DistributedUnits, waitingIn } from './corporate-register.ts';
import { bookCustody, CUSTODY, issuedBy } from './custody.ts';
import { checkListing, keepListing, type Listing, listingOf, listingsWhere, moveListing } from './listings.ts';
import { openSecuritiesAccount } from './members.ts';
import { capitalBookedFor, dayOf, isDebt, listSecurity, openTrading, sharesOfCompany, type Terms } from './securities.ts';
import { derived, OWN_GATEWAY } from './templates.ts';
import { addUnits, freeUnits } from './wallets.ts';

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
  checkListing(database, listing);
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
  moveListing(database, listing, person, 'live', { more: { liveAt: new Date(at).toISOString() } }, at);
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
  keepListing(database, { ...listing, more: { ...listing.more, distribution } }, at);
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
