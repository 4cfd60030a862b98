// The card terminal: a drawn till with its printer, and a watchdog that names refused payments.
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { stillThere } from '#windows/frames.ts';
import { openCards } from '../own-pages.ts';
import { bank, render } from '../page.ts';
import { POS_CURRENCIES } from '../rules/pos-engine.ts';
import {
  amountText,
  brandPicture,
  findAuthorization,
  isCode,
  type Mti,
  type PosPending,
  posBrands,
  posEur,
  posMakeSlip,
  refusals,
} from '../rules/pos-terminal.ts';
import type { Screen } from '../screens.ts';
import { say } from '../status-line.ts';
import { posChoices, posField } from './choices.ts';
import { codeField, codeInput, sayAtCode } from './code-field.ts';
import { posCrypto } from './crypto.ts';
import { posGatewayControl } from './gateway.ts';
import { posActionPanel } from './panel.ts';
import { printer } from './printer.ts';
import { ratesBox } from './rates.ts';
import { drawAgain, fillDraft, isLocked, isShared, loadWhenWanted, posBankSend, posLoadLedger, terminal, whileLocked } from './terminal.ts';
import { towerSection } from './tower.ts';
import { posTransfers } from './transfers.ts';
import './pos.css';

const LONGEST_AMOUNT = 9;

type Parts = (HTMLElement | false | undefined)[];

export const screen: Screen = () => {
  loadWhenWanted();
  const { panel } = terminal;
  return [
    h('header', { class: 'pos-head' }, h('h2', {}, 'POS MANAGEMENT'), lights()),
    ...(bank.back ? [towerSection()] : []),
    ...(bank.back || isShared() ? [] : [posGoldView()]),
    h('div', { class: 'pos' }, till(), printer(), posWatchdog()),
    ...(panel ? [panel] : []),
  ];
};

const light = (kind: string, words: string): HTMLElement => h('span', { class: `pos-light is-${kind}` }, h('i'), words);

function lights(): HTMLElement {
  const { slip, isBusy, pending } = terminal;
  const isRefused = !isBusy && slip?.status === 'PAYMENT FAILED';
  const isDone = !isBusy && !pending && !!slip;
  const isBooked = !isBusy && (slip?.status === 'PAYMENT SUCCESSFUL' || slip?.status === 'REFUND SUCCESSFUL');
  return h(
    'div',
    { class: 'pos-lights', role: 'status', 'aria-label': 'Simulated payment and clearing status' },
    isRefused ? light('bad', 'Rejected') : isDone ? light('good', 'Simulator approved') : light('idle', 'Waiting for payment'),
    isBooked ? light('booked', 'Simulator ledger booked · no bank clearing') : light('idle', 'Waiting for clearing'),
  );
}

const GOLD: readonly [title: string, picture: IconName, words: string][] = [
  ['Innovative financial platform', 'i-landmark', 'Cards, accounts and digital assets at one till.'],
  ['Immediate access to capital', 'i-coins', 'What was paid is booked within the same second.'],
  ['Speed, flexibility and confidence', 'i-zap', 'A lost answer never books a payment twice.'],
];

const posGoldView = (): HTMLElement =>
  h(
    'section',
    { class: 'pos-gold', 'aria-labelledby': 'posGold' },
    h('h3', { id: 'posGold' }, 'Take a payment wherever you are'),
    GOLD.map(([title, picture, words]) => h('div', {}, icon(picture), h('strong', {}, title), h('span', {}, words))),
  );

function posWatchdog(): HTMLElement {
  const list = refusals(terminal.ledger, terminal.slip);
  return h(
    'section',
    { class: 'panel pos-watchdog', 'aria-label': 'Watchdog' },
    light('good', 'Watching'),
    h('img', { src: '/bank-assets/watchdog.svg', width: 760, height: 695, loading: 'lazy', alt: 'ZUNT Gateway Guard watchdog' }),
    list.length > 0 &&
      h(
        'ul',
        { 'aria-label': 'Payments refused' },
        list.map(({ id, amount, why }) => h('li', { dataset: { key: id } }, h('strong', {}, `Refused · ${amount}`), h('span', {}, why))),
      ),
  );
}

