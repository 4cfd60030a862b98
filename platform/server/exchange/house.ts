// The house book: securities that the bank's staff define, and the common custodial account, from which units pass to holders and back.
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { CustodyCorrection, HouseBook, LedgerEntry } from '#exchange/rules/house-records.ts';
import { type Database, inOneStep, rows } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { everybody } from '../base/sessions.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { bookCustody, CUSTODY, CUSTODY_ACCOUNT, issuedBy, issuerIn } from './custody.ts';
import { isPercentage, isSymbolTaken, sharedOut } from './listings.ts';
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

/**
 * What the registration of a security left with whoever keeps its record: registered issues lie in custody. What is on offer stays there,
 * and of a company's shares only those come into custody that are somebody else's.
 */
function correctionOf(
  database: Database,
  { symbol, keeper, listing }: Security,
  people: Map<string, string>,
): CustodyCorrection | undefined {
  const name = people.get(keeper);
  if (!name) return undefined;
  const free = freeUnits(database, keeper, symbol);
  const company = sharedOut(database, listing);
  const missing = company && company.waiting - unitsOf(database, CUSTODY, symbol);
  const left = company ? free - company.keepers : free;
  const units = missing !== undefined && missing < left ? missing : left;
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
  const names = new Map(securities.map(({ symbol, terms }) => [symbol, terms.shortName ?? terms.name]));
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
          available: decimalText(freeUnits(database, CUSTODY, symbol)),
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
  const terms: Terms = {
    name: value('name'),
    issuer: value('issuer'),
    refPrice,
    issued: debt ? day('issueDate') : dayOf(at),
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

/** From custody into a holder's securities account, or back. */
export function allocate(database: Database, wish: { symbol: string; email: string; qty: string; back: boolean }, at = Date.now()): void {
  const { symbol, decimals, status } = securityOf(database, wish.symbol);
  if (status === 'matured') refuse(409, `${symbol} has matured`, { field: 'symbol' });
  const holder = memberBehind(database, wish.email) ?? refuse(404, 'No registered user has this email address', { field: 'email' });
  const units = typedFigure(wish.qty, { places: decimals, wanted: 'Enter a quantity such as 100', field: 'qty' });
  if (units <= 0n) refuse(400, 'Enter a quantity such as 100', { field: 'qty' });
  const [source, destination] = wish.back ? [holder.id, CUSTODY] : [CUSTODY, holder.id];
  const free = freeUnits(database, source, symbol);
  if (units > free)
    refuse(409, `${wish.back ? holder.name : 'The custodial account'} has ${decimalText(free)} ${symbol} free`, { field: 'qty' });
  inOneStep(database, () => {
    openSecuritiesAccount(database, holder.id);
    bookCustody(database, { reference: wish.back ? BACK : 'Allocation', symbol, source, destination, units }, at);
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
