// The reference markets of the Chart tab. The bond itself has no chart there.
import { pageData } from '#page/page-data.ts';
import type { BondPageData } from '../rules/bond.ts';
import { mountTvWidget, provider } from '../trading/widget.ts';

let shown: string | undefined;

export function loadChart(key = shown): void {
  const { EX_CHART_SYMBOLS: markets = [] } = pageData<BondPageData>();
  const market = markets.find((one) => one.key === key) ?? markets[0];
  if (!market) return;
  shown = market.key;
  for (const tab of document.querySelectorAll<HTMLElement>('.ex-chart-tab')) {
    const isShown = tab.dataset.key === market.key;
    tab.classList.toggle('active', isShown);
    tab.ariaPressed = String(isShown);
  }
  document.querySelector('#exChartSymbolNote')!.textContent = market.note;
  const box = document.querySelector<HTMLElement>('#exChartContainer')!;
  delete box.dataset.mounted;
  mountTvWidget(box, 'advanced-chart', {
    autosize: true,
    symbol: market.symbol,
    interval: 'D',
    timezone: 'Etc/UTC',
    theme: 'light',
    style: '1',
    locale: 'en',
    allow_symbol_change: true,
    support_host: provider().home,
  });
}

export function startChart(): void {
  for (const tab of document.querySelectorAll<HTMLElement>('.ex-chart-tab'))
    tab.addEventListener('click', () => loadChart(tab.dataset.key));
}
