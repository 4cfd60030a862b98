// The card terminal: a drawn till with its printer, and a watchdog that names refused payments.
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { bank } from '../page.ts';
import { refusals } from '../rules/pos-terminal.ts';
import type { Screen } from '../screens.ts';
import { draftFields } from './draft-fields.ts';
import { posGatewayControl } from './gateway.ts';
import { keys } from './keys.ts';
import { loadWhenWanted } from './ledger.ts';
import { panelShown } from './panel.ts';
import { payment } from './payment.ts';
import { printer } from './printer.ts';
import { ratesBox } from './rates.ts';
import { isShared, terminal } from './terminal.ts';
import { towerSection } from './tower.ts';
import './pos.css';

export const screen: Screen = () => {
  loadWhenWanted();
  const { panel } = terminal;
  panelShown(!!panel);
  return [
    h('header', { class: 'pos-head' }, h('h2', {}, 'POS MANAGEMENT'), lights()),
    ...(bank.back ? [towerSection()] : []),
    ...(bank.back || isShared() ? [] : [posGoldView()]),
    h('div', { class: 'pos' }, till(), printer(), posWatchdog()),
    // Moved into a new drawing, it would lose the keyboard of whoever writes in it.
    ...(panel ? [lasting(panel.dataset.key!, [panel], () => ({ node: panel }))] : []),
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