function till(): HTMLElement {
  const { filled, slip, isBusy } = terminal;
  const display = isBusy
    ? 'PROCESSING…'
    : slip
      ? [slip.status, slip.amount, `Response: ${slip.responseCode || '—'}`, `Request: ${slip.requestId}`, slip.detail].join('\n')
      : 'DEZEZir WEB POS\nREADY\nEnter amount and select payment.';
  return h(
    'section',
    { class: 'pos-till', tabindex: 0, 'aria-label': 'Scrollable POS screen' },
    h(
      'header',
      {},
      h('img', { class: 'pos-logo', src: '/pos-assets/DEZEZirWhite.png', alt: 'DEZEZir', height: 22 }),
      h('strong', {}, 'WEB POS'),
      posGatewayControl(),
    ),
    h(
      'div',
      { class: 'pos-screen' },
      h('div', { class: 'pos-draft', dataset: { key: `draft ${filled}` } }, draftFields(), ratesBox()),
      h(
        'div',
        { class: 'pos-pay', dataset: { key: `pay ${filled}` } },
        h(
          'output',
          { class: `pos-display${slip?.responseCode === '00' ? ' is-good' : ''}`, 'aria-label': 'POS transaction display' },
          display,
        ),
        payment(),
      ),
      h('div', { class: 'pos-keys' }, keys()),
    ),
  );
}

const set =
  (name: 'mode' | 'brand' | 'customBrand' | 'cardPresence' | 'invoiceSource' | 'invoice') =>
  (value: string): void => {
    Object.assign(terminal.draft, { [name]: value });
  };

function draftFields(): Parts {
  const { draft } = terminal;
  const isOff = isLocked();
  const typed = (name: 'customBrand' | 'invoice', label: string, maxlength: number): HTMLElement => {
    const node = posField(name, label, draft[name], { maxlength });
    const input = node.querySelector('input')!;
    input.disabled = isOff;
    input.dataset.posField = name;
    return heard(node, set(name));
  };
  const rail = (
    name: 'mode' | 'cardPresence' | 'invoiceSource',
    label: string,
    options: readonly (readonly [string, string])[],
  ): HTMLElement => posChoices(name, label, options, draft[name], set(name), isOff);
  const brand = (value: string): void => {
    draft.brand = value;
    drawAgain();
  };
  return [
    rail('mode', 'Processing mode', [
      ['online', 'Online'],
      ['offline', 'Offline'],
    ]),
    posChoices(
      'brand',
      'Card brand',
      posBrands.map((name) => [name, name, brandPicture(name)] as const),
      draft.brand,
      brand,
      isOff,
    ),
    draft.brand === 'Other' && typed('customBrand', 'Other card brand (if selected)', 40),
    posChoices(
      'currency',
      'Currency',
      POS_CURRENCIES.map((name) => [name, name] as const),
      draft.currency,
      chooseCurrency,
      isOff,
    ),
    rail('cardPresence', 'Card presence', [
      ['not-present', 'Card not present'],
      ['nfc', 'Card present · NFC'],
      ['nft', 'Card present · NFT'],
    ]),
    rail('invoiceSource', 'Invoice source', [
      ['manual', 'Manual entry'],
      ['checkout', 'From checkout'],
    ]),
    h('div', { class: 'pos-pair' }, typed('invoice', 'Invoice number', 64), codeField()),
  ];
}

/** `fill` brings listeners over only from elements that were built with them. */
function heard(node: HTMLElement, change: (value: string) => void): HTMLElement {
  const input = node.querySelector('input')!;
  const own = h('input', { oninput: ({ currentTarget }) => change((currentTarget as HTMLInputElement).value) });
  for (const { name, value } of input.attributes) own.setAttribute(name, value);
  input.replaceWith(own);
  return node;
}

function chooseCurrency(currency: string): void {
  Object.assign(terminal, { ledger: undefined, slip: undefined, copy: undefined, chosen: '', codeEdited: false });
  // The fields stay, so that arrow keys go on from one currency to the next.
  Object.assign(terminal.draft, { currency, authorizationReference: '' });
  codeInput()!.value = '';
  sayAtCode('');
  void posLoadLedger();
  render();
}

const amountInput = (): HTMLInputElement => bank.view.querySelector<HTMLInputElement>('[data-pos-field="amount"]')!;

