// The member's area: orders, positions, payments, trades, and the securities whose record the member keeps.
import { announce } from '#page/drawing/announce.ts';
import { localDateTimeValue } from '#page/drawing/format.ts';
import { beginsAnew, formAsSent } from '#page/forms/sent-form.ts';
import { avatar } from '#page/people/avatar.ts';
import { $ } from './dom.ts';
import { showSecurity } from './list.ts';
import { cancelOrder, issueUnits, loadMe, pay, payDividend } from './member.ts';
import {
  alertIn,
  answer,
  does,
  fill,
  fillPane,
  type Head,
  h,
  longTable,
  messageLine,
  onPress,
  pastTable,
  say,
  sayFailure,
  signIn,
  signInPrompt,
  table,
  unread,
  whileBusy,
  write,
} from './parts.ts';
import { letBackReturn } from './places.ts';
import { loadMarkets, loadSymbol } from './reading.ts';
import { wholeCents } from './rules/decimal.ts';
import type {
  CorporateAction,
  ExchangeWallet,
  KeptListing,
  WalletMovement,
  WalletOrder,
  WalletPosition,
  WalletTrade,
  XchgMember,
} from './rules/records.ts';
import { nameOfSent } from './rules/settled.ts';
import { capitalised, fmt, num, qty, timeOfDay } from './rules/values.ts';
import { config, kindLabel, listen, mayTrade, state } from './state.ts';

const pane = (tab: string): HTMLElement => document.querySelector<HTMLElement>(`[data-pane="${tab}"]`)!;
const money = (value: Parameters<typeof fmt>[0]): string => fmt(value, 2, 2);
/** Day and time of the reader's own clock. */
const when = (at = ''): string => (at ? `${localDateTimeValue(new Date(at)).slice(0, 10)} ${timeOfDay(at)}` : '');
const sideMark = (side: string): HTMLElement => h('span', { class: side === 'buy' ? 'up' : 'down' }, side.toUpperCase());

const ORDER: Head[] = [['No.'], ['Security'], ['Side'], ['Order'], ['Price', true], ['Quantity', true], ['Filled', true]];
const orderCells = ({ no, symbol, side, type, price, qty: units, filled }: WalletOrder) => [
  no,
  h('strong', {}, symbol),
  sideMark(side),
  type,
  fmt(price),
  qty(units),
  qty(filled),
];

function openOrders({ open }: ExchangeWallet): HTMLElement {
  const row = {
    key: ({ id }: WalletOrder) => id,
    cells: (order: WalletOrder) => [
      ...orderCells(order),
      timeOfDay(order.at),
      does('cancel', 'Cancel', { of: order.id, title: `Cancel order ${order.no}` }),
    ],
  };
  return h('div', { class: 'xc-open-orders' }, longTable([...ORDER, ['Placed'], ['']], open, row, 'No open orders.'));
}

function closedOrders({ history }: ExchangeWallet): HTMLElement[] {
  const row = {
    key: ({ id }: WalletOrder) => id,
    cells(order: WalletOrder) {
      const { price, status, reason, closedAt } = order;
      const cells = orderCells(order);
      if (price === '' || price === null || price === undefined) cells[4] = 'market';
      return [...cells, (status === 'cancelled' && reason) || status, when(closedAt)];
    },
  };
  return pastTable([...ORDER, ['Status'], ['Closed']], history, row, 'Nothing yet.');
}

function positions({ positions: own }: ExchangeWallet): HTMLElement {
  const row = {
    key: ({ symbol }: WalletPosition) => symbol,
    cells: ({ symbol, name, keeper, qty: units, available, last, value, currency }: WalletPosition) => [
      does('select', symbol, { of: symbol, look: 'xc-link' }),
      `${name}${keeper ? ' · record keeper' : ''}`,
      qty(units),
      qty(available),
      fmt(last),
      money(value),
      currency,
    ],
  };
  const heads: Head[] = [['Security'], ['Name'], ['Quantity', true], ['Free', true], ['Last', true], ['Value', true], ['Currency']];
  return longTable(heads, own, row, 'No securities yet.');
}

