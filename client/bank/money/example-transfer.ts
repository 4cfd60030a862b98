// Sending money between the accounts of a visitor's example, which has no others to send to.
import { h } from '#ui/h.ts';
import { book } from '../act.ts';
import { bank, shownAccount, typeLabel } from '../page.ts';
import { amountField, feeNote, field, form, payerOf, select } from '../parts.ts';
import { activeOf } from '../rules/accounts.ts';
import type { BankAccount } from '../rules/records.ts';

function destination(accounts: readonly BankAccount[], from: BankAccount): HTMLLabelElement {
  const other = accounts.find(({ id }) => id !== from.id) ?? from;
  const choices = accounts.map(({ id, number, type, currency }) => [id, `${number} · ${typeLabel(type)} · ${currency}`] as const);
  return field('To account', select('to', choices, other.id));
}

export function sendMoney(): HTMLElement[] {
  const accounts = activeOf(bank.data!.accounts);
  const shown = shownAccount();
  const from = payerOf('sending', accounts) ?? accounts.find(({ id }) => id === shown?.id) ?? accounts[0];
  if (!from) return [];
  const choices = accounts.map(({ id, number, balanceText }) => [id, `${number} · ${balanceText}`] as const);
  const text = h('input', { name: 'text', value: 'Transfer', maxlength: 140, autocomplete: 'off' });
  const reference = h('input', { name: 'reference', maxlength: 60, autocomplete: 'off' });
  return [
    h('h2', {}, 'SEND MONEY'),
    form(
      'sending',
      ({ from, to = '', amount, text, reference }) =>
        book({ path: '/transfers', body: { from, to: to.trim(), amount, text, reference }, done: 'Sent.', form: 'sending' }),
      h('h3', {}, 'Internal DEZEZir transfer'),
      field('From', select('from', choices, from.id)),
      destination(accounts, from),
      amountField(),
      field('Text', text),
      field('Reference', reference),
      h('button', { class: 'button primary', name: 'send' }, 'Send'),
      feeNote('transfer', 'Fee'),
    ),
  ];
}