/** A finger goes on at the keys below it, which a phone's own keyboard would cover. */
function goOnAtAmount(): void {
  if (!matchMedia('(pointer: coarse)').matches) amountInput().focus();
}

function writeAmount(text: string): void {
  amountInput().value = text;
  terminal.draft.amount = text;
}

function payment(): Parts {
  const { draft, isBusy } = terminal;
  const isOff = isLocked();
  const press = (sign: string): void => {
    const { value } = amountInput();
    if (sign === '⌫') writeAmount(value.slice(0, -1));
    else if (value.length < LONGEST_AMOUNT) writeAmount(value + sign);
  };
  return [
    h(
      'label',
      { class: 'pos-amount' },
      h('span', {}, `Amount · ${draft.currency}`),
      h('input', {
        inputmode: 'decimal',
        autocomplete: 'off',
        placeholder: '0.00',
        maxlength: LONGEST_AMOUNT,
        value: draft.amount,
        disabled: isOff,
        dataset: { posField: 'amount' },
        oninput({ currentTarget }) {
          draft.amount = (currentTarget as HTMLInputElement).value;
        },
      }),
    ),
    h(
      'div',
      { class: 'pos-pad' },
      [...'123456789.0⌫'].map((sign) =>
        h(
          'button',
          // With keys one writes into the amount itself, and goes on to the payment.
          { type: 'button', tabindex: -1, disabled: isOff, 'aria-label': sign === '⌫' ? 'Delete' : sign, onclick: () => press(sign) },
          sign === '⌫' ? icon('i-delete') : sign,
        ),
      ),
    ),
    h(
      'button',
      { class: 'button primary pos-now', type: 'button', disabled: isOff, onclick: () => void start('pay') },
      isBusy ? 'Processing payment…' : 'Pay now',
    ),
    terminal.pending &&
      h(
        'button',
        { class: 'button pos-again', type: 'button', disabled: isBusy, onclick: () => void posBankSend() },
        'Retry pending request',
      ),
    h('small', { class: 'pos-note' }, 'Do not enter a card PIN. Payment authorization status is displayed in the transaction result.'),
    h(
      'button',
      {
        class: 'button',
        type: 'button',
        disabled: isBusy,
        onclick() {
          writeAmount('');
          goOnAtAmount();
        },
      },
      'Clear amount',
    ),
  ];
}

/** With the payment whose receipt was chosen, or which is found by its code; or a new payment. What was paid on another device meanwhile is found as well. */
async function start(operation: PosPending['operation'], isThere = stillThere(), isFresh = false): Promise<void> {
  const { draft, ledger } = terminal;
  let { amount } = draft;
  let originalId = '';
  if (operation !== 'pay' && operation !== '0100') {
    const original =
      ledger?.transactions.find(({ id }) => id === terminal.chosen) ??
      findAuthorization(ledger, draft.authorizationReference, draft.currency);
    if (!original && !isFresh && isCode(draft.authorizationReference)) {
      // What was pressed is done with what stands there: nobody types the next customer's amount meanwhile.
      await whileLocked(posLoadLedger);
      return start(operation, isThere, true);
    }
    if (!original) {
      sayAtCode('Enter the original authorization code for this transaction. Or choose its receipt under Receipts.');
      if (isThere()) codeInput()?.focus();
      return;
    }
    const { brand, ...metadata } = original.metadata;
    const isOffered = posBrands.includes(brand);
    fillDraft({ ...metadata, brand: isOffered ? brand : 'Other', customBrand: isOffered ? '' : brand });
    if (operation !== '0200' || !amount.trim()) amount = (original.amountMinor / 100).toFixed(2);
    originalId = original.id;
  } else if (!amount.trim()) {
    // After a payment the amount is empty: pressed once more, that payment's slip stays, and nobody takes it for refused.
    say('Enter amount and select payment.');
    if (isThere()) goOnAtAmount();
    return;
  }
  fillDraft({ amount: amountText(amount) });
  void posBankSend(operation, draft.amount, originalId);
}

function chooseOffline(): void {
  fillDraft({ mode: 'offline' });
  render();
  say('Offline selected. Enter the Payment Pre-Authorisation Code before payment.');
}