function fills({ trades }: ExchangeWallet): HTMLElement[] {
  const cells = ({ no, symbol, side, price, qty: units, value, accrued, total, currency, at }: WalletTrade) => [
    no,
    h('strong', {}, symbol),
    sideMark(side),
    fmt(price),
    qty(units),
    money(value),
    num(accrued) ? money(accrued) : '',
    money(total),
    currency,
    when(at),
  ];
  const heads: Head[] = [
    ['No.'],
    ['Security'],
    ['Side'],
    ['Price', true],
    ['Quantity', true],
    ['Value', true],
    ['Interest', true],
    ['Total', true],
    ['Currency'],
    ['Time'],
  ];
  return pastTable(heads, trades, { key: ({ no, side }: WalletTrade) => `${no} ${side}`, cells }, 'No trades yet.');
}

function drawMoney({ accounts = [], wallet }: XchgMember): void {
  const cards = wallet!.cash.map(({ currency, balance, available }) =>
    h(
      'div',
      { class: 'xc-card', dataset: { key: currency } },
      h('small', {}, currency),
      h('strong', {}, money(balance)),
      h('small', {}, `Free ${money(wholeCents(available))}`),
    ),
  );
  fill($('#xcCash'), cards.length ? cards : h('p', { class: 'quiet' }, 'The trading wallet is empty.'));

  const choice = $('#xcMoneyAccount');
  fill(
    choice,
    accounts.map(({ id, number, currency, balance }) =>
      h('option', { value: id, dataset: { key: id } }, `${number} · ${currency} ${balance}`),
    ),
  );

  const row = {
    key: ({ at, kind, account, amount }: WalletMovement) => [at, kind, account, amount].join(),
    cells: ({ kind, account, amount, currency, status, at }: WalletMovement) => [
      kind === 'deposit' ? 'Into the wallet' : 'To the bank',
      account,
      money(amount),
      currency,
      status,
      when(at).slice(0, 10),
    ],
  };
  fill(
    $('#xcMovements'),
    pastTable([['Payment'], ['Account'], ['Amount', true], ['Currency'], ['Status'], ['Date']], wallet!.movements, row, ''),
  );
}

/** Its own form: what somebody types there stays until it was carried out. */
function actionForm(work: string, { symbol }: KeptListing, caption: string, name: string, label: string): HTMLElement {
  return h(
    'form',
    { class: 'xc-action', novalidate: true, 'data-key': work, 'data-work': work, 'data-symbol': symbol },
    h(
      'label',
      { class: 'field' },
      caption,
      h('input', {
        name: work === 'dividend' ? 'perUnit' : 'qty',
        inputmode: work === 'dividend' ? 'decimal' : 'numeric',
        autocomplete: 'off',
        'aria-label': name,
        maxlength: 24,
      }),
    ),
    h('button', { class: 'button' }, label),
    messageLine(),
  );
}

function renderKept(): void {
  const kept = state.me?.wallet?.listings ?? [];
  const cards = kept.map((listing) => {
    const { symbol, name, kind, status, currency } = listing;
    const acts = status === 'listed' || status === 'halted';
    return h(
      'article',
      { class: 'xc-card', dataset: { key: symbol } },
      h('small', {}, `${kindLabel(kind)} · ${status}`),
      h('strong', {}, symbol),
      h('span', {}, name),
      acts &&
        !config.debtKinds.includes(kind) &&
        actionForm('dividend', listing, `Dividend per unit (${currency})`, 'Dividend per unit', 'Pay dividend'),
      acts && actionForm('issue', listing, 'Issue further units', 'Units to issue', 'Issue'),
    );
  });
  fill($('#xcKept'), cards.length ? cards : h('p', { class: 'quiet' }, 'You keep the record of no security yet.'));

  const amount = ({ mine, keeper, total }: CorporateAction): string => (mine ? money(mine) : keeper && total ? money(total) : '');
  /** What falls due is paid by itself, unless its keeper has too little. */
  const standing = ({ status, keeper }: CorporateAction): string =>
    status === 'due' && keeper ? 'due · pay into your trading wallet' : status;
  const actions = state.me?.wallet?.actions ?? [];
  const rows = actions.map((action, index) => ({
    key: String(index),
    cells: [
      capitalised(action.kind),
      h('strong', {}, action.symbol ?? ''),
      action.date,
      standing(action),
      action.qty || action.issued ? qty(action.qty || action.issued) : '',
      amount(action),
      action.currency ?? '',
    ],
  }));
  const heads: Head[] = [['Action'], ['Security'], ['Date'], ['Status'], ['Units', true], ['Amount', true], ['Currency']];
  fill($('#xcActions'), table(heads, rows, 'No corporate actions yet.'));
}

