// A member's securities: what they hold at the exchange, the cash for it, and orders to the broker.
import { wholeCents } from '#exchange/rules/decimal.ts';
import type { Figure, MarketEntry, WalletPosition, XchgMember } from '#exchange/rules/records.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { h, hear } from '#ui/h.ts';
import { render } from '../page.ts';
import { amountField, field, form, formNamed, select } from '../parts.ts';
import { grouped, isDebt, two } from '../rules/securities.ts';
import type { Screen } from '../screens.ts';
import { recordRow, row, table } from '../table.ts';
import { book, emptiedAt, emptyForm, keepFresh, loadPortfolio, portfolioAct, readBankAgain, whyNot } from './exchange.ts';
import { notLoaded } from './not-loaded.ts';
import { choose, order, orderForm } from './order-form.ts';
import { ticketsTable } from './tickets.ts';
import './securities.css';

const heading = (text: string): HTMLElement => h('h2', {}, text);
const money = (currency: string, value: Figure): string => `${currency} ${two(Number(value ?? 0))}`;
const lines = (parts: (string | undefined)[]): Node | string => {
  const known = parts.filter(Boolean);
  return known.length
    ? h(
        'span',
        { class: 'sec-codes' },
        known.map((one) => h('span', {}, one)),
      )
    : '—';
};

function priceText(position: WalletPosition): string {
  const { price, currency } = position;
  if (price === undefined || price === null || price === '') return '—';
  if (isDebt(position)) return `${Number(price).toFixed(4)} %`;
  return `${currency} ${Number(price).toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 4 })}`;
}

function holdings(positions: readonly WalletPosition[]): HTMLElement {
  const held = positions.filter(({ qty, keeper }) => Number(qty) > 0 && !keeper);
  return table(
    ['Account', 'Short name', 'ISIN / CUSIP', 'Denomination', 'Qty.', 'Nominal value', 'Market price', 'Account value'],
    held.map((one) =>
      row(
        [
          one.account,
          one.shortName,
          lines([one.isin, one.cusip]),
          one.name,
          grouped(String(one.qty)),
          Number(one.nominal) > 0 ? money(one.currency, one.nominal) : '—',
          priceText(one),
          money(one.currency, one.value),
        ],
        { isChosen: one.symbol === order.symbol, choose: () => choose(one.symbol) },
      ),
    ),
    'No holding yet. Buy below.',
  );
}

/** The exchange keeps them, the register counts them. */
function companyShares(shares: NonNullable<XchgMember['shares']>): HTMLElement[] {
  if (shares.length === 0) return [];
  return [
    heading('COMPANY SHARES'),
    table(
      ['Account', 'Company', 'ISIN', 'Kind', 'Qty.', 'Nominal value', 'Account value'],
      shares.map(({ account, no, name, isin, kind, shares: count, currency, nominal, value }) =>
        row([
          account || '—',
          `${no} · ${name}`,
          isin || '—',
          kind,
          grouped(count),
          `${currency} ${grouped(nominal)}`,
          `${currency} ${grouped(value)}`,
        ]),
      ),
    ),
  ];
}

const TRANSFERS = ['Date', 'Coin', 'Network', 'Amount', 'Address', 'Transaction hash'];

function activation(): HTMLElement {
  const activate = (): void =>
    void portfolioAct<XchgMember>('me/securities', {}, ({ wallet }) => `Securities account ${wallet?.securitiesAccount} activated.`);
  return h(
    'div',
    { class: 'panel sec-bar' },
    h('p', {}, 'No securities account yet.'),
    h('button', { class: 'button primary', type: 'button', onclick: activate }, 'Activate securities account'),
  );
}

const CASH_FORM = 'trading-cash';
const DEPOSITS = 'me/deposits';
emptiedAt.set(DEPOSITS, (sent) => emptyForm(CASH_FORM, sent));

/** The account that trading cash comes from. The next amount leaves the same one, so it is what the emptied form begins with. */
let cashFrom: string | undefined;

function funding(accounts: NonNullable<XchgMember['accounts']>): HTMLElement {
  const from = select(
    'account',
    accounts.map(({ id, number, currency, balance }) => [id, `${number} · ${currency} ${balance}`] as const),
    cashFrom,
  );
  hear(from, 'change', ({ currentTarget }) => {
    cashFrom = (currentTarget as HTMLSelectElement).value;
    render();
  });
  return form(
    CASH_FORM,
    async ({ account, amount }) => {
      const empty = formAsSent(formNamed(CASH_FORM)!);
      if (!(await portfolioAct(DEPOSITS, { account, amount }, () => 'Moved into the trading cash.'))) return;
      empty();
      readBankAgain();
    },
    field('From your account', from),
    amountField(),
    h('button', { class: 'button', name: 'fund' }, 'Move to trading cash'),
  );
}

