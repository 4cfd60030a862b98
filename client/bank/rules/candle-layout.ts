// Where the parts of a price chart stand, in pixels.

export interface CryptoCandle {
  /** The candle's time as text. */
  at: string;
  open: number;
  high: number;
  low: number;
  close: number;
}

interface Candle {
  x: number;
  high: number;
  low: number;
  top: number;
  height: number;
  width: number;
  isRising: boolean;
}

interface CandleLayout {
  scale: { value: number; y: number }[];
  candles: Candle[];
  last: number;
  times: { at: string; x: number }[];
}

export const CHART = { width: 900, height: 300, left: 12, right: 92, top: 20, bottom: 30 };
const PLOT = { width: CHART.width - CHART.left - CHART.right, height: CHART.height - CHART.top - CHART.bottom };
const STEPS = 5;

/** Nothing without candles. */
export function candleLayout(candles: readonly CryptoCandle[]): CandleLayout | undefined {
  const last = candles.at(-1);
  if (!last) return undefined;
  const least = candles.reduce((low, candle) => Math.min(low, candle.low), Number.POSITIVE_INFINITY);
  const greatest = candles.reduce((high, candle) => Math.max(high, candle.high), Number.NEGATIVE_INFINITY);
  const margin = 0.12 * (greatest - least || greatest * 0.01);
  const low = least - margin;
  const high = greatest + margin;
  const y = (price: number): number => CHART.top + ((high - price) / (high - low)) * PLOT.height;

  const step = PLOT.width / Math.max(candles.length, 2);
  const start = Date.parse(candles[0]!.at);
  const span = Date.parse(last.at) - start;
  const x = ({ at }: CryptoCandle): number => CHART.left + step / 2 + (span ? (Date.parse(at) - start) / span : 0) * (PLOT.width - step);

  const labelled = [...new Set([0, Math.floor((candles.length - 1) / 2), candles.length - 1])].map((place) => candles[place]!);
  return {
    scale: Array.from({ length: STEPS + 1 }, (_, at) => low + ((high - low) * at) / STEPS).map((value) => ({ value, y: y(value) })),
    candles: candles.map((candle) => {
      const top = y(Math.max(candle.open, candle.close));
      return {
        x: x(candle),
        high: y(candle.high),
        low: y(candle.low),
        top,
        height: Math.max(1, y(Math.min(candle.open, candle.close)) - top),
        width: Math.max(2, Math.min(10, 0.6 * step)),
        isRising: candle.close >= candle.open,
      };
    }),
    last: y(last.close),
    times: labelled.map((candle) => ({ at: candle.at, x: Math.min(708, Math.max(CHART.left, x(candle) - 32)) })),
  };
}
