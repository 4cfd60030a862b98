// The trading workspace: markets outside, a clock, and which exchange is open now.
import { pageData } from '#page/page-data.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { exchangeOpen, type MarketTab, type TradingData } from '../rules/exchange-hours.ts';
import { mountTvWidget, provider } from './widget.ts';
import './trading.css';

const find = (selector: string): HTMLElement | null => document.querySelector(selector);
const all = (selector: string): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(selector)];

let data: TradingData | undefined;
let screen: HTMLElement | null = null;
let isLarge = false;

const overviewConfig = (tabs: readonly MarketTab[]) => ({
  colorTheme: 'dark',
  dateRange: '1D',
  showChart: true,
  locale: 'en',
  width: '100%',
  height: '100%',
  isTransparent: true,
  showSymbolLogo: true,
  showFloatingTooltip: true,
  plotLineColorGrowing: 'rgba(46,204,113,1)',
  plotLineColorFalling: 'rgba(226,102,94,1)',
  tabs: tabs.map(({ title, symbols }) => ({ title, originalTitle: title, symbols })),
});

function mountTradingScreen(): void {
  if (!data) return;
  const { tape, watchlist, crypto } = data;
  mountTvWidget(find('#exTsTape'), 'ticker-tape', {
    symbols: tape,
    showSymbolLogo: true,
    isTransparent: true,
    displayMode: 'adaptive',
    colorTheme: 'dark',
    locale: 'en',
  });
  mountTvWidget(find('#exTsChart'), 'advanced-chart', {
    autosize: true,
    symbol: watchlist[0],
    interval: '60',
    timezone: 'Etc/UTC',
    theme: 'dark',
    style: '1',
    locale: 'en',
    backgroundColor: '#0b1015',
    allow_symbol_change: true,
    watchlist,
    details: true,
    hotlist: true,
    withdateranges: true,
    calendar: false,
    support_host: provider().home,
  });
  mountTvWidget(find('#exTsCrypto'), 'market-overview', overviewConfig(crypto));
}

function showTradingView(view: string): void {
  const isMarkets = view === 'markets';
  for (const button of all('[data-ts-view]')) button.ariaPressed = String(button.dataset.tsView === view);
  const [chart, markets] = [find('#exTsChart'), find('#exTsMarkets')];
  if (chart) chart.hidden = isMarkets;
  if (markets) markets.hidden = !isMarkets;
  // The widget takes its size from its box, which has none before.
  if (isMarkets && data) mountTvWidget(markets, 'market-overview', overviewConfig(data.markets));
}

function tick(): void {
  const now = new Date();
  const clock = find('#exTsClock');
  if (clock) clock.textContent = `${now.toISOString().slice(11, 19)} UTC`;
  for (const exchange of data?.exchanges ?? []) {
    const chip = find(`.ex-ts-chip[data-exchange="${CSS.escape(exchange.key)}"]`);
    if (!chip) continue;
    const isOpen = exchangeOpen(exchange, now);
    chip.classList.toggle('is-open', isOpen);
    chip.classList.toggle('is-closed', !isOpen);
    const label = chip.querySelector('em');
    const words = exchange.always ? 'OPEN 24/7' : isOpen ? 'OPEN' : 'CLOSED';
    if (label && label.textContent !== words) label.textContent = words;
  }
}

function mountWhenNear(near: Element): void {
  if (typeof IntersectionObserver !== 'function') {
    mountTradingScreen();
    return;
  }
  const observer = new IntersectionObserver(
    (entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      mountTradingScreen();
    },
    { rootMargin: '400px 0px' },
  );
  observer.observe(near);
}

const HEADS = ['#exTsTape', '.ex-ts-head', '#exTsChips', '.ex-ts-screen-head'];
function measureHeads(): void {
  if (!screen || !isLarge) return;
  const heights = HEADS.map((head) => screen!.querySelector<HTMLElement>(head)?.offsetHeight ?? 0);
  screen.style.setProperty('--ex-ts-top', `${heights.reduce((sum, height) => sum + height, 2)}px`);
}

const backFromLarge = stepWhileOpen(() => setLarge(false));

async function setLarge(large: boolean): Promise<void> {
  if (!screen || large === isLarge) return;
  isLarge = large;
  backFromLarge(large);
  screen.classList.toggle('is-full', large);
  document.documentElement.classList.toggle('ex-ts-full-on', large);
  for (const button of all('[data-ts-size]')) button.ariaPressed = String((button.dataset.tsSize === 'large') === large);
  if (!large) {
    if (document.fullscreenElement === screen) await document.exitFullscreen().catch(() => {});
    screen.scrollIntoView({ block: 'start' });
    return;
  }
  mountTradingScreen();
  measureHeads();
  screen.scrollTop = 0;
  if (!document.fullscreenEnabled || document.fullscreenElement) return;
  const entered = screen.requestFullscreen({ navigationUI: 'hide' });
  // Where it is refused, the workspace still fills the page. Its person may have gone back before it is granted.
  await entered.then(() => (isLarge ? measureHeads() : document.exitFullscreen())).catch(() => {});
}

export function startTrading(): void {
  data = pageData<{ EX_TRADING: TradingData }>().EX_TRADING;
  screen = find('#exTradingScreen');
  for (const button of all('[data-ts-view]')) button.addEventListener('click', () => showTradingView(button.dataset.tsView!));
  if (!screen) return;
  tick();
  setInterval(tick, 1000);
  mountWhenNear(screen);
  screen.addEventListener('click', ({ target }) => {
    const size = (target as Element).closest<HTMLElement>('[data-ts-size]')?.dataset.tsSize;
    if (size) void setLarge(size === 'large');
  });
  document.addEventListener('fullscreenchange', () => !document.fullscreenElement && void setLarge(false));
  document.addEventListener('keydown', ({ key }) => key === 'Escape' && void setLarge(false));
  addEventListener('resize', onceAFrame(measureHeads));
}
