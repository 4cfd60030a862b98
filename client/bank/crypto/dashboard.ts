// The account at a glance: what is held and what it is worth now, the market, an estimate for an exchange, and what happened lately.
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { CryptoAccountState } from '../rules/crypto-records.ts';
import { openAddCurrency } from './add-currency.ts';
import { accountCards } from './dashboard/cards.ts';
import { marketChart } from './dashboard/chart.ts';
import { choiceBar } from './dashboard/choice-bar.ts';
import { exchangeEstimate } from './dashboard/estimate.ts';
import { FIAT, marketBoard } from './dashboard/market-board.ts';
import { transactions } from './dashboard/transactions.ts';
import { holdingsTable } from './holdings.ts';
import { openTransferRegistration } from './register-transfer.ts';
import { cxReceiveAddress, cxState, cxWindow } from './wallet.ts';

const FRESH_MS = 15_000;
const AVAILABLE = 100;

export function dashboard(): Part<CryptoAccountState> & { node: HTMLElement } {
  const usual = (): string => cxState?.bindings[0]?.network ?? cxState?.wallet.assets[0]?.networks[0]?.network ?? 'Ethereum';
  const tool = (label: string, picture: Parameters<typeof icon>[0], open: () => void): HTMLElement =>
    h('button', { class: 'text-button', type: 'button', onclick: open }, icon(picture), label);

  const account = h('p', { class: 'quiet' });
  const cards = accountCards();
  const board = marketBoard();
  const estimate = exchangeEstimate();
  const chart = marketChart();
  const history = transactions(
    tool('Account address and QR', 'i-qr-code', () => void cxReceiveAddress(usual())),
    tool('Holdings', 'i-wallet', () => void cxWindow('Holdings', holdingsTable(cxState?.coins ?? []), { isWide: true })),
    tool('Register transaction', 'i-file-plus', openTransferRegistration),
  );
  const node = h(
    'section',
    { class: 'cx-dashboard' },
    h(
      'header',
      { class: 'cx-head' },
      h('div', {}, h('h2', {}, 'Crypto account'), account),
      choiceBar(
        'Wallet value currency',
        FIAT.map((one) => [one, one] as const),
        'USD',
        cards.quoteIn,
      ),
      h('button', { class: 'button', type: 'button', onclick: openAddCurrency }, '+ Add currency'),
    ),
    cards.node,
    board.node,
    h('div', { class: 'cx-middle' }, estimate.node, h('div', { class: 'panel cx-prices-now' }, chart.node, history.latest)),
    history.table,
  );

  const loads = [board.load, cards.load, chart.load, history.load];
  let isRunning = false;
  /** Every 15 seconds while somebody sees it. Once it is gone nothing follows. */
  function tick(): void {
    if (!node.isConnected) {
      isRunning = false;
      return;
    }
    if (!document.hidden) for (const load of loads) load.tick();
    setTimeout(tick, FRESH_MS);
  }

  return {
    node,
    show({ account: { code }, wallet: { assets }, activity }) {
      const symbols = assets.map(({ symbol }) => symbol);
      account.textContent = `${code} · ${assets.length} active / ${AVAILABLE} available`;
      cards.show(assets);
      estimate.show(symbols);
      chart.show(symbols);
      history.show(activity);
      if (isRunning) return;
      isRunning = true;
      setTimeout(tick);
    },
  };
}
