// The market price of a coin, as candles.
import { localFormat } from '#page/rules/local-format.ts';
import { CHART, type CryptoCandle, candleLayout } from './rules/candle-layout.ts';

const GRID = '#e9e9ed';
const LABEL = '#67676f';
const RISING = '#258348';
const FALLING = '#b20829';
const LAST_PRICE = '#ad1230';

const MOST_PLACES = 6;
/** With no more places than tell the lines of the scale apart. */
function priceFormat([lowest, next]: readonly { value: number }[]): Intl.NumberFormat {
  const places = 1 - Math.floor(Math.log10(next!.value - lowest!.value));
  return new Intl.NumberFormat('en-US', { maximumFractionDigits: Math.min(MOST_PLACES, Math.max(0, places)) });
}
const time = localFormat(undefined, { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit' });

export function cxDrawPriceChart(surface: HTMLCanvasElement, candles: readonly CryptoCandle[], base: string, quote: string): void {
  const pen = surface.getContext('2d');
  if (!pen) return;
  surface.width = CHART.width;
  surface.height = CHART.height;
  surface.setAttribute('aria-label', `${base} / ${quote} market OHLC chart · ${candles.length} provider periods`);
  const chart = candleLayout(candles);
  if (!chart) return;
  const right = CHART.width - CHART.right;
  const line = (colour: string, x1: number, y1: number, x2: number, y2: number): void => {
    pen.strokeStyle = colour;
    pen.beginPath();
    pen.moveTo(x1, y1);
    pen.lineTo(x2, y2);
    pen.stroke();
  };

  pen.lineWidth = 1;
  pen.font = '12px Arial';
  pen.textBaseline = 'middle';
  const price = priceFormat(chart.scale);
  for (const { value, y } of chart.scale) {
    line(GRID, CHART.left, y, right, y);
    pen.fillStyle = LABEL;
    pen.fillText(price.format(value), right + 10, y);
  }
  for (let from = 0, to = 0; from < chart.candles.length; from = to) {
    const { isRising } = chart.candles[from]!;
    // Those of one colour that follow each other are drawn at once.
    while (chart.candles[to]?.isRising === isRising) to += 1;
    const alike = chart.candles.slice(from, to);
    pen.strokeStyle = pen.fillStyle = isRising ? RISING : FALLING;
    pen.beginPath();
    for (const { x, high, low } of alike) {
      pen.moveTo(x, high);
      pen.lineTo(x, low);
    }
    pen.stroke();
    for (const { x, top, height, width } of alike) pen.fillRect(x - width / 2, top, width, height);
  }
  pen.setLineDash([3, 4]);
  line(LAST_PRICE, CHART.left, chart.last, right, chart.last);
  pen.setLineDash([]);
  pen.fillStyle = LABEL;
  pen.textBaseline = 'top';
  for (const { at, x } of chart.times) pen.fillText(time.format(new Date(at)), x, CHART.height - CHART.bottom + 10);
}