function renderAccount(): void {
  const { me } = state;
  const isMember = mayTrade();
  const isKnown = !state.isSignedIn || !!me;
  write($('#xcName'), me?.name ?? '');
  if (me?.name && !$('#xcFace').childElementCount) $('#xcFace').append(avatar(me.name));
  $('#xcPerson').hidden = !state.isSignedIn || !me?.name;
  $('#xcSignIn').hidden = state.isSignedIn;
  $('#xcMoney').hidden = !isMember;
  document.querySelector<HTMLElement>('[data-tab=admin]')!.hidden = me?.admin !== true;
  if (!isMember || !me?.wallet) {
    for (const place of [pane('orders'), pane('positions'), pane('fills'), $('#xcCash'), $('#xcKept')])
      fillPane(place, isKnown ? signInPrompt() : unread(state.meFailure, loadMe));
    fill($('#xcMovements'));
    fill($('#xcActions'));
    return;
  }
  fillPane(pane('orders'), openOrders(me.wallet), h('h3', {}, 'Closed'), closedOrders(me.wallet));
  fillPane(pane('positions'), positions(me.wallet));
  fillPane(pane('fills'), fills(me.wallet));
  drawMoney(me);
  renderKept();
}

async function cancel(id: string, button: HTMLButtonElement): Promise<void> {
  try {
    await whileBusy(button, () => cancelOrder(id));
    announce('The order is cancelled.');
    renderAccount();
    await loadSymbol();
  } catch (failure) {
    alertIn(pane('orders'), (failure as Error).message);
  }
}

async function sendMoney(event: Event): Promise<void> {
  event.preventDefault();
  const button = $('#xcMoney').querySelector('button')!;
  // The account that was chosen may have been blocked meanwhile.
  if (button.disabled || !$('#xcMoneyAccount').reportValidity()) return;
  const way = $('#xcMoneyWay').value;
  const amount = $('#xcMoneyAmount').value;
  const isAsSent = (): boolean => $('#xcMoneyAmount').value === amount;
  const named = (words: string): string => (isAsSent() ? words : `${nameOfSent({ amount })}: ${words}`);
  const told = (_: unknown, late?: string): void => {
    const words = late ?? named(way === 'in' ? 'Paid into the trading wallet.' : 'Paid to your bank account.');
    if (isAsSent()) $('#xcMoneyAmount').value = '';
    answer($('#xcMoneyMsg'), $('#xcMoney'), words);
  };
  say($('#xcMoneyMsg'));
  try {
    await whileBusy(button, () => pay(way, { account: $('#xcMoneyAccount').value, amount }, told));
  } catch (failure) {
    if (isAsSent()) sayFailure($('#xcMoneyMsg'), $('#xcMoney'), failure);
    else say($('#xcMoneyMsg'), named((failure as Error).message), true);
  }
}

/** A dividend or an issue. */
async function act(event: SubmitEvent): Promise<void> {
  event.preventDefault();
  const form = event.target as HTMLFormElement;
  const { work, symbol = '' } = form.dataset;
  const field = form.querySelector('input')!;
  const button = form.querySelector('button')!;
  const message = form.querySelector('.xc-message')!;
  if (button.disabled) return;
  const empty = formAsSent(form);
  say(message);
  try {
    const told = (_: unknown, late?: string): void => {
      empty(!!late);
      say(message, late);
    };
    await whileBusy(button, () => (work === 'dividend' ? payDividend : issueUnits)(symbol, field.value, told));
    await Promise.all([loadSymbol(), loadMarkets()]);
  } catch (failure) {
    sayFailure(message, form, failure);
  }
}

export function bindAccount(): void {
  listen('member', renderAccount);
  $('#xcSignIn').addEventListener('click', signIn);
  onPress($('#portfolio'), {
    'sign-in': signIn,
    select(symbol) {
      letBackReturn();
      showSecurity(symbol);
    },
    cancel,
  });
  for (const place of [$('#xcMoney'), $('#xcKept')]) beginsAnew(place);
  $('#xcMoney').addEventListener('submit', (event) => void sendMoney(event));
  $('#xcKept').addEventListener('submit', (event) => void act(event));
}
