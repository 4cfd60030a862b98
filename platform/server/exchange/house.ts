// The house book: securities that the bank's staff define, and the common custodial account, from which units pass to holders and back.
import { decimal, decimalText } from '#exchange/rules/decimal.ts';
import type { HouseBook, LedgerEntry } from '#exchange/rules/house-records.ts';
import { type Database, inOneStep, rows, run } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { everybody, personAt } from '../base/sessions.ts';
import { isSymbolTaken } from './listings.ts';
import { openSecuritiesAccount } from './members.ts';
import { placeOrder } from './orders.ts';
import {
  allSecurities,
  assetClass,
  dayOf,
  isDebt,
  KINDS,
  listSecurity,
  placesOf,
  priceText,
  securityOf,
  type Terms,
} from './securities.ts';
import { allTickets } from './tickets.ts';
import { typedFigure } from './typed.ts';
import { addUnits, freeUnits, unitsOf } from './wallets.ts';

/** Holds what the house keeps for everybody. */
const CUSTODY = 'house:custody';
const ACCOUNT = 'S-000001';
const SHOWN = 200;

export const houseTables = `
  create table custody_journal (no integer primary key autoincrement, at integer not null, reference text not null, symbol text not null,
    source text not null, destination text not null, quantity text not null);`;

interface Entry {
  no: number;
  at: number;
  reference: string;
  symbol: string;
  source: string;
  destination: string;
  quantity: string;
}
const ISSUE = 'issue';

function note(database: Database, entry: Omit<Entry, 'no' | 'at'>, at: number): void {
  const { reference, symbol, source, destination, quantity } = entry;
  run(
    database,
    'insert into custody_journal (at, reference, symbol, source, destination, quantity) values (?, ?, ?, ?, ?, ?)',
    at,
    reference,
    symbol,
    source,
    destination,
    quantity,
  );
}

export function houseBook(database: Database, listed?: string): HouseBook {
  const people = new Map(everybody(database).map(({ id, name }) => [id, name]));
  const nameOf = (id: string): string => (id === CUSTODY ? 'Common custodial account' : id === ISSUE ? 'Issue' : (people.get(id) ?? id));
  const securities = allSecurities(database);
  const held = new Map<string, { holders: number; units: bigint }>();
  for (const { owner, symbol, units } of rows<{ owner: string; symbol: string; units: string }>(
    database,
    "select owner, symbol, units from exchange_holdings where units <> '0'",
  )) {
    if (owner === CUSTODY) continue;
    const sum = held.get(symbol) ?? { holders: 0, units: 0n };
    held.set(symbol, { holders: sum.holders + 1, units: sum.units + decimal(units) });
  }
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
      status,
      last: last === null ? '' : priceText(last),
      refPrice: terms.refPrice ?? '',
      units,
      holders: held.get(symbol)?.holders ?? 0,
    })),
    tickets: allTickets(database),
    custody: {
      account: ACCOUNT,
      positions: securities
        .filter(({ symbol }) => unitsOf(database, CUSTODY, symbol) > 0n)
        .map(({ symbol, terms }) => ({
          account: ACCOUNT,
          symbol,
          shortName: terms.shortName ?? terms.name,
          isin: terms.isin ?? '',
          cusip: terms.cusip ?? '',
          qty: decimalText(unitsOf(database, CUSTODY, symbol)),
          available: decimalText(freeUnits(database, CUSTODY, symbol)),
        })),
      allocations: entries
        .filter(({ source }) => source !== ISSUE)
        .map(({ at, symbol, source, destination, quantity }) => ({
          at: timeText(at),
          symbol,
          shortName: securities.find((one) => one.symbol === symbol)?.terms.shortName ?? symbol,
          holder: nameOf(destination === CUSTODY ? source : destination),
          qty: quantity,
          back: destination === CUSTODY,
        })),
    },
    custodyLedger: {
      assets: securities.map(({ symbol, units, terms }) => {
        const custody = unitsOf(database, CUSTODY, symbol);
        const allocated = held.get(symbol)?.units ?? 0n;
        return {
          symbol,
          issuer: terms.issuer,
          issued: units,
          custody: decimalText(custody),
          allocated: decimalText(allocated),
          difference: decimalText(decimal(units) - custody - allocated),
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
  const day = (field: string): string => (/^\d{4}-\d\d-\d\d$/.test(value(field)) ? value(field) : refuse(400, 'Choose a day', { field }));
  const terms: Terms = {
    name: value('name'),
    issuer: value('issuer'),
    refPrice,
    issued: debt ? day('issueDate') : dayOf(at),
    ...Object.fromEntries(
      ['shortName', 'isin', 'cusip', 'cfi', 'network', 'contract', 'domicile', 'sector'].filter(value).map((key) => [key, value(key)]),
    ),
    ...(debt && {
      nominal: figure('nominal', 2, 'Enter a nominal value such as 1000'),
      couponRate: value('couponRate') || '0',
      couponsPerYear: Number(value('couponsPerYear')) || 1,
      maturity: day('maturity'),
      redemption: value('redemption') || '100',
      dayCount: value('dayCount').replace('30/360', '30E/360') || '30E/360',
    }),
  };
  inOneStep(database, () => {
    listSecurity(database, { symbol, kind, currency: value('currency') || 'USD', units, keeper: CUSTODY, listing: null, terms }, at);
    addUnits(database, CUSTODY, symbol, decimal(units));
    note(database, { reference: 'Issue', symbol, source: ISSUE, destination: CUSTODY, quantity: units }, at);
    if (isOffered) placeOrder(database, CUSTODY, { symbol, side: 'sell', type: 'limit', price: refPrice, qty: units }, at);
  });
  return symbol;
}

/** From custody into a holder's securities account, or back. */
export function allocate(database: Database, wish: { symbol: string; email: string; qty: string; back: boolean }, at = Date.now()): void {
  const { symbol, decimals } = securityOf(database, wish.symbol);
  const holder = personAt(database, wish.email) ?? refuse(404, 'No registered user has this email address', { field: 'email' });
  const units = typedFigure(wish.qty, { places: decimals, wanted: 'Enter a quantity such as 100', field: 'qty' });
  if (units <= 0n) refuse(400, 'Enter a quantity such as 100', { field: 'qty' });
  const [source, destination] = wish.back ? [holder.id, CUSTODY] : [CUSTODY, holder.id];
  const free = freeUnits(database, source, symbol);
  if (units > free)
    refuse(409, `${wish.back ? holder.name : 'The custodial account'} has ${decimalText(free)} ${symbol} free`, { field: 'qty' });
  inOneStep(database, () => {
    openSecuritiesAccount(database, holder.id);
    addUnits(database, source, symbol, -units);
    addUnits(database, destination, symbol, units);
    note(database, { reference: wish.back ? 'Booked back' : 'Allocation', symbol, source, destination, quantity: decimalText(units) }, at);
  });
}
