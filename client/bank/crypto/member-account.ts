// A member's account in digital assets, as the bank's staff see and use it.
import { formAsSent } from '#page/forms/sent-form.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { render } from '../page.ts';
import { field, folded, form, formNamed, select } from '../parts.ts';
import type { CryptoAccountState, WalletActivity } from '../rules/crypto-records.ts';
import { say } from '../status-line.ts';
import { row, table } from '../table.ts';
import { openAddCurrency } from './add-currency.ts';
import { exploreAssets } from './catalogue.ts';
import { connectWallet } from './connect-wallet.ts';
import { holdingsTable } from './holdings.ts';
import { networkActivation } from './networks.ts';
import { cxSendDialog } from './send.ts';
import {
  amountText,
  cryptoCall,
  cxAccounts,
  cxAssetIcon,
  cxChooseOwner,
  cxError,
  cxLoad,
  cxOwner,
  cxReceiveAddress,
  cxState,
  cxTrade,
  timeText,
} from './wallet.ts';

const FILTERS = ['all', 'bought', 'sold', 'received', 'sent'];
let cxFilter = 'all';
const capital = (word: string): string => word.slice(0, 1).toUpperCase() + word.slice(1);

/** What Buy, Sell, Receive and Send mean: a coin of the account, or what was chosen among all assets. */
let cxSelected: { symbol: string; network?: string; hasMarket?: boolean } | undefined;
function choose(asset: typeof cxSelected): void {
  cxSelected = asset;
  render();
}

/** What the account holds already stands where it is held. */
const lookUp = (asset: NonNullable<typeof cxSelected>): void =>
  choose({ ...asset, network: cxState?.coins.find(({ symbol }) => symbol === asset.symbol)?.network ?? asset.network });

function trade(symbol: string, side: string): void {
  const hasMarket = cxSelected?.hasMarket ?? (!symbol || cxAccounts?.markets.includes(symbol));
  if (hasMarket) cxTrade(symbol, side);
  else say('Register this asset and connect its execution venue before trading it.', true);
}

function holdings({ coins }: CryptoAccountState): HTMLElement[] {
  const held = coins.filter(({ balance }) => balance && balance !== '0' && !/^0\.0+$/.test(balance)).length;
  const marks = coins.flatMap(({ greens }) => (greens ? `${greens === 'ZGI' ? 'ZGi' : 'ZG'} · ZUNT-owned asset` : []));
  const chosen = cxSelected ? coins.find((coin) => coin.symbol === cxSelected!.symbol && coin.network === cxSelected!.network) : coins[0];
  const { symbol = '', network = '' } = cxSelected ?? chosen ?? {};
  const act = (label: string, picture: Parameters<typeof icon>[0], press: () => void): HTMLElement =>
    h('button', { class: 'button', type: 'button', 'aria-label': `${label} ${symbol}`.trim(), onclick: press }, icon(picture), label);
  return [
    h(
      'div',
      { class: 'panel sec-bar' },
      h(
        'p',
        { class: 'cx-overview' },
        h('strong', {}, 'Multi-currency account wallet'),
        h('small', {}, `${held} assets held · Cryptocurrencies and tokenized securities`),
        [...new Set(marks)].map((mark) => h('small', {}, mark)),
      ),
      h(
        'span',
        { class: 'cx-actions' },
        symbol && h('strong', {}, symbol),
        act('Buy', 'i-plus', () => trade(symbol, 'Buy')),
        act('Sell', 'i-minus', () => trade(symbol, 'Sell')),
        act('Receive', 'i-arrow-down-left', () => void cxReceiveAddress(network)),
        act('Send', 'i-arrow-up-right', () => cxSendDialog(symbol, network)),
      ),
      h('button', { class: 'button', type: 'button', onclick: openAddCurrency }, 'Add currency to account (+)'),
    ),
    holdingsTable(coins, { chosen, choose: ({ symbol: one, network: on }) => choose({ symbol: one, network: on }) }),
  ];
}

/** Every currency of the account, with the address to which it is sent on each of its networks. */
function currencies({ selectedAssets }: CryptoAccountState): HTMLElement[] {
  const networks = new Map<string, Set<string>>();
  for (const { assetId, network } of selectedAssets) networks.set(assetId, (networks.get(assetId) ?? new Set()).add(network));
  const entry = ([assetId, on]: [string, Set<string>]): HTMLElement => {
    const name = assetId.replace(/^coinapi:/, '');
    const buttons = [...on].filter(Boolean).map((network) => {
      const label = `Deposit details for ${name} on ${network}`;
      return h('button', { class: 'button', type: 'button', 'aria-label': label, onclick: () => void cxReceiveAddress(network) }, network);
    });
    return h('li', { dataset: { key: assetId } }, cxAssetIcon(name), h('strong', {}, name), buttons.length ? buttons : 'Account currency');
  };
  return [h('h2', {}, `Account currencies · ${networks.size}`), h('ul', { class: 'panel cx-currencies' }, [...networks].map(entry))];
}

async function linkAccounts({ currentTarget }: Event): Promise<void> {
  const button = currentTarget as HTMLButtonElement;
  button.disabled = true;
  try {
    const { created, existing } = await cryptoCall<{ created: number; existing: number }>('initialize-accounts', {});
    await cxLoad();
    say(`${created} accounts linked · ${existing} existing accounts retained`);
  } catch (failure) {
    say((failure as Error).message, true);
  }
  button.disabled = false;
}

