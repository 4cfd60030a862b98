// The checkout's administration, above the terminal in the back office: its own till, its services, the wallets that receive, and who waits.
import { type Children, fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import type { CheckoutIpRequest, CheckoutService, PosTower } from '../rules/pos-tower.ts';
import { say } from '../status-line.ts';
import { recordRow, row, table } from '../table.ts';
import { CHECKOUT, posCheckoutSwitch, posTowerLoad, posTowerSwitch, reject, state } from './checkout.ts';
import { receiving } from './receiving.ts';

const SHOWN_REQUESTS = 30;

const toggle = (label: string, words: string, isOn: boolean, disabled: boolean, press: () => void): HTMLElement =>
  h(
    'div',
    { class: 'pos-switch' },
    h('span', {}, label),
    h('input', {
      type: 'checkbox',
      role: 'switch',
      'aria-label': words,
      checked: isOn,
      disabled,
      // It shows what is stored, not what was pressed.
      onchange({ currentTarget }) {
        const control = currentTarget as HTMLInputElement;
        const line = control.parentElement!;
        control.checked = isOn;
        // Another one stands there once it is saved.
        goOnAt(() => line.querySelector('input'));
        press();
      },
      dataset: { key: `${label} ${isOn}` },
    }),
  );

export function towerSection(): HTMLElement {
  const { tower, error, busy } = state;
  const section = (...children: Children): HTMLElement =>
    fill(h('section', { class: 'panel pos-tower', 'aria-label': 'Checkout' }), ...children);
  if (error) return section(h('p', {}, error));
  if (!tower) {
    if (!busy) void posTowerLoad();
    return section(h('p', {}, 'Loading…'));
  }
  const name = `${tower.tower} · Web POS Bank`;
  return section(
    toggle(
      name,
      `${name} · ${tower.open ? 'open' : 'closed'}`,
      tower.open,
      !!busy || !tower.canManageCheckout,
      () => void posTowerSwitch(!tower.open),
    ),
    tower.canManageCheckout ? services(tower) : [],
    table(
      ['When', 'Tower', 'Member', 'Payment', 'Reference', 'Amount', 'Result'],
      tower.payments.map((one) =>
        row([
          new Date(one.at).toLocaleString(),
          one.tower,
          one.member,
          `${one.way} · ${one.operation}`,
          one.reference,
          one.amount,
          one.result,
        ]),
      ),
      'No payment yet.',
      listed('Payments of the tower'),
    ),
  );
}

const listed = (name: string) => ({ name, class: 'bk-table pos-table' });

const SERVICES: readonly [service: CheckoutService, label: string][] = [
  ['stripe', 'Card Payments · Stripe · Always active'],
  ['wire', 'Bank transfer · SEPA / instant'],
  ['ip', 'Industry interbank · IP-IP'],
  ['crypto', 'Crypto payments'],
];

function openIpServer(): void {
  const look = { name: 'ip-to-ip-transfer', title: 'IP-to-IP Transfer Server', width: 1380, height: 940, separate: true };
  if (!window.zuntDesktopWindow?.('/admin/bank/holvant/direct-transfer', look))
    say('Open the interbank server from the administrator desk.', true);
}

function services({ services: on }: PosTower): Children {
  const isBusy = !!state.busy;
  return [
    h('h3', {}, 'Checkout payment services · Admin POS'),
    SERVICES.map(([service, label]) =>
      toggle(
        label,
        `${label} · ${on[service] ? 'on' : 'off'}`,
        on[service],
        isBusy || service === 'stripe',
        () => void posCheckoutSwitch(service, !on[service]),
      ),
    ),
    receiving(),
    h('button', { class: 'button', type: 'button', disabled: !on.ip || isBusy, onclick: openIpServer }, 'Open IP-to-IP Payment Server'),
    h('h3', {}, 'IP-to-IP registrations · Administrator review'),
    table(
      [
        'Date',
        'Reference / order',
        'Buyer contact',
        'Products / amount',
        'Originating bank',
        'Authorization',
        'Documents',
        'Status / action',
      ],
      state.requests.slice(0, SHOWN_REQUESTS).map(requestRow),
      'No interbank registrations.',
      listed('IP-to-IP registrations · Administrator review'),
    ),
  ];
}

function requestRow(one: CheckoutIpRequest): HTMLTableRowElement {
  const {
    id,
    at,
    reference,
    orderId,
    contactName,
    contactEmail,
    items,
    amount = '0',
    currency = 'EUR',
    bankName,
    ip,
    documents,
    status = 'admin-review',
  } = one;
  const products = items.map(({ productName, productSlug, quantity }) => `${productName || productSlug} ×${quantity}`).join('; ') || '-';
  const link = ({ name }: { name: string }, place: number): HTMLElement =>
    h('a', { href: `${CHECKOUT}/ip/document/${encodeURIComponent(id)}/${place + 1}`, download: name }, name);
  const away = h(
    'button',
    { class: 'button', type: 'button', disabled: !!state.busy, onclick: () => void reject(one) },
    'Reject · release inventory',
  );
  return recordRow(id, [
    new Date(at).toLocaleString(),
    [h('strong', {}, reference), orderId ? h('small', {}, `Order ${orderId}`) : ''],
    [contactName || '-', contactEmail ? h('small', {}, contactEmail) : ''],
    [products, h('strong', {}, `${amount} ${currency}`)],
    [bankName || '-', ip ? ` · ${ip}` : ''],
    one.authorized || '-',
    documents.map(link),
    [status, status === 'admin-review' && orderId ? away : ''],
  ]);
}
