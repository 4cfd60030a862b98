// The terminal's keys: operations with a payment, and services that open below it.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { openCards } from '../own-pages.ts';
import { openTile, render } from '../page.ts';
import { posEur } from '../rules/pos-terminal.ts';
import { say } from '../status-line.ts';
import { posCrypto } from './crypto.ts';
import { posLoadLedger } from './ledger.ts';
import { posActionPanel } from './panel.ts';
import { start } from './payment.ts';
import { posReceipts } from './receipts.ts';
import { fillDraft, isLocked, isShared, terminal } from './terminal.ts';
import { posTransfers } from './transfers.ts';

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
  openTile('accounts');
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

export function keys(): HTMLElement[] {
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
