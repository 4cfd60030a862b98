// The picture of a security that the bank trades, drawn from the bank's own book alone.
import type { BankingBook, BankingOffer, DailyCandle, FeedTrade, InstrumentFeed } from './records.ts';
import { num } from './values.ts';

export type BankView = Pick<InstrumentFeed, 'trades' | 'candles' | 'summary'>;

/** Without a book, as when it could not be read, the picture is empty. */
export function zuntPortfolioMarket(book?: BankingBook | null): BankView {
  const { offers = [], trades = [] } = book ?? {};
  const side = (wanted: BankingOffer['side'], best: (...prices: number[]) => number) => {
    const own = offers.filter((offer) => offer.side === wanted);
    const price = own.length ? best(...own.map((offer) => num(offer.price))) : null;
    const atBest = own.filter((offer) => num(offer.price) === price);
    return { price, units: atBest.reduce((sum, { quantity, orders }) => sum + num(quantity) * num(orders), 0) };
  };
  const bid = side('BUY', Math.max);
  const ask = side('SELL', Math.min);

  const days = new Map<string, { o: number; h: number; l: number; c: number; v: number }>();
  for (const { executed_at, price, quantity } of trades.toReversed()) {
    const at = num(price);
    const day = days.get(executed_at.slice(0, 10)) ?? { o: at, h: at, l: at, c: at, v: 0 };
    days.set(executed_at.slice(0, 10), { o: day.o, h: Math.max(day.h, at), l: Math.min(day.l, at), c: at, v: day.v + num(quantity) });
  }
  return {
    trades: trades.map(({ executed_at, price, quantity }): FeedTrade => ({ at: executed_at, price, qty: quantity, side: 'buy' })),
    candles: [...days].map(([d, values]): DailyCandle => ({ d, ...values })).sort((one, other) => (one.d < other.d ? -1 : 1)),
    summary: {
      last: trades[0]?.price ?? null,
      bid: bid.price,
      ask: ask.price,
      bidQty: bid.units,
      askQty: ask.units,
      volume: trades.reduce((sum, { quantity }) => sum + num(quantity), 0),
    },
  };
}
