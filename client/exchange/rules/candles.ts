// Candles from a security's days and trades, and where each part of their chart stands.
import type { InstrumentFeed } from './records.ts';
import { num } from './values.ts';

export interface ChartCandle {
  /** When it begins, in milliseconds. */
  t: number;
  o: number;
  h: number;
  l: number;
  c: number;
  v: number;
}
const INTERVALS = { '1m': 60_000, '15m': 900_000, '1h': 3_600_000 };
export type Interval = keyof typeof INTERVALS | '1D';

export function candlesOf(feed: Pick<InstrumentFeed, 'candles' | 'trades'> | undefined, interval: Interval): ChartCandle[] {
  if (!feed) return [];
  if (interval === '1D') {
    return feed.candles.map(({ d, o, h, l, c, v }) => ({ t: Date.parse(d), o: num(o), h: num(h), l: num(l), c: num(c), v: num(v) }));
  }
  const size = INTERVALS[interval];
  const buckets = new Map<number, ChartCandle>();
  for (const trade of feed.trades.toReversed()) {
    const t = Math.floor(Date.parse(trade.at) / size) * size;
    const price = num(trade.price);
    const candle = buckets.get(t);
    if (!candle) {
      buckets.set(t, { t, o: price, h: price, l: price, c: price, v: num(trade.qty) });
      continue;
    }
    candle.h = Math.max(candle.h, price);
    candle.l = Math.min(candle.l, price);
    candle.c = price;
    candle.v += num(trade.qty);
  }
  return [...buckets.values()].sort((one, other) => one.t - other.t);
}

export const CHART = { width: 600, height: 320, right: 66, bottom: 22, top: 10, tag: 18, label: 24 };
const FEWEST_SLOTS = 40;
const LABEL_ROOM = 16;

interface Shapes {
  wicks: string;
  bodies: string;
  volumes: string;
}
export interface ChartLayout {
  width: number;
  height: number;
  plot: number;
  slot: number;
  shown: ChartCandle[];
  low: number;
  high: number;
  /** A line of the last price runs through the labels near it. */
  grid: { y: number; label: string }[];
  rising: Shapes;
  falling: Shapes;
  last?: { y: number; label: string };
  times: { x: number; t: number }[];
}

const round = (value: number): number => Math.round(value * 10) / 10;
const box = (x: number, y: number, width: number, height: number): string =>
  `M${round(x)} ${round(y)}h${round(width)}v${round(height)}h${round(-width)}z`;

/** The range of prices that the chart spans, with room above and below. */
export function priceRange(candles: readonly ChartCandle[], last: number): { low: number; high: number } {
  let low = candles.reduce((least, { l }) => Math.min(least, l), last || Number.POSITIVE_INFINITY);
  let high = candles.reduce((most, { h }) => Math.max(most, h), last || Number.NEGATIVE_INFINITY);
  if (!Number.isFinite(low) || !Number.isFinite(high)) [low, high] = [0, 1];
  if (low === high) [low, high] = [low - (Math.abs(low) * 0.02 || 1), high + (Math.abs(high) * 0.02 || 1)];
  const room = 0.08 * (high - low);
  return { low: low - room, high: high + room };
}

export function chartLayout(candles: readonly ChartCandle[], last: number, size: { width: number; height: number }): ChartLayout {
  const width = size.width || CHART.width;
  const height = size.height || CHART.height;
  const plot = width - CHART.right;
  const volumeBand = Math.round(0.2 * (height - CHART.bottom - CHART.top));
  const priceArea = height - CHART.bottom - CHART.top - volumeBand - 6;
  const slot = Math.min(16, Math.max(5, plot / Math.max(candles.length, FEWEST_SLOTS)));
  const shown = candles.slice(-Math.max(1, Math.floor(plot / slot)));
  const { low, high } = priceRange(shown, last);
  const yOf = (price: number): number => CHART.top + ((high - price) / (high - low)) * priceArea;
  const xOf = (index: number): number => plot - (shown.length - index - 0.5) * slot;

  const rising: Shapes = { wicks: '', bodies: '', volumes: '' };
  const falling: Shapes = { wicks: '', bodies: '', volumes: '' };
  const candleWidth = Math.max(2, 0.62 * slot);
  const mostVolume = shown.reduce((most, { v }) => Math.max(most, v), 1);
  shown.forEach(({ o, h, l, c, v }, index) => {
    const shapes = c >= o ? rising : falling;
    const x = xOf(index);
    const top = yOf(Math.max(o, c));
    const bar = Math.max(1, (v / mostVolume) * volumeBand);
    shapes.wicks += `M${round(x)} ${round(yOf(h))}V${round(yOf(l))}`;
    shapes.bodies += box(x - candleWidth / 2, top, candleWidth, Math.max(1, yOf(Math.min(o, c)) - top));
    shapes.volumes += box(x - candleWidth / 2, height - CHART.bottom - bar, candleWidth, bar);
  });

  // Prices of a few cents would all be called the same.
  const places = high - low < 0.1 ? 4 : 2;
  const lastY = last ? yOf(last) : undefined;
  // Of a young security few candles stand close together, and their times would lie over each other.
  const room = 2 * CHART.label;
  const ticks = Math.min(5, shown.length, 1 + Math.floor(((shown.length - 1) * slot) / room));
  const tickIndex = (tick: number): number => (ticks === 1 ? shown.length - 1 : Math.round(((shown.length - 1) * tick) / (ticks - 1)));
  return {
    width,
    height,
    plot,
    slot,
    shown,
    low,
    high,
    grid: [0, 1, 2, 3, 4].map((step) => {
      const price = low + ((high - low) * step) / 4;
      const y = round(yOf(price));
      return { y, label: lastY !== undefined && Math.abs(y - lastY) < LABEL_ROOM ? '' : price.toFixed(places) };
    }),
    rising,
    falling,
    ...(lastY !== undefined && { last: { y: round(lastY), label: last.toFixed(places) } }),
    times: Array.from({ length: ticks }, (_, tick) => {
      const index = tickIndex(tick);
      return { x: round(Math.max(0, xOf(index) - CHART.label)), t: shown[index]!.t };
    }),
  };
}

/** The candle over which a pointer stands, at so many units from the left. */
export const candleAt = ({ shown, plot, slot }: ChartLayout, x: number): ChartCandle | undefined =>
  shown[shown.length - 1 - Math.floor((plot - x) / slot)];