/** With what was paid in other windows and on other devices meanwhile. */
async function tellBalances(): Promise<void> {
  say('Loading simulator accounts');
  await posLoadLedger();
  const { ledger, draft } = terminal;
  if (!ledger) return say('The terminal is not available', true);
  const { customer, merchant } = ledger;
  const [own, held, other] = [customer.balanceMinor, customer.heldMinor, merchant.balanceMinor].map((minor) =>
    posEur(minor, draft.currency),
  );
  say(`Customer ${own} · Reserved ${held} · Merchant ${other}`);
}

function goBack(): void {
  if (isShared()) {
    say('This shared demonstration contains only the POS simulator.');
    return;
  }
  bank.tile = 'accounts';
  render();
}

function posServices(title: string): void {
  posActionPanel(title).node.textContent = 'This service requires its provider connection. No debit or booking has been made.';
}

function posOpenCards(): void {
  if (!isShared()) {
    void openCards();
    return;
  }
  posActionPanel('Card composer').node.append(
    h('p', {}, 'Card creation requires your own signed-in account. The shared POS session does not grant account access.'),
    h('a', { class: 'button', href: '/marketplace/hall/holvant/card-suite' }, 'Open card composer'),
  );
}

/** Every receipt of the ledger, to be printed again; also those of other windows and devices. */
function posReceipts(): void {
  const { node, isOpen } = posActionPanel('Receipts');
  if (terminal.ledger) showReceipts(node);
  else node.textContent = 'Loading simulator accounts';
  void posLoadLedger().then(() => isOpen() && showReceipts(node));
}

function showReceipts(node: HTMLElement): void {
  const receipts = [...(terminal.ledger?.receipts ?? [])].reverse();
  const choose =
    ({ response, message }: (typeof receipts)[number]) =>
    (): void => {
      const copy = posMakeSlip(response, message);
      Object.assign(terminal, { codeEdited: false, copy, chosen: copy.paymentId ?? '', panel: undefined });
      render();
    };
  const names: Record<Mti, string> = { '0100': 'Authorization', '0220': 'Settlement', '0200': 'Refund', '0400': 'Reversal' };
  const rows = receipts.map((receipt) => {
    const { message, response } = receipt;
    const words = [response.requestId.slice(0, 12), names[message.mti], `${message.amount} ${message.currency}`].join(' · ');
    return h('button', { class: 'row', type: 'button', onclick: choose(receipt), dataset: { key: response.requestId } }, words);
  });
  fill(node, rows.length > 0 ? rows : terminal.ledger ? 'No receipts yet.' : 'The terminal is not available');
}

function keys(): Parts {
  const isOff = isLocked();
  const key = (label: string, picture: IconName, press: () => unknown, title?: string): HTMLElement =>
    h('button', { type: 'button', disabled: isOff, title, onclick: () => void press() }, icon(picture), h('span', {}, label));
  const service = (label: string, picture: IconName, press: () => unknown): HTMLElement => key(label, picture, press, 'Open service');
  return [
    key('Standard payment', 'i-credit-card', () => start('pay')),
    key('Offline payment', 'i-cloud-off', chooseOffline),
    service('Crypto payment', 'i-bitcoin', () => posCrypto('payment')),
    service('Crypto exchange', 'i-arrow-left-right', () => posCrypto('exchange')),
    service('FX exchange', 'i-euro', () => posTransfers('fx')),
    service('Send money', 'i-send', () => posTransfers('send')),
    service('Card to account', 'i-landmark', () => posTransfers('cardAccount')),
    service('Card to card', 'i-layers', () => posTransfers('cardCard')),
    service('Create card', 'i-circle-plus', posOpenCards),
    service('SIM top-up', 'i-smartphone', () => posServices('SIM top-up')),
    service('ZUNT Greens', 'i-leaf', () => posCrypto('greens')),
    service('ZGi / ZUNT Connect', 'i-sprout', () => posCrypto('greens')),
    key('Pre-authorize', 'i-clock', () => start('0100')),
    key('Charge Back / Refund', 'i-undo-2', () => start('0200')),
    key('Back to accounts', 'i-arrow-left', goBack),
    key('Account balances', 'i-scale', tellBalances),
    key('Receipts', 'i-receipt-text', posReceipts),
    key('Settle authorization', 'i-check-check', () => start('0220')),
    key('Reverse authorization', 'i-rotate-ccw', () => start('0400')),
  ];
}