function openOrders(open: NonNullable<XchgMember['wallet']>['open'], markets: readonly MarketEntry[]): HTMLElement[] {
  const own = open.filter(({ symbol }) => markets.some((market) => market.symbol === symbol));
  if (own.length === 0) return [];
  const cancel = (id: string): void => void portfolioAct(`me/orders/${encodeURIComponent(id)}/cancel`, {}, () => 'Order cancelled.');
  return [
    heading('OPEN ORDERS'),
    table(
      ['Security', 'Side', 'Remaining', 'Price', ''],
      own.map(({ id, symbol, side, remaining, price }) =>
        recordRow(id, [
          symbol,
          side.toUpperCase(),
          grouped(String(remaining ?? '')),
          String(price || 'Market'),
          h('button', { class: 'text-button', type: 'button', onclick: () => cancel(id) }, 'Cancel'),
        ]),
      ),
    ),
  ];
}

/** The example bank's coins: its digital assets, as the exchange would tell of them. */
function coinTable({ positions }: NonNullable<XchgMember['wallet']>, markets: readonly MarketEntry[]): HTMLElement {
  return table(
    ['Coin', 'Network', 'Balance', 'Value'],
    markets.map(({ symbol, name, network, last, currency }) => {
      const held = positions.find((one) => one.symbol === symbol);
      const coin = h('span', { class: 'sec-codes' }, h('strong', {}, symbol), h('small', {}, name), held && h('small', {}, held.account));
      const value = h('span', { class: 'sec-codes' }, money(currency, held?.value), h('small', {}, `1 ${symbol} = ${currency} ${last}`));
      return row([coin, network || '—', String(held?.qty ?? '0'), value], {
        isChosen: symbol === order.symbol,
        choose: () => choose(symbol),
      });
    }),
    'No coin yet.',
  );
}

export const screen: Screen = () => portfolio('');

/** Everything that is held at the exchange, or one class of it. */
export function portfolio(only: '' | 'DIGITAL_ASSET'): HTMLElement[] {
  const TITLE = only ? 'CRYPTO & TOKENIZATION' : 'PORTFOLIO MANAGEMENT';
  if (!book) {
    if (whyNot) return [heading(TITLE), notLoaded()];
    void loadPortfolio();
    return [heading(TITLE), h('p', { class: 'state', role: 'status' }, 'Loading…')];
  }
  keepFresh();
  const { me, markets } = book;
  if (!me.registered || !me.wallet)
    return [heading(TITLE), h('p', { class: 'state' }, 'Sign in as a registered member to hold securities.')];
  const { securitiesAccount, positions, cash, open } = me.wallet;
  const listed = markets.filter(({ warehouse, assetClass }) => !warehouse && (!only || assetClass === only));
  const tickets = (me.tickets ?? []).filter(({ assetClass }) => !only || assetClass === only);
  const part = (name: string, ...children: (HTMLElement | undefined)[]): HTMLElement =>
    h('section', { class: `bk-pane sec-${name}`, 'data-key': name }, children);
  const waiting = [...ticketsTable(tickets), ...openOrders(open, listed)];
  const account = securitiesAccount && h('p', { class: 'sec-account' }, 'Securities account ', h('strong', {}, securitiesAccount));
  return [
    h(
      'div',
      { class: 'sec-desk' },
      part(
        'own',
        h('div', { class: 'bk-bar sec-title' }, heading(TITLE), account),
        account ? undefined : activation(),
        ...(only
          ? [coinTable(me.wallet, listed), heading('TRANSFER REGISTER'), table(TRANSFERS, [], 'No transfer yet.')]
          : [holdings(positions), ...companyShares(me.shares ?? [])]),
      ),
      part(
        'trade',
        heading('TRADING CASH'),
        table(
          ['Currency', 'Balance', 'Free'],
          cash.map(({ currency, balance, available }) => row([currency, two(Number(balance)), two(Number(wholeCents(available)))])),
          'No trading cash yet.',
        ),
        me.accounts?.length ? funding(me.accounts) : undefined,
        ...(securitiesAccount
          ? [
              heading(only ? 'ORDER ENTRY' : 'TRADING CONNECTOR · QUORLEN EXCHANGE'),
              listed.length
                ? orderForm(listed)
                : h('p', { class: 'state' }, only ? 'No digital asset is listed yet.' : 'No security is listed yet.'),
            ]
          : []),
      ),
      waiting.length ? part('waits', ...waiting) : undefined,
    ),
  ];
}
