// The house book: securities that the bank's staff define, and the common custodial account, from which units pass to holders and back.
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { CustodyCorrection, HouseBook, LedgerEntry } from '#exchange/rules/house-records.ts';
import { qty } from '#exchange/rules/values.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, rows } from '../base/data/database.ts';
import { everybody, type Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { companyInTrade, type DistributedUnits, waitingIn } from './corporate-register.ts';
import { ALLOCATION, bookCustody, CUSTODY, CUSTODY_ACCOUNT, issuedBy, issuerIn, receivedUnits, unclaimedUnits } from './custody.ts';
import { noteDebt } from './debt-payments.ts';
import { handOver } from './going-live.ts';
import { isPercentage, isSymbolTaken } from './listings.ts';
import { openSecuritiesAccount } from './members.ts';
import { placeOrder } from './orders.ts';
import {
  assetClass,
  bookedSecurities,
  dayOf,
  isDebt,
  KINDS,
  listSecurity,
  placesOf,
  priceText,
  type Security,
  securityOf,
  shortNameOf,
  type Terms,
} from './securities.ts';
import { allTickets } from './tickets.ts';
import { typedFigure } from './typed.ts';
import { freeUnits, unitsOf } from './wallets.ts';

const SHOWN = 200;
const BACK = 'Booked back';

interface Entry {
  at: number;
  reference: string;
  symbol: string;
  source: string;
  destination: string;
  quantity: string;
}

/** All that somebody ever bought of a security. */
const boughtUnits = (database: Database, owner: string, symbol: string): bigint =>
  rows<{ units: string }>(database, 'select units from exchange_trades where buyer = ? and symbol = ?', owner, symbol).reduce(
    (sum, { units }) => sum + decimal(units),
    0n,
  );

/**
 * What the registration of a security left with whoever keeps its record: registered issues lie in custody. What is on offer stays there,
 * and so does what they bought or were given. Of a company's shares only those come into custody that are somebody else's.
 */
function correctionOf(database: Database, { symbol, keeper }: Security, people: Map<string, string>): CustodyCorrection | undefined {
  const name = people.get(keeper);
  if (!name) return undefined;
  const own = boughtUnits(database, keeper, symbol) + receivedUnits(database, keeper, symbol);
  const most = [freeUnits(database, keeper, symbol), unitsOf(database, keeper, symbol) - own];
  if (companyInTrade(database, symbol)) {
    const waiting = waitingIn(database, symbol).reduce((sum, { units }) => sum + units, 0n);
    most.push(waiting - unitsOf(database, CUSTODY, symbol));
  }
  const [units = 0n] = most.toSorted((one, other) => (one < other ? -1 : 1));
  return units > 0n ? { name, qty: decimalText(units), source: keeper, snapshot: decimalText(units) } : undefined;
}

export function houseBook(database: Database, listed?: string): HouseBook {
  const people = new Map(everybody(database).map(({ id, name }) => [id, name]));
  const nameOf = (id: string): string => (id === CUSTODY ? 'Common custodial account' : (issuerIn(id) ?? people.get(id) ?? id));
  const securities = bookedSecurities(database);
  const held = new Map<string, { holders: number; units: bigint }>();
  for (const { owner, symbol, units } of rows<{ owner: string; symbol: string; units: string }>(
    database,
    "select owner, symbol, units from exchange_holdings where units <> '0'",
  )) {
    if (owner === CUSTODY) continue;
    const sum = held.get(symbol) ?? { holders: 0, units: 0n };
    held.set(symbol, { holders: sum.holders + 1, units: sum.units + decimal(units) });
  }
  const names = new Map(securities.map(({ symbol, terms }) => [symbol, shortNameOf(terms)]));
  const entries = rows<Entry>(database, 'select * from custody_journal order by no desc limit ?', SHOWN);
  const timeText = (at: number): string => new Date(at).toISOString();
  return {
    instruments: securities.map(({ symbol, kind, status, units, last, terms }) => ({
      symbol,
      name: terms.name,
      shortName: terms.shortName ?? '',
      assetClass: assetClass(kind),
      isin: terms.isin ?? '',
      cusip: terms.cusip ?? '',
      wkn: terms.wkn ?? '',
      commonCode: terms.commonCode ?? '',
      status,
      last: last === null ? '' : priceText(last),
      refPrice: terms.refPrice ?? '',
      units,
      holders: held.get(symbol)?.holders ?? 0,
    })),
    tickets: allTickets(database),
    custody: {
      account: CUSTODY_ACCOUNT,
      positions: securities
        .filter(({ symbol }) => unitsOf(database, CUSTODY, symbol) > 0n)
        .map(({ symbol, terms }) => ({
          account: CUSTODY_ACCOUNT,
          symbol,
          shortName: names.get(symbol)!,
          isin: terms.isin ?? '',
          cusip: terms.cusip ?? '',
          qty: decimalText(unitsOf(database, CUSTODY, symbol)),
          available: decimalText(unclaimedUnits(database, symbol)),
        })),
      allocations: entries
        .filter(
          ({ source, destination, reference }) =>
            !issuerIn(source) && !issuerIn(destination) && (destination !== CUSTODY || reference === BACK),
        )
        .map(({ at, symbol, source, destination, quantity }) => ({
          at: timeText(at),
          symbol,
          shortName: names.get(symbol) ?? symbol,
          holder: nameOf(destination === CUSTODY ? source : destination),
          qty: quantity,
          back: destination === CUSTODY,
        })),
    },
    custodyLedger: {
      assets: securities.map((security) => {
        const { symbol, units, terms } = security;
        const custody = unitsOf(database, CUSTODY, symbol);
        const allocated = held.get(symbol)?.units ?? 0n;
        const correction = correctionOf(database, security, people);
        return {
          symbol,
          issuer: terms.issuer,
          issued: units,
          custody: decimalText(custody),
          allocated: decimalText(allocated),
          difference: decimalText(decimal(units) - custody - allocated),
          ...(correction && { correction }),
        };
      }),
      entries: entries.map(
        ({ at, reference, symbol, source, destination, quantity }): LedgerEntry => ({
          at: timeText(at),
          reference,
          symbol,
          sourceName: nameOf(source),
          destinationName: nameOf(destination),
          quantity,
        }),
      ),
    },
    custodyCompanies: servicesOf(database).corporateRegister!.toBook(),
    ...(listed && { listed }),
  };
}

/** Made from the name when none was written. */
function symbolFrom(database: Database, name: string): string {
  const letters = name
    .normalize('NFD')
    .toUpperCase()
    .replace(/[^A-Z]/g, '')
    .slice(0, 4)
    .padEnd(3, 'X');
  for (let number = 1; ; number += 1) {
    const symbol = number === 1 ? letters : `${letters}${number}`;
    if (!isSymbolTaken(database, symbol)) return symbol;
  }
}

/** Books a new security in custody, and offers it at its issue price. */
export function defineSecurity(database: Database, typed: Record<string, string>, isOffered: boolean, at = Date.now()): string {
  const value = (key: string): string => (typed[key] ?? '').trim().slice(0, 140);
  const kind = Object.hasOwn(KINDS, value('kind')) ? value('kind') : refuse(400, 'Choose a kind', { field: 'kind' });
  for (const [key, label] of [
    ['name', 'Denomination'],
    ['issuer', 'Issuer'],
  ])
    if (!value(key!)) refuse(400, `Fill in: ${label}`, { field: key });
  const symbol = value('symbol').toUpperCase() || symbolFrom(database, value('name'));
  if (!/^[A-Z0-9]{2,12}$/.test(symbol)) refuse(400, 'A symbol has 2 to 12 capital letters and digits', { field: 'symbol' });
  if (isSymbolTaken(database, symbol)) refuse(409, `The symbol ${symbol} is taken`, { field: 'symbol' });
  const figure = (field: string, places: number, wanted: string): string => {
    const read = typedFigure(value(field), { places, wanted, field });
    return read > 0n ? decimalText(read) : refuse(400, wanted, { field });
  };
  const units = figure('units', placesOf(kind), 'Enter the units issued, such as 10000');
  const refPrice = figure('refPrice', 4, 'Enter an issue price such as 100.00');
  const debt = isDebt(kind);
  const percentage = (field: string, otherwise: string): string =>
    isPercentage(value(field) || otherwise) ? value(field) || otherwise : refuse(400, `Enter a rate such as 4.25`, { field });
  const day = (field: string): string => (/^\d{4}-\d\d-\d\d$/.test(value(field)) ? value(field) : refuse(400, 'Choose a day', { field }));
  const issued = debt ? day('issueDate') : dayOf(at);
  if (debt && day('maturity') <= dayOf(at)) refuse(400, 'Choose a day to come', { field: 'maturity' });
  if (debt && day('maturity') <= issued) refuse(400, 'Choose a day after “Interest from”', { field: 'maturity' });
  const terms: Terms = {
    name: value('name'),
    issuer: value('issuer'),
    refPrice,
    issued,
    ...Object.fromEntries(
      [
        ...[
          'shortName',
          'isin',
          'cusip',
          'wkn',
          'commonCode',
          'cfi',
          'fisn',
          'network',
          'contract',
          'custodian',
          'depository',
          'registrar',
        ],
        ...['domicile', 'sector', 'legalForm'],
      ]
        .filter(value)
        .map((key) => [key, value(key)]),
    ),
    ...(debt && {
      nominal: figure('nominal', 2, 'Enter a nominal value such as 1000'),
      couponRate: percentage('couponRate', '0'),
      couponsPerYear: [1, 2, 4, 12].find((count) => String(count) === value('couponsPerYear')) ?? 1,
      maturity: day('maturity'),
      redemption: percentage('redemption', '100'),
      dayCount: value('dayCount').replace('30/360', '30E/360') || '30E/360',
    }),
  };
  inOneStep(database, () => {
    listSecurity(database, { symbol, kind, currency: value('currency') || 'USD', units, keeper: CUSTODY, listing: null, terms }, at);
    bookCustody(database, { reference: 'Issue', symbol, source: issuedBy(terms.issuer), destination: CUSTODY, units: decimal(units) }, at);
    if (isOffered) placeOrder(database, CUSTODY, { symbol, side: 'sell', type: 'limit', price: refPrice, qty: units }, at);
  });
  return symbol;
}

const NAMED = 3;

/** Which waiting part staff mean: that of the receiver, else the one of exactly this size. Only a whole one can be handed over. */
function partFor(database: Database, symbol: string, receiver: Person, address: string, units: bigint): DistributedUnits | undefined {
  const waiting = waitingIn(database, symbol);
  const [first] = waiting;
  if (!first) return undefined;
  const register = servicesOf(database).corporateRegister!;
  const holders = [address, receiver.email].map((one) => register.holderAt(first.listing, one)).filter(Boolean);
  const named = searchable(receiver.name);
  const own = waiting.find(({ part }) => holders.includes(part.holder) || searchable(part.name) === named);
  if (own?.units === units) return own.part;
  if (units <= unclaimedUnits(database, symbol)) return undefined;
  const sized = own ? undefined : waiting.find((one) => one.units === units);
  if (sized) return sized.part;
  const whom = waiting.slice(0, NAMED).map((one) => `${one.part.name} (${qty(decimalText(one.units))})`);
  if (waiting.length > NAMED) whom.push(`${waiting.length - NAMED} more`);
  const names = new Intl.ListFormat('en-GB').format(whom);
  return refuse(409, `${symbol} in custody wait for ${names}. Allocate one of these parts whole.`, { field: 'qty' });
}

/** From custody into a holder's securities account, or back. */
export function allocate(database: Database, wish: { symbol: string; email: string; qty: string; back: boolean }, at = Date.now()): void {
  // Whoever has it until now gets what it pays until now.
  noteDebt(database, securityOf(database, wish.symbol), at);
  const { symbol, decimals, status } = securityOf(database, wish.symbol);
  if (status === 'matured') refuse(409, `${symbol} has matured`, { field: 'symbol' });
  const holder = memberBehind(database, wish.email) ?? refuse(404, 'No registered user has this email address', { field: 'email' });
  const units = typedFigure(wish.qty, { places: decimals, wanted: 'Enter a quantity such as 100', field: 'qty' });
  if (units <= 0n) refuse(400, 'Enter a quantity such as 100', { field: 'qty' });
  const [source, destination] = wish.back ? [holder.id, CUSTODY] : [CUSTODY, holder.id];
  const free = freeUnits(database, source, symbol);
  if (units > free)
    refuse(409, `${wish.back ? holder.name : 'The custodial account'} has ${decimalText(free)} ${symbol} free`, { field: 'qty' });
  const part = wish.back ? undefined : partFor(database, symbol, holder, wish.email, units);
  inOneStep(database, () => {
    openSecuritiesAccount(database, holder.id);
    if (!part) return bookCustody(database, { reference: wish.back ? BACK : ALLOCATION, symbol, source, destination, units }, at);
    const { listing } = companyInTrade(database, symbol)!;
    if (part.holder) servicesOf(database).corporateRegister!.handedOver(listing, part.holder, holder.id);
    handOver(database, listing, part, holder.id, at);
  });
}

/** Takes into custody what a registration left with its keeper, if it is still what staff looked at. */
export function bookCorrection(
  database: Database,
  wish: { symbol: string; source: string; snapshot: string; reference: string },
  at = Date.now(),
): void {
  const reference = neededReference(wish.reference);
  const security = securityOf(database, wish.symbol);
  const correction = correctionOf(database, security, new Map(everybody(database).map(({ id, name }) => [id, name])));
  if (correction?.source !== wish.source || correction.snapshot !== wish.snapshot)
    refuse(409, `What ${security.symbol}’s registration holds has changed meanwhile. Look at it again.`);
  bookCustody(
    database,
    { symbol: security.symbol, source: correction.source, destination: CUSTODY, units: decimal(correction.qty), reference },
    at,
  );
}

export const neededReference = (typed: string): string =>
  typed.trim() || refuse(400, 'Write the reference of this booking', { field: 'reference' });
