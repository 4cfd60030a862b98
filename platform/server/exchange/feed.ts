// Everything that the exchange publishes about one security.
import { decimal, decimalText, ONE, roundTo } from '#exchange/rules/decimal.ts';
import type { BankingBook, BookLevel, CorporateAction, InstrumentFeed, MarketSummary, Side } from '#exchange/rules/records.ts';
import { type Database, rows } from '../base/data/database.ts';
import { couponPeriod } from './interest.ts';
import {
  accruedOn,
  candleOf,
  changeInPercent,
  dayOf,
  daysOf,
  instrumentOf,
  isDebt,
  priceOf,
  priceText,
  type Security,
  securityOf,
  worthOf,
} from './securities.ts';

const LEVELS = 10;
/** Candles of an hour are made of them, so they reach back for some days. */
const TRADES = 600;
const BANK_TRADES = 100;
const AVERAGED_DAYS = 30;

const sumOf = (texts: readonly { remaining: string }[]): bigint => texts.reduce((sum, { remaining }) => sum + decimal(remaining), 0n);

function levelsOf(database: Database, symbol: string, side: Side): BookLevel[] {
  const orders = rows<{ price: number; remaining: string }>(
    database,
    `select price, remaining from exchange_orders where symbol = ?1 and side = ?2 and status = 'open'
       and price in (select distinct price from exchange_orders where symbol = ?1 and side = ?2 and status = 'open'
                     order by price ${side === 'buy' ? 'desc' : 'asc'} limit ${LEVELS})
     order by price ${side === 'buy' ? 'desc' : 'asc'}`,
    symbol,
    side,
  );
  return [...new Set(orders.map(({ price }) => price))].map((price) => ({
    price: priceText(price),
    qty: decimalText(sumOf(orders.filter((order) => order.price === price))),
  }));
}

interface Trade {
  at: number;
  price: number;
  units: string;
  side: Side;
}
const tradesOf = (database: Database, symbol: string, most: number): Trade[] =>
  rows(database, 'select at, price, units, side from exchange_trades where symbol = ? order by no desc limit ?', symbol, most);

function summaryOf(database: Database, security: Security, book: InstrumentFeed['book'], now: number): MarketSummary {
  const { symbol, last, terms, units } = security;
  const days = daysOf(database, symbol);
  const [latest, before] = [days.at(-1), days.at(-2)];
  const averaged = days.slice(-AVERAGED_DAYS - 1, -1);
  const volume = averaged.reduce((sum, { v }) => sum + decimal(v), 0n);
  const price = last === null ? undefined : priceOf(last);
  const summary: MarketSummary = {
    last: last === null ? '' : priceText(last),
    prevClose: before ? priceText(before.c) : '',
    change: last !== null && before ? decimalText(priceOf(last - before.c), 2) : '',
    changePct: changeInPercent(last, before?.c),
    open: latest ? priceText(latest.o) : '',
    bid: book.bids[0]?.price ?? '',
    bidQty: book.bids[0]?.qty ?? '',
    ask: book.asks[0]?.price ?? '',
    askQty: book.asks[0]?.qty ?? '',
    dayLow: latest ? priceText(latest.l) : '',
    dayHigh: latest ? priceText(latest.h) : '',
    yearLow: days.length ? priceText(Math.min(...days.map(({ l }) => l))) : '',
    yearHigh: days.length ? priceText(Math.max(...days.map(({ h }) => h))) : '',
    volume: latest?.v ?? '0',
    avgVolume: averaged.length ? decimalText(roundTo(volume / BigInt(averaged.length), 0)) : '',
    marketCap: price === undefined ? '' : decimalText(roundTo(worthOf(security, price, decimal(units)), 2), 2),
  };
  if (isDebt(security.kind)) {
    const coupon = decimal(terms.couponRate || '0');
    return {
      ...summary,
      accrued: decimalText(accruedOn(security, now), 2),
      nextCoupon: couponPeriod(terms, dayOf(now))?.next ?? '',
      currentYield: price && coupon ? decimalText(roundTo((coupon * 100n * ONE) / price, 2), 2) : '',
    };
  }
  const dividend = decimal(terms.dividend || '0');
  return {
    ...summary,
    dividend: terms.dividend ?? '',
    dividendYield: price && dividend ? decimalText(roundTo((dividend * 100n * ONE) / price, 2), 2) : '',
    exDividend: terms.exDividend ?? '',
  };
}

export function feedOf(database: Database, symbol: string, now = Date.now()): InstrumentFeed {
  const security = securityOf(database, symbol);
  const book = { bids: levelsOf(database, symbol, 'buy'), asks: levelsOf(database, symbol, 'sell') };
  return {
    instrument: instrumentOf(security),
    summary: summaryOf(database, security, book, now),
    book,
    trades: tradesOf(database, symbol, TRADES).map(({ at, price, units, side }) => ({
      at: new Date(at).toISOString(),
      price: priceText(price),
      qty: units,
      side,
    })),
    candles: daysOf(database, symbol).map(candleOf),
    actions: rows<CorporateAction>(database, 'select kind, date, status from exchange_actions where symbol = ? order by no', symbol),
  };
}

/**
 * The same book as the bank shows it to its customers: orders of one size at one price stand together. The dearest come first, so that
 * the best of both sides meet in the middle.
 */
export function bankingBookOf(database: Database, symbol: string): BankingBook {
  securityOf(database, symbol);
  const offers = rows<{ side: Side; price: number; quantity: string; orders: number }>(
    database,
    `select side, price, remaining as quantity, count(*) as orders from exchange_orders where symbol = ? and status = 'open'
     group by side, price, remaining order by side, price desc`,
    symbol,
  );
  return {
    offers: offers.map(({ side, price, ...offer }) => ({ side: side === 'buy' ? 'BUY' : 'SELL', price: priceText(price), ...offer })),
    trades: tradesOf(database, symbol, BANK_TRADES).map(({ at, price, units }) => ({
      executed_at: new Date(at).toISOString(),
      price: priceText(price),
      quantity: units,
    })),
  };
}
