// One refresh of the trading screen, beside drawing all of it anew.
import { bindBook } from '#exchange/book.ts';
import { bindInstrument, renderInstrument } from '#exchange/instrument.ts';
import type { InstrumentFeed } from '#exchange/rules/records.ts';
import { begin, state } from '#exchange/state.ts';
import sheet from '../client/exchange/exchange.css?inline';
import markup from '../pages/exchange/index.html?raw';
import { type Comparison, middle } from './timing.ts';

const LEVELS = 10;

/** A full screen, `step` refreshes after the first. */
function feed(step: number): InstrumentFeed {
  // Steps of 0.05 around 80: place 1 gives 80.05, place -1 gives 79.95.
  const price = (place: number): string => (80 + place / 20).toFixed(2);
  // Bids run down from 79.95 to 79.50 and asks up from 80.05 to 80.50, the best price first.
  // Quantities stay between 100 and 999 and change with `step`: the first level has 100 at step 0
  // and 111 at step 1.
  const levels = (way: number) =>
    Array.from({ length: LEVELS }, (_, place) => ({
      price: price(way * (place + 1)),
      qty: String(100 + ((place * 37 + step * 11) % 900)),
    }));
  // Newest first, nine seconds apart. Every value depends on `step - place` alone, so a refresh
  // puts one new trade on top and moves the others down by one. Adding 600 keeps the remainder
  // from being negative, as `step - place` goes down to -599.
  const trades = Array.from({ length: 600 }, (_, place) => ({
    at: new Date(1.78e12 + (step - place) * 9000).toISOString(),
    price: price((step - place) % 7),
    qty: String(1 + ((step - place + 600) % 50)),
    side: (step - place) % 2 ? ('buy' as const) : ('sell' as const),
  }));
  const candles = Array.from({ length: 250 }, (_, place) => {
    // Each candle closes where the next one opens. `step` plays no part, so the candles are the
    // same in every refresh.
    const [o, c] = [80 + Math.sin(place / 9) * 5, 80 + Math.sin((place + 1) / 9) * 5];
    return {
      d: new Date(1.76e12 + place * 864e5).toISOString().slice(0, 10),
      o,
      c,
      h: Math.max(o, c) + 1,
      l: Math.min(o, c) - 1,
      v: 1000 + place,
    };
  });
  return {
    instrument: {
      symbol: 'OSTR',
      kind: 'share',
      status: 'listed',
      currency: 'CHF',
      name: 'Ostrelund',
      issuer: 'Ostrelund PLC',
      units: 5e6,
    },
    summary: { last: price(step % 5), change: 1, changePct: 1, bid: price(-1), bidQty: step },
    book: { bids: levels(-1), asks: levels(1) },
    trades,
    candles,
    actions: [],
  };
}

/**
 * Puts the sheet and the page's `main` into an emptied body, so the next render starts from
 * untouched markup.
 */
function fresh(): void {
  const page = new DOMParser().parseFromString(markup, 'text/html');
  document.body.replaceChildren(Object.assign(document.createElement('style'), { textContent: sheet }), page.querySelector('main')!);
}

export function tradingScreen(): Comparison {
  begin({});
  state.symbol = 'OSTR';
  fresh();
  bindInstrument();
  bindBook();
  const time = (before: () => void): number =>
    middle(
      Array.from({ length: 15 }, (_, step) => {
        // Set before the clock starts, so making up the data is not measured.
        state.data = feed(step);
        const began = performance.now();
        before();
        renderInstrument();
        // Reading the height makes the browser lay out the page now, within the measured time.
        void document.body.offsetHeight;
        return performance.now() - began;
      }),
    );
  // Measured before the yardstick, while the elements bound above are still in place: `fresh`
  // replaces them on every step.
  const ours = time(() => {});
  return { name: 'one refresh of a full trading screen', ours, yardstick: time(fresh), against: 'drawing it anew' };
}
