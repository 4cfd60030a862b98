// A currency's price in US dollars over time.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { select } from '../../parts.ts';
import { cxDrawPriceChart } from '../../price-chart.ts';
import type { MarketChart } from '../../rules/crypto-records.ts';
import { amountText, cryptoCall, timeText } from '../wallet.ts';
import { choiceBar } from './choice-bar.ts';
import { loader } from './loader.ts';

const PERIODS = [
  ['15MIN', '15 min'],
  ['1HRS', '1 hour'],
  ['1DAY', '1 day'],
] as const;

export function marketChart() {
  const pair = select('pair', [], 'BTC');
  pair.className = 'plain-select';
  pair.setAttribute('aria-label', 'Trading currency pair');
  let period = '1HRS';
  const last = h('strong', { class: 'cx-last' }, '—');
  const change = h('span', { class: 'cx-change' });
  const surface = h('canvas', { 'aria-label': 'Market price chart', role: 'img' });
  // On a phone the picture is wider than the screen, and begins with the latest prices.
  const box = h('div', { class: 'cx-surface', tabindex: 0, role: 'group', 'aria-label': 'Prices over time' }, surface);
  const state = h('p', { class: 'quiet', role: 'status' });

  const empty = (): void => {
    cxDrawPriceChart(surface, [], pair.value, 'USD');
    last.textContent = '—';
    change.textContent = '';
    state.textContent = '\u00a0';
  };
  const load = loader(async (isWanted) => {
    const base = pair.value;
    try {
      const { candles } = await cryptoCall<MarketChart>(`market-chart?${new URLSearchParams({ base, quote: 'USD', period })}`);
      if (!isWanted()) return;
      const isFirst = last.textContent === '—';
      cxDrawPriceChart(surface, candles, base, 'USD');
      if (isFirst) box.scrollLeft = box.scrollWidth;
      const [first, latest] = [candles[0], candles.at(-1)];
      last.textContent = latest ? `${amountText(latest.close)} USD` : '—';
      const moved = first && latest ? ((latest.close - first.open) / first.open) * 100 : undefined;
      change.textContent = moved === undefined ? '' : `${moved >= 0 ? '+' : ''}${moved.toFixed(2)}%`;
      change.classList.toggle('is-falling', (moved ?? 0) < 0);
      state.textContent = latest ? `CoinAPI · ${timeText(latest.at)}` : 'No market history returned for this pair.';
    } catch (failure) {
      if (!isWanted()) return;
      empty();
      state.textContent = (failure as Error).message;
    }
  });
  /** Nothing stands under another pair's name. */
  const another = (): void => {
    empty();
    load.run();
  };
  pair.addEventListener('change', another);
  const periods = choiceBar('Chart interval', PERIODS, period, (key) => {
    period = key;
    another();
  });
  return {
    node: h('section', { class: 'cx-chart' }, h('header', {}, h('h3', {}, 'Trading · MetaMask'), pair, periods, last, change), box, state),
    load,
    show(symbols: readonly string[]): void {
      const pairs = [...new Set(['BTC', 'ETH', 'SOL', 'BNB', ...symbols])];
      drawList(pair, pairs, { key: (one) => one, mark: () => '', draw: (one) => h('option', { value: one }, `${one} / USD`) });
    },
  };
}