function addresses({ account: { code }, bindings }: CryptoAccountState): HTMLElement[] {
  const name = `routing ${code}`;
  const network = select(
    'network',
    cxAccounts!.networks.map((one) => [one.network, one.network] as const),
  );
  network.setAttribute('aria-label', 'Wallet network');
  async function assign(wish: Record<string, string>): Promise<void> {
    const button = formNamed(name)?.querySelector('button');
    if (!button || button.disabled) return;
    button.disabled = true;
    const empty = formAsSent(formNamed(name)!);
    try {
      await cryptoCall('account-routing', { ...wish, accountCode: code });
      empty();
      await cxLoad();
      say('Wallet address assigned.');
    } catch (failure) {
      // It may have been assigned all the same, here or by somebody else.
      await cxLoad();
      say((failure as Error).message, true);
    }
    button.disabled = false;
  }
  return [
    h('h2', {}, 'Administration · existing wallet addresses'),
    table(
      ['Network', 'Assigned address'],
      bindings.map((one) => row([one.network, h('code', {}, one.address)])),
      'No wallet address assigned.',
    ),
    form(
      name,
      assign,
      field('Network', network),
      field(
        'Existing wallet address',
        h('input', { name: 'address', required: true, maxlength: 120, placeholder: '0x…', autocomplete: 'off', spellcheck: false }),
      ),
      h('button', { class: 'button' }, 'Assign wallet address'),
    ),
    h('p', { class: 'quiet' }, 'Assign an existing custody address. Existing routes cannot be replaced here.'),
  ];
}

function operation(entry: WalletActivity): HTMLTableRowElement {
  const { at, kind, symbol, quantity, fiatAmount, rate, currency = '', fee, status, transactionHash } = entry;
  const inCurrency = (amount: string | undefined): string => (amount ? `${currency} ${amount}` : '—');
  return row([
    timeText(at),
    `${capital(kind || 'transaction')} ${symbol}`,
    amountText(quantity),
    inCurrency(fiatAmount),
    inCurrency(rate),
    inCurrency(fee),
    `${status || '—'}${transactionHash ? '' : ' · settlement pending'}`,
    transactionHash
      ? h('code', { title: transactionHash }, `${transactionHash.slice(0, 6)}…${transactionHash.slice(-4)}`)
      : 'No blockchain evidence',
  ]);
}

function activity({ activity: entries }: CryptoAccountState): HTMLElement[] {
  return [
    h('h2', {}, 'Activity'),
    h(
      'div',
      { class: 'segments cx-filter', role: 'group', 'aria-label': 'Activity' },
      FILTERS.map((key) =>
        h(
          'button',
          {
            type: 'button',
            'aria-pressed': String(key === cxFilter),
            onclick() {
              cxFilter = key;
              render();
            },
          },
          capital(key),
        ),
      ),
    ),
    ...(cxAccounts?.selected?.purchases ?? []).map(({ symbol, currency, fiatSpent, purchases }) =>
      h('p', { class: 'quiet' }, `${symbol} bought: ${currency} ${fiatSpent} · ${purchases} purchases`),
    ),
    table(
      ['Date / time', 'Operation', 'Crypto amount', 'Fiat amount', 'Rate', 'Fee', 'Status', 'Blockchain transaction'],
      entries.filter(({ kind }) => cxFilter === 'all' || kind === cxFilter).map(operation),
      'No matching activity.',
    ),
  ];
}

export function accountAdministration(): HTMLElement[] {
  const heading = h('h2', {}, 'ACCOUNT WALLET ADMINISTRATION');
  const isThere = cxAccounts && (cxState || !cxOwner);
  if (!isThere && !cxError) void cxLoad();
  const waiting = h(
    'div',
    { class: 'state' },
    h('p', { role: 'status' }, cxError || 'Loading your account…'),
    cxError && h('button', { class: 'button', type: 'button', onclick: () => void cxLoad() }, 'Retry account loading'),
  );
  if (!cxAccounts) return [heading, waiting];
  const owners = cxAccounts.accounts.map(({ owner, name }) => [owner, name] as const);
  const choice = select('owner', [['', 'Choose an account'], ...owners], cxOwner);
  choice.addEventListener('change', () => {
    cxSelected = undefined;
    cxChooseOwner(choice.value);
  });
  const chooser = h(
    'div',
    { class: 'panel sec-bar', 'data-key': 'owner' },
    field('Account wallet', choice),
    cxState && h('p', { 'data-key': 'account' }, 'Account: ', h('code', {}, cxState.account.code)),
    h(
      'button',
      { class: 'button', type: 'button', onclick: (press: Event) => void linkAccounts(press) },
      'Link all active accounts to the asset register',
    ),
    h('button', { class: 'button', type: 'button', onclick: () => void connectWallet() }, 'Connect MetaMask'),
  );
  const networks = folded('crypto networks', ['Currency and network activation · 100'], lasting('crypto networks', [], networkActivation));
  const account = cxState
    ? [...holdings(cxState), ...currencies(cxState), ...addresses(cxState), ...activity(cxState)]
    : isThere
      ? []
      : [waiting];
  const gateway = h('p', { class: 'quiet' }, 'Crypto ↔ fiat: conversion gateway only. External asset custody is not used.');
  return [heading, chooser, ...account, lasting('crypto catalogue', [], () => exploreAssets(lookUp)), networks, gateway];
}
