// A member's account in digital assets, as the bank's staff see and use it.
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { render } from '../page.ts';
import { field, folded, form, formNamed, select } from '../parts.ts';
import { say } from '../request.ts';
import type { CryptoAccountState, WalletActivity } from '../rules/crypto-records.ts';
import { row, table } from '../securities/table.ts';
import { openAddCurrency } from './add-currency.ts';
import { exploreAssets } from './catalogue.ts';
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
  timeText,
} from './wallet.ts';

const FILTERS = ['all', 'bought', 'sold', 'received', 'sent'];
let cxFilter = 'all';
const capital = (word: string): string => word.slice(0, 1).toUpperCase() + word.slice(1);

const action = (label: string, told: string, press: () => void): HTMLElement =>
  h('button', { class: 'button', type: 'button', 'aria-label': told, onclick: press }, label);

function holdings({ coins }: CryptoAccountState): HTMLElement[] {
  const held = coins.filter(({ balance }) => balance && balance !== '0' && !/^0\.0+$/.test(balance)).length;
  return [
    h(
      'div',
      { class: 'panel sec-bar' },
      h('p', {}, h('strong', {}, 'Multi-currency account wallet'), ` · ${held} assets held`),
      h('button', { class: 'button', type: 'button', onclick: openAddCurrency }, 'Add currency to account (+)'),
    ),
    table(
      ['Asset', 'Network', 'Balance', 'Book value', ''],
      coins.map(({ symbol, name, network = '', balance, value, currency }) =>
        row([
          h('span', { class: 'cx-coin' }, cxAssetIcon(symbol), h('span', {}, h('strong', {}, symbol), h('small', {}, name))),
          network,
          amountText(balance),
          value ? `${currency} ${amountText(value)}` : '—',
          h(
            'span',
            { class: 'cx-actions' },
            action('Receive', `Receive ${symbol} on ${network}`, () => void cxReceiveAddress(network)),
            action('Send', `Send ${symbol} on ${network}`, () => cxSendDialog(symbol, network)),
          ),
        ]),
      ),
      'This account holds no digital assets yet.',
    ),
  ];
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
    try {
      await cryptoCall('account-routing', { ...wish, accountCode: code });
      formNamed(name)?.reset();
      await cxLoad();
      say('Wallet address assigned.');
    } catch (failure) {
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

const operation = ({ at, kind, symbol, quantity, currency, fee, status, transactionHash }: WalletActivity): HTMLTableRowElement =>
  row([
    timeText(at),
    `${capital(kind || 'transaction')} ${symbol}`,
    amountText(quantity),
    fee ? `${currency ?? ''} ${fee}` : '—',
    `${status || '—'}${transactionHash ? '' : ' · settlement pending'}`,
    transactionHash
      ? h('code', { title: transactionHash }, `${transactionHash.slice(0, 10)}…${transactionHash.slice(-6)}`)
      : 'No blockchain evidence',
  ]);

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
    table(
      ['Date / time', 'Operation', 'Quantity', 'Fee', 'Status', 'Blockchain transaction'],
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
  choice.addEventListener('change', () => cxChooseOwner(choice.value));
  const chooser = h(
    'div',
    { class: 'panel sec-bar', 'data-key': `owner ${cxOwner}` },
    field('Account wallet', choice),
    cxState && h('p', {}, 'Account: ', h('code', {}, cxState.account.code)),
    h(
      'button',
      { class: 'button', type: 'button', onclick: (press: Event) => void linkAccounts(press) },
      'Link all active accounts to the asset register',
    ),
  );
  const networks = folded('crypto networks', ['Currency and network activation · 100'], lasting('crypto networks', [], networkActivation));
  const account = cxState ? [...holdings(cxState), ...addresses(cxState), ...activity(cxState)] : isThere ? [] : [waiting];
  return [heading, chooser, ...account, lasting('crypto catalogue', [], exploreAssets), networks];
}
