import { h } from '#ui/h.ts';
import { typeLabel } from './page.ts';
import { money } from './parts.ts';
import type { BankAccount } from './rules/records.ts';

export const NO_ACCOUNT = 'No account in this building yet.';

export function accountCard(account: BankAccount, isShown: boolean, open: () => void): HTMLButtonElement {
  const { id, number, type, status, currency, balance, available, sponsoredBy, holderName, company, managed } = account;
  return h(
    'button',
    {
      class: 'panel bk-account',
      type: 'button',
      'aria-pressed': String(isShown),
      dataset: { key: id },
      onclick: open,
    },
    h('strong', {}, typeLabel(type), sponsoredBy && ` · from ${sponsoredBy.name}`),
    h('small', { class: 'number' }, number, status !== 'active' && ' · blocked'),
    (company || managed) && h('small', { class: 'holder' }, holderName),
    h('span', { class: 'balance' }, money(balance, currency)),
    available !== undefined && h('small', { class: 'available' }, 'available ', money(available, currency)),
  );
}
