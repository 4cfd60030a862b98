// Whether the providers of prices and portfolios answer. Only the server knows their keys.
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { xchgCall } from '../securities/exchange.ts';
import { row, table } from '../table.ts';

type Answer = Record<string, unknown>;
const PORTFOLIO = '/admin/api/xchg/portfolio';
const lengthOf = (list: unknown): number => (Array.isArray(list) ? list.length : 0);
const installed = (key: string, otherwise: string) => (answer: Answer) => (answer[key] ? 'Credential installed' : otherwise);

const CHECKS: [provider: string, address: string, told: (answer: Answer) => string][] = [
  ['CoinAPI market data', `${PORTFOLIO}/market-data/status`, installed('cryptoConfigured', 'Configure CoinAPI key in Azure')],
  ['FinFeedAPI stock data', `${PORTFOLIO}/market-data/status`, installed('stocksConfigured', 'Configure FinFeedAPI key in Azure')],
  ['CoinAPI EMS portfolio', `${PORTFOLIO}/ems/status`, installed('configured', 'Configure EMS key in Azure')],
  [
    'Ethereum ZG / ZGi contracts',
    '/admin/api/xchg/crypto/greens-contracts',
    ({ assets, contracts, tokens }) => {
      const records = assets ?? contracts ?? tokens;
      return Array.isArray(records) ? `${records.length} contract records received` : 'RPC response received';
    },
  ],
];
const TESTS: typeof CHECKS = [
  [
    'Test CoinAPI BTC / EUR rate',
    `${PORTFOLIO}/market-data/crypto-rate?base=BTC&quote=EUR`,
    ({ rate }) => `BTC / EUR reference rate: ${rate ?? '—'}`,
  ],
  ['Load EMS portfolio balances', `${PORTFOLIO}/ems/balances`, ({ accounts }) => `EMS exchange accounts: ${lengthOf(accounts)}`],
  ['Load EMS open orders', `${PORTFOLIO}/ems/orders`, ({ orders }) => `EMS orders: ${lengthOf(orders)}`],
];

export function cryptoProviderConnectors(): Part {
  const asking = (label: string, place: HTMLElement, before: string, [, address, told]: (typeof CHECKS)[number]): HTMLElement => {
    const button = h('button', { class: 'button', type: 'button' }, label);
    button.addEventListener('click', async () => {
      button.disabled = true;
      place.textContent = before;
      try {
        place.textContent = told(await xchgCall<Answer>(address));
      } catch (failure) {
        place.textContent = (failure as Error).message;
      }
      button.disabled = false;
    });
    return button;
  };
  const result = h('p', { class: 'quiet', role: 'status' });
  const node = h(
    'section',
    { class: 'cx-desk', 'aria-label': 'Direct Crypto and Portfolio API connectors' },
    h('h2', {}, 'DIRECT API CONNECTORS'),
    h('p', { class: 'quiet' }, 'CoinAPI · FinFeedAPI · Ethereum NaaS · Portfolio EMS. Provider calls run through the DEZEZir server.'),
    table(
      ['Provider', 'Connection', 'Action'],
      CHECKS.map((check) => {
        const connection = h('span', { role: 'status' }, 'Not checked');
        const button = asking('Check', connection, 'Checking…', check);
        button.setAttribute('aria-label', `Check ${check[0]}`);
        return row([check[0], connection, button]);
      }),
    ),
    h(
      'div',
      { class: 'cx-actions' },
      TESTS.map((test) => asking(test[0], result, `Loading ${test[0]}…`, test)),
    ),
    result,
  );
  return { node };
}
