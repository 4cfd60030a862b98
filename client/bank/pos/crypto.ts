// The exchange's digital assets as the terminal offers them: what one holds is shown, and orders are placed at the exchange itself.
import type { MarketEntry, XchgMember } from '#exchange/rules/records.ts';
import { h } from '#ui/h.ts';
import { bank, openTile } from '../page.ts';
import type { PosRegisterEntry } from '../rules/pos-tower.ts';
import { say } from '../status-line.ts';
import { posChoices, posField, posFormData } from './choices.ts';
import { posEndpoint } from './ledger.ts';
import { posActionPanel, posActionRequest } from './panel.ts';
import { posRegister } from './register.ts';
import { isShared, terminal } from './terminal.ts';

const SIGN_IN = 'Sign in to your own ZUNT account to access exchange holdings. The shared demo has no access.';
const NO_ACTIVATION =
  'Activation blocked: verified network, deployed contract/ABI and authorized signing provider are required. Binance remains disconnected.';
const NO_DEPOSIT = 'Deposit unavailable: no verified wallet address provider for the selected network. No QR code can be issued yet.';
const NOTICE =
  'Trading uses the exchange’s existing signed-in session and sandbox ledger. No blockchain transfer, contract activation or Binance order is sent here.';

export async function posCrypto(mode: 'payment' | 'exchange' | 'greens'): Promise<void> {
  const { node, isOpen } = posActionPanel(mode === 'greens' ? 'ZUNT Greens · ZG / ZGi contracts' : 'Crypto payment & exchange');
  node.textContent = 'Loading ZUNT exchange holdings…';
  try {
    if (isShared()) throw new Error(SIGN_IN);
    const [member, { markets }, { entries }] = await Promise.all([
      posActionRequest<XchgMember>('/marketplace/api/xchg/me'),
      posActionRequest<{ markets: MarketEntry[] }>('/api/xchg/markets'),
      posActionRequest<{ entries: PosRegisterEntry[] }>(`${posEndpoint()}/register`),
    ]);
    if (!isOpen()) return;
    if (!member.registered) throw new Error('Sign in as a registered exchange member.');
    draw(node, mode === 'greens', member, markets, entries);
  } catch (failure) {
    if (isOpen())
      node.replaceChildren(
        h('p', {}, (failure as Error).message),
        h('a', { class: 'button', href: '/exchange/market' }, 'Open exchange sign-in'),
      );
  }
}

function draw(
  node: HTMLElement,
  isGreens: boolean,
  { wallet }: XchgMember,
  markets: readonly MarketEntry[],
  entries: readonly PosRegisterEntry[],
): void {
  const assets = markets.filter(({ assetClass, status }) => assetClass === 'DIGITAL_ASSET' && status === 'listed');
  const offered = assets.map(({ symbol, name }) => [symbol, `${symbol} · ${name}`] as const);
  const networks = [...new Set(assets.map(({ network }) => network).filter((network): network is string => !!network))];
  const output = h('output', { class: 'pos-output' });
  const key = (label: string, press: () => void): HTMLElement => h('button', { class: 'button', type: 'button', onclick: press }, label);
  const tell = (words: string) => (): void => {
    output.textContent = words;
  };
  const form = h(
    'form',
    // Enter would load the page anew.
    { class: 'pos-form', onsubmit: (event) => event.preventDefault() },
    posChoices('asset', 'Currency / token on ZUNT XCHG', offered, undefined, showHeld),
    posChoices('destination', 'Destination currency / token', offered),
    posChoices('exchange', 'Exchange', [
      ['zunt', 'ZUNT XCHG · sandbox ledger'],
      ['binance', 'Binance · not connected'],
    ]),
    posChoices('network', 'Network', [['', 'Select a listed network'], ...networks.map((network) => [network, network] as const)]),
    posField('amount', 'Volume', '', { inputmode: 'decimal' }),
    output,
  );
  function showHeld(symbol: string): void {
    const held = wallet?.positions.find((position) => position.symbol === symbol)?.available ?? '0';
    output.textContent = `Available: ${held} ${symbol}`;
  }
  if (assets[0]) showHeld(assets[0].symbol);

  const contracts = entries.filter(({ kind }) => kind === 'contract');
  const greens = [
    h('h4', {}, 'ZUNT Greens · ZG / ZGi · contract register'),
    h(
      'p',
      {},
      contracts.map(({ name, symbol, network, status }) => [name, symbol, network, status].filter(Boolean).join(' · ')).join(' | ') ||
        'No contract registered.',
    ),
    key('Activate selected smart contract', tell(NO_ACTIVATION)),
  ];
  const ownTokens = key('Open own token ledger', () => {
    terminal.panel = undefined;
    openTile('crypto');
  });
  node.replaceChildren(
    ...(isGreens ? greens : []),
    ...(isGreens && bank.back ? [ownTokens] : []),
    form,
    h(
      'div',
      { class: 'actions' },
      key('Open exchange and review order', () => openExchange(posFormData(form))),
      key('Load more crypto · deposit QR', tell(NO_DEPOSIT)),
      key('+ Register smart contract', () => posRegister('contract')),
    ),
    h('p', { class: 'quiet' }, NOTICE),
  );
}

function openExchange({ asset = '', exchange }: Record<string, string>): void {
  if (exchange !== 'zunt') {
    say('Binance connector is not configured.');
    return;
  }
  const address = `/exchange/market?${new URLSearchParams({ symbol: asset })}`;
  const look = { name: 'pos-exchange', title: 'ZUNT Exchange', width: 1200, height: 850 };
  if (!window.zuntDesktopWindow?.(address, look)) location.assign(address);
}
