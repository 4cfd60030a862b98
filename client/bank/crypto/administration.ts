// For the bank's staff: which digital assets are active, whether their providers answer, the treasury's own, and members' accounts.
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank, openTile, render } from '../page.ts';
import type { CryptoHouse } from '../rules/crypto-records.ts';
import type { Screen } from '../screens.ts';
import { xchgCall } from '../securities/exchange.ts';
import { say } from '../status-line.ts';
import { row, table } from '../table.ts';
import { cryptoActivationScroller } from './activation.ts';
import { cryptoProviderConnectors } from './connectors.ts';
import { accountAdministration } from './member-account.ts';
import { amountText, cxAssetIcon, cxOpenPage } from './wallet.ts';
import '../securities/securities.css';
import './crypto.css';

const NONE: CryptoHouse['cryptoAssets'] = [];
/** Pages that open beside the bank. */
const PAGES = [
  ['Tokenisation · Create & Register', '/exchange/register?tab=crypto', 'crypto-tokenisation'],
  ['Register cryptocurrency', '/exchange/register?tab=crypto', 'crypto-registration'],
  ['Manage assets · Active controls', '/admin/securities-repository', 'crypto-assets'],
  ['Registration documents', '/admin/exchange/databank', 'crypto-documents'],
] as const;
let house: CryptoHouse | undefined;
let isLoading = false;
let hasFailed = false;

async function loadHouse(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  hasFailed = false;
  try {
    house = await xchgCall<CryptoHouse>('/admin/api/xchg/crypto/house');
  } catch (failure) {
    hasFailed = true;
    say((failure as Error).message, true);
  }
  isLoading = false;
  if (bank.tile === 'crypto') render();
}

function treasury(): HTMLElement[] {
  if (!house) {
    const again = h('button', { class: 'button', type: 'button', onclick: () => void loadHouse() }, 'Try again');
    return [h('div', { class: 'state' }, h('p', { role: 'status' }, 'Loading treasury records…'), hasFailed && again)];
  }
  const { coins, transfers } = house.cryptoAccount;
  return [
    h('h2', {}, 'ZG / ZGi TREASURY · DIGITAL ASSETS'),
    table(
      ['Coin', 'Network', 'Balance', 'Value'],
      coins.map(({ symbol, name, network = '', balance, value, currency }) => {
        const coin = h('span', { class: 'cx-coin' }, cxAssetIcon(symbol), h('span', {}, h('strong', {}, symbol), h('small', {}, name)));
        return row([coin, network || '—', amountText(balance), value ? `${currency} ${amountText(value)}` : '—']);
      }),
      'No coin yet.',
    ),
    h('p', { class: 'quiet' }, 'Book holdings shown below are separate from verified blockchain settlement.'),
    h('h2', {}, 'Treasury book transfer register'),
    table(
      ['Date', 'Asset', 'Network', 'Quantity', 'Book reference'],
      transfers.map(({ at, symbol, network, qty, hash }) => row([at.slice(0, 10), symbol, network, amountText(qty), hash])),
      'No book transfers recorded.',
    ),
  ];
}

export const screen: Screen = () => {
  if (!house && !hasFailed) void loadHouse();
  const opener = ([label, address, name]: (typeof PAGES)[number]): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => cxOpenPage(address, name, label) }, label);
  return [
    h('h2', {}, 'CRYPTO ADMINISTRATION'),
    h(
      'div',
      { class: 'cx-actions' },
      PAGES.map(opener),
      h('button', { class: 'button', type: 'button', onclick: () => openTile('portfolio') }, 'Portfolio Management'),
    ),
    h(
      'p',
      { class: 'quiet' },
      'Tokenisation, asset registration, contracts and documentation remain available independently of the trading robot. Wallet assets and treasury accounts are displayed below.',
    ),
    lasting('crypto connectors', [], cryptoProviderConnectors),
    lasting('crypto activation', [], cryptoActivationScroller, house?.cryptoAssets ?? NONE),
    ...treasury(),
    ...accountAdministration(),
  ];
};
