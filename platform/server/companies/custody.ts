// A company's capital at the exchange: staff book it into custody, and its shareholders see in the bank what they hold.
import { capitalOf } from '#company/rules/numbers.ts';
import { FIRST_HOLDERS } from '#company/rules/records.ts';
import { isFixed } from '#company/rules/steps.ts';
import { decimal, decimalText, MOST, ONE, roundTo } from '#exchange/rules/decimal.ts';
import type { CustodyCompany } from '#exchange/rules/house-records.ts';
import type { CompanyShare } from '#exchange/rules/records.ts';
import { type Database, inOneStep } from '../base/data/database.ts';
import { whenSomebodyComes } from '../base/people/newcomers.ts';
import { type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { bookCustody, CUSTODY, CUSTODY_ACCOUNT, issuedBy } from '../exchange/custody.ts';
import { welcomeHolder } from '../exchange/going-live.ts';
import { isSymbolTaken, listingsWhere } from '../exchange/listings.ts';
import { securitiesAccountOf } from '../exchange/members.ts';
import { listSecurity, priceNow, type Security, sharesOfCompany, worthOf } from '../exchange/securities.ts';
import { tellHoldings, unitsOf } from '../exchange/wallets.ts';
import { addressesOf } from '../mail/mailboxes.ts';
import { followHoldings, followIssue } from './exchange-holders.ts';
import { heldBy, holdersAt, holdersNamed, holdersOf } from './holders.ts';
import { bringCompaniesOn } from './shareholder-members.ts';
import { companyRecord } from './state.ts';
import { allCompanies, type Company, changeCompany, changeHolders, companyById, companyName, companyOfListing } from './store.ts';
import { freeSymbol } from './way.ts';

const atExchange = (database: Database, { id, kept }: Company): Security | undefined => sharesOfCompany(database, id, kept.listing?.id);

/** Its shares stay as they are from now on, and somebody holds each of them. */
const canBeBooked = (database: Database, company: Company): boolean =>
  isFixed(company.kept) && companyRecord(database, company).ready && decimal(company.kept.held) < MOST && !atExchange(database, company);

/** Every change of a company moves it. */
const snapshotOf = ({ updatedAt }: Company): string => String(updatedAt);

const companyToBook = (database: Database, company: Company): CustodyCompany => {
  const { data, holderCount } = company.kept;
  return {
    id: company.id,
    name: data.issuer ?? '',
    shares: data.shares!,
    currency: data.currency ?? '',
    nominal: data.nominal ?? '',
    shareholders: holdersOf(database, company.id, 0, FIRST_HOLDERS).map(({ name, shares }) => ({ name, shares })),
    shareholderCount: holderCount,
    snapshot: snapshotOf(company),
  };
};

/** All of the company's shares come into custody at once. Nobody trades them before the company's listing does. */
function bookCapital(database: Database, id: string, snapshot: string, reference: string, at = Date.now()): void {
  const company = companyById(database, id) ?? refuse(404, 'This company is not in the register.');
  const { kept } = company;
  const { issuer = '', issuerShort, shares = '', currency = '', nominal = '', domicile, legalForm } = kept.data;
  if (atExchange(database, company)) refuse(409, `The capital of ${issuer} is booked already.`);
  if (!canBeBooked(database, company) || snapshot !== snapshotOf(company))
    refuse(409, `${issuer || 'This company'} has changed in the register meanwhile. Look at it again.`);
  const listing = kept.listing && listingsWhere(database, 'id = ?', kept.listing.id)[0];
  const wanted = listing?.data.symbol || kept.symbol;
  const symbol = wanted && !isSymbolTaken(database, wanted, listing?.id) ? wanted : freeSymbol(database, issuer);
  inOneStep(database, () => {
    const { isin, cusip, wkn, commonCode, cfi, fisn } = kept;
    const codes = { isin, cusip, wkn, commonCode, cfi, fisn };
    const terms = { name: issuer, issuer, shortName: issuerShort || undefined, ...codes, domicile, legalForm, nominal };
    const security = { symbol, kind: 'share', status: 'pending', currency, units: shares, keeper: CUSTODY, company: id } as const;
    listSecurity(database, { ...security, listing: listing?.id ?? null, terms: { ...terms, refPrice: nominal } }, at);
    const booking = { symbol, source: issuedBy(issuer), destination: CUSTODY, units: decimal(shares), reference };
    bookCustody(database, booking, at);
    if (symbol !== kept.symbol) changeCompany(database, id, { symbol });
  });
}

/**
 * Once a company trades, its shares are among the member's holdings. Only whoever keeps its record has theirs here: holdings leave out what
 * a keeper has.
 */
function shareOf(database: Database, person: Person, company: Company, registered: bigint): CompanyShare | undefined {
  const { data, isin, stockValue } = company.kept;
  const security = atExchange(database, company);
  const isTrading = !!security && security.status !== 'pending';
  if (isTrading && security.keeper !== person.id) return undefined;
  const units = isTrading ? unitsOf(database, person.id, security.symbol) : 0n;
  const shares = isTrading ? units / ONE : registered;
  if (shares <= 0n) return undefined;
  const nominal = data.nominal || '0';
  return {
    account: isTrading ? securitiesAccountOf(database, person.id) : security ? CUSTODY_ACCOUNT : '',
    no: `CR-${String(company.no).padStart(6, '0')}`,
    name: companyName(company),
    isin,
    kind: data.shareType || 'Ordinary shares',
    shares: String(shares),
    currency: data.currency ?? '',
    nominal,
    value: isTrading
      ? decimalText(roundTo(worthOf(security, priceNow(security), units), 2), 2)
      : capitalOf(String(shares), stockValue?.perShare || nominal),
  };
}

export function keepCustody(platform: Platform): void {
  const { database } = platform;
  servicesOf(database).corporateRegister = {
    toBook: () =>
      allCompanies(database)
        .filter((company) => canBeBooked(database, company))
        .map((company) => companyToBook(database, company)),
    book: (id, snapshot, reference) => bookCapital(database, id, snapshot, reference),
    sharesOf: (person) =>
      [...heldBy(database, person, addressesOf(platform.database, person))]
        .map(([id, held]) => ({ company: companyById(database, id)!, held }))
        .sort((one, other) => one.company.no - other.company.no)
        .flatMap(({ company, held }) => shareOf(database, person, company, held) ?? []),
    holdingsChanged: (company, holdings) => followHoldings(database, company, holdings),
    sharesIssued: (company, shares) => followIssue(database, company, shares),
    holderAt(listing, address) {
      const company = companyOfListing(database, listing);
      return holdersAt(database, address).find((one) => one.company === company?.id)?.id;
    },
    handedOver(listing, holder, owner) {
      const company = companyOfListing(database, listing)!;
      const { name, email } = personById(database, owner)!;
      const put = holdersNamed(database, company.id, [holder]).map((one) => ({ ...one, name, email }));
      changeHolders(database, company.id, { put });
    },
    listingWithdrawn(listing) {
      const company = companyOfListing(database, listing);
      if (company) changeCompany(database, company.id, { listing: undefined });
    },
  };
  bringCompaniesOn(database);
  inOneStep(database, () => tellHoldings(database));
  whenSomebodyComes(database, ({ id, email }) => {
    for (const holder of holdersAt(database, email)) {
      const listing = companyById(database, holder.company)?.kept.listing;
      if (listing) welcomeHolder(database, listing.id, holder.id, id);
    }
  });
}
