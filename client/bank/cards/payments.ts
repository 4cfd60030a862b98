// What was paid with an account's cards.
import { h } from '#ui/h.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank } from '../page.ts';
import { money } from '../parts.ts';
import { sectorLabel } from '../rules/cards.ts';
import type { BankAccount, CardPayment } from '../rules/records.ts';
import { when } from '../when.ts';

const STATUS = { successful: 'Successful', reversed: 'Reversed', rejected: 'Rejected' };

function line({ accountNumber, debitedAt, card, merchant, sector, paidAt, currency, amount, status, reason }: CardPayment) {
  const waits = status === 'successful' ? 'At the next reconciliation' : '—';
  return h(
    'tr',
    {},
    h('td', { class: 'account number' }, accountNumber),
    h('td', { class: debitedAt ? 'debited at' : 'debited' }, debitedAt ? when(debitedAt) : waits),
    h('td', { class: 'card' }, card),
    h('td', { class: 'merchant' }, merchant),
    h('td', { class: 'sector' }, sectorLabel(sector)),
    h('td', { class: 'paid' }, when(paidAt)),
    h('td', { class: 'paid-amount amount' }, money(amount, currency)),
    h('td', { class: `status bk-pay-${status}` }, [STATUS[status], status === 'rejected' && reason].filter(Boolean).join(' · ')),
  );
}

export function cardPayments({ number }: Pick<BankAccount, 'number'>): HTMLElement[] {
  const payments = (bank.data!.cardPayments ?? []).filter(({ accountNumber }) => accountNumber === number);
  if (!payments.length) return [];
  const table = longTable(wholeList(payments), {
    name: 'Card payments',
    class: 'bk-payments',
    columns: ['Account number', 'Debited', 'Card', 'Merchant', 'Sector', 'Paid', 'Amount', 'Status'],
    key: ({ no }) => no,
    line,
  });
  const look = { class: 'panel bk-table bk-paid', tabindex: 0, role: 'region', 'aria-label': 'Card payments' };
  return [h('h2', {}, 'CARD PAYMENTS'), h('div', { ...look, dataset: { key: `payments ${number}` } }, table)];
}
