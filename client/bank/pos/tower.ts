// The checkout's administration, above the terminal in the back office: its own till, its services, the wallets that receive, and who waits.
import { ApiError, askServer } from '#page/ask-server.ts';
import { sendUntilHeard } from '#page/request-ids.ts';
import { retry, waitsWithoutEnd } from '#page/retry.ts';
import { ADMIN_SESSION } from '#page/rules/session-header.ts';
import { type Children, fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import type { CheckoutIpRequest, CheckoutService, CryptoReceivingConfig, PosTower, ReceivingCurrency } from '../rules/pos-tower.ts';
import { say } from '../status-line.ts';
import { recordRow, row, table } from '../table.ts';
import { posChoices } from './choices.ts';
import { drawAgain } from './terminal.ts';

const CHECKOUT = '/dezezir/checkout';
/** Fifty may be added to the three that are always offered. */
const MOST_CURRENCIES = 53;
const SHOWN_REQUESTS = 30;

const state = {
  tower: undefined as PosTower | undefined,
  error: '',
  receiving: undefined as CryptoReceivingConfig | undefined,
  requests: [] as CheckoutIpRequest[],
  editor: undefined as { symbol: string; network: string; address: string } | undefined,
  /** Each opening of the editor shows what is stored, whatever was typed in the one before. */
  opened: 0,
  busy: '' as '' | 'load' | 'tower' | 'services' | 'crypto' | 'requests',
};

/**
 * What is read comes as soon as the line brings it: else buyers who wait would look like none. What is written says how something is to be,
 * and is the same when it is sent twice.
 */
function posCheckoutFetch<Answer>(path: string, otherwise: string, body?: unknown): Promise<Answer> {
  const isRead = body === undefined;
  const ask = (): Promise<Answer> =>
    askServer(CHECKOUT + path, {
      method: isRead ? 'GET' : 'POST',
      headers: { 'Content-Type': 'application/json', ...ADMIN_SESSION },
      body: JSON.stringify(body),
      goesAgain: !isRead,
      otherwise,
    });
  return isRead ? retry(ask, { waits: waitsWithoutEnd() }) : sendUntilHeard(ask);
}

async function posTowerLoad(): Promise<void> {
  state.busy = 'load';
  try {
    state.tower = await posCheckoutFetch<PosTower>('/pos', "Only the administrator sees the tower's POS.");
    if (state.tower.canManageCheckout) {
      const [receiving, waiting] = await Promise.all([
        posCheckoutFetch<CryptoReceivingConfig>('/crypto/receiving/admin', '').catch(() => undefined),
        posCheckoutFetch<{ requests: CheckoutIpRequest[] }>('/ip/requests', '').catch(() => ({ requests: [] })),
      ]);
      state.receiving = receiving;
      state.requests = waiting.requests;
    }
  } catch (failure) {
    state.error = failure instanceof ApiError ? failure.message : "The tower's POS could not be loaded.";
  }
  state.busy = '';
  drawAgain();
}

/** One change at a time; its answer is what stands there afterwards. */
async function change(kind: 'tower' | 'services' | 'crypto' | 'requests', work: () => Promise<void>): Promise<void> {
  if (state.busy || !state.tower?.canManageCheckout) return;
  state.busy = kind;
  // What went wrong the last time no longer holds.
  say();
  drawAgain();
  try {
    await work();
  } catch (failure) {
    say((failure as Error).message, true);
  }
  state.busy = '';
  drawAgain();
}

const posTowerSwitch = (open: boolean): Promise<void> =>
  change('tower', async () => {
    const answer = await posCheckoutFetch<{ open: boolean }>('/pos', 'The switch could not be saved.', { open });
    state.tower!.open = answer.open;
  });

const posCheckoutSwitch = (service: CheckoutService, open: boolean): Promise<void> =>
  change('services', async () => {
    const words = 'The checkout service setting could not be saved.';
    const answer = await posCheckoutFetch<Pick<PosTower, 'services'>>('/services', words, { service, open });
    state.tower!.services = answer.services;
  });

async function posCryptoSave(enabled: boolean): Promise<void> {
  const { editor } = state;
  if (!editor) return;
  const { symbol, network } = editor;
  const address = editor.address.trim();
  if (!symbol) {
    say('Select a payment currency from the top 50.', true);
    return;
  }
  if (enabled && !(network && address)) {
    say('Select a blockchain and enter the receiving address.', true);
    return;
  }
  const known = state.receiving!.currencies.find((one) => one.symbol === symbol);
  const seen = known?.routes.find((route) => route.network === network)?.address ?? '';
  await change('crypto', async () => {
    const body = enabled ? { symbol, network, address, enabled, seen } : { symbol, enabled };
    const words = 'The receiving currency could not be saved.';
    const path = '/crypto/receiving/admin';
    const answer = await posCheckoutFetch<Pick<CryptoReceivingConfig, 'currencies'>>(path, words, body).catch(async (failure) => {
      // The next press puts it in place of what a colleague has written.
      if (failure.status === 409) state.receiving = await posCheckoutFetch<CryptoReceivingConfig>(path, words);
      throw failure;
    });
    state.receiving!.currencies = answer.currencies;
    state.editor = undefined;
  });
}

const reject = ({ id }: CheckoutIpRequest): Promise<void> =>
  change('requests', async () => {
    const answer = await posCheckoutFetch<{ status: string }>(
      `/ip/requests/${encodeURIComponent(id)}/reject`,
      'The pending request was not updated.',
      {},
    );
    state.requests = state.requests.map((one) => (one.id === id ? { ...one, status: answer.status } : one));
  });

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
        (currentTarget as HTMLInputElement).checked = isOn;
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

const isReceiving = ({ enabled, routes }: ReceivingCurrency): boolean => enabled && routes.some((route) => route.enabled);

function receiving(): Children {
  const config = state.receiving;
  if (!config) return [];
  const isBusy = !!state.busy;
  const { currencies, catalogue } = config;
  const edit = (editor: typeof state.editor) => (): void => {
    state.editor = editor;
    state.opened += 1;
    drawAgain();
  };
  const open = ({ symbol, routes }: ReceivingCurrency): (() => void) => {
    const route = routes.find(({ enabled }) => enabled) ?? routes[0];
    return edit({ symbol, network: route?.network ?? 'Ethereum', address: route?.address ?? '' });
  };
  const free = catalogue.filter(({ symbol }) => !currencies.some((one) => one.symbol === symbol));
  return [
    h('h3', {}, 'Crypto payments · accepted currencies'),
    h('p', { class: 'quiet' }, 'ZG · EURC · USDC · additional currencies from the top 50'),
    h(
      'div',
      { class: 'pos-rail' },
      currencies.map((one) =>
        h(
          'button',
          {
            class: 'button',
            type: 'button',
            disabled: isBusy,
            'aria-pressed': String(state.editor?.symbol === one.symbol),
            onclick: open(one),
          },
          one.symbol + (isReceiving(one) ? ' ✓' : ' · Off'),
        ),
      ),
      h(
        'button',
        {
          class: 'button',
          type: 'button',
          'aria-label': 'Add payment currency from top 50',
          disabled: isBusy || currencies.length >= MOST_CURRENCIES,
          onclick: edit({ symbol: free[0]?.symbol ?? '', network: 'Ethereum', address: '' }),
        },
        '+',
      ),
    ),
    editorOf(config, free, isBusy),
  ];
}

function editorOf({ currencies, networks }: CryptoReceivingConfig, free: CryptoReceivingConfig['catalogue'], isBusy: boolean): Children {
  const { editor } = state;
  if (!editor) return [];
  const isKnown = currencies.some(({ symbol }) => symbol === editor.symbol);
  const offered = isKnown
    ? ([[editor.symbol, editor.symbol]] as const)
    : free.map(({ symbol, name }) => [symbol, `${symbol} · ${name}`] as const);
  // Whoever writes an address while a switch is saved goes on writing.
  const isSaving = state.busy === 'crypto';
  const network = (name: string): void => {
    Object.assign(editor, { network: name, address: '' });
    drawAgain();
  };
  const key = (label: string, disabled: boolean, press: () => unknown): HTMLElement =>
    h('button', { class: 'button', type: 'button', disabled, onclick: () => void press() }, label);
  return [
    h(
      'div',
      { class: 'pos-form', dataset: { key: `editor ${state.opened}` } },
      posChoices('receiving', 'Payment currency', offered, editor.symbol, (symbol) => Object.assign(editor, { symbol }), isSaving),
      posChoices(
        'blockchain',
        'Blockchain',
        networks.map((name) => [name, name] as const),
        editor.network,
        network,
        isSaving,
      ),
      h(
        'label',
        // Another network has addresses of its own.
        { class: 'field', dataset: { key: `address ${editor.network}` } },
        'Receiving wallet address',
        h('input', {
          maxlength: 128,
          autocomplete: 'off',
          spellcheck: 'false',
          value: editor.address,
          disabled: isSaving,
          oninput({ currentTarget }) {
            editor.address = (currentTarget as HTMLInputElement).value;
          },
        }),
      ),
      h(
        'div',
        { class: 'actions' },
        key('Activate receiving wallet', isBusy || !editor.symbol, () => posCryptoSave(true)),
        isKnown && key('Deactivate currency', isBusy, () => posCryptoSave(false)),
        key('Cancel', false, () => {
          state.editor = undefined;
          drawAgain();
        }),
      ),
    ),
  ];
}
