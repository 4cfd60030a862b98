import { cxDrawPriceChart } from '#bank/price-chart.ts';
import type { CryptoCandle } from '#bank/rules/candle-layout.ts';
import { h } from '#ui/h.ts';
import { type Comparison, middleOf } from './timing.ts';

/** One picture of a coin's price, however long its history. */
export function priceChart(): Comparison {
  const surface = h('canvas');
  document.body.replaceChildren(surface);
  const candles = (count: number): CryptoCandle[] =>
    Array.from({ length: count }, (_, place) => {
      const open = 95_000 + 900 * Math.sin(place / 40);
      const close = 95_000 + 900 * Math.sin((place + 1) / 40);
      return {
        at: new Date(place * 900_000).toISOString(),
        open,
        close,
        high: Math.max(open, close) + 60,
        low: Math.min(open, close) - 60,
      };
    });
  const time = (count: number): number => {
    const history = candles(count);
    return middleOf(() => cxDrawPriceChart(surface, history, 'BTC', 'USD'));
  };
  return { name: 'a chart of 10,000 candles', ours: time(10_000), yardstick: time(60), against: 'of 60' };
}
