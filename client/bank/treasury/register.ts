// The accounts that the bank keeps at other banks, with all that payers need.
import { h } from '#ui/h.ts';
import { countryName } from '../countries.ts';
import { render } from '../page.ts';
import { field, folded, select } from '../parts.ts';
import { isFound, type NetworkAccount } from '../rules/treasury.ts';
import { treasury } from './book.ts';
import { edit, entryOf, isEdited, NEW, register, registerForm } from './register-form.ts';

function entry(record: NetworkAccount): HTMLElement {
  const { id, label, currency, bankName, accountNumber, accountType, country, accountHolder, aba, commonAccountId } = record;
  const common = treasury.book!.accounts.find((one) => one.id === commonAccountId);
  const facts: [string, string][] = [
    ['Bank', bankName],
    ['Country', countryName(country)],
    ['Currency', currency],
    ['Account holder', accountHolder],
    [accountType === 'iban' ? 'IBAN' : 'Account number', accountNumber],
    ['ABA routing number', aba || '—'],
    ['Common account', common ? `${common.number} · ${common.name} · ${common.currency}` : 'Not linked'],
  ];
  const more: [string, string][] = [
    ['Account holder address', record.holderAddress],
    ['Bank address', record.bankAddress],
    ['BIC / SWIFT', record.bic],
    ['Transit number', record.transitNumber],
    ['Institution number', record.institutionNumber],
    ['Intermediary bank', record.intermediaryBank],
    ['Intermediary BIC / SWIFT', record.intermediaryBic],
    ['Intermediary account', record.intermediaryAccount],
    ['Payment reference', record.reference],
    ['Source / SSI reference', record.evidence],
  ];
  return folded(
    entryOf(id),
    [[label, currency, bankName, `…${accountNumber.slice(-4)}`].join(' · ')],
    h(
      'dl',
      { class: 'bk-facts' },
      facts.map(([term, value]) => h('div', {}, h('dt', {}, term), h('dd', {}, value))),
    ),
    folded(
      `more of ${id}`,
      ['Additional routing details'],
      more.filter(([, value]) => value).map(([term, value]) => h('p', {}, h('strong', {}, `${term}: `), value)),
    ),
    isEdited(id) ? registerForm(id, record) : h('button', { class: 'button', type: 'button', onclick: () => edit(record) }, 'Edit'),
  );
}

function registerView(): HTMLElement[] {
  const { networkAccounts } = treasury.book!;
  const count = networkAccounts.length;
  const found = networkAccounts.filter((record) => isFound(record, register.query));
  const told = [`${count} registered external account${count === 1 ? '' : 's'}`, register.query.trim() && `${found.length} shown`];
  const search = h('input', {
    type: 'search',
    value: register.query,
    oninput({ currentTarget }) {
      register.query = (currentTarget as HTMLInputElement).value;
      render();
    },
  });
  // What is being edited stays there, whatever is looked for.
  const shown = networkAccounts.map((record) => {
    const element = entry(record);
    element.hidden = !found.includes(record);
    return element;
  });
  return [
    h(
      'div',
      { class: 'bk-bar' },
      h('h2', {}, 'CORRESPONDENT BANK REGISTER'),
      h('button', { class: 'button', type: 'button', onclick: () => edit() }, '+ Add account'),
    ),
    h('p', { class: 'quiet', role: 'status' }, told.filter(Boolean).join(' · ')),
    ...(isEdited(NEW) ? [registerForm(NEW)] : []),
    field('Search external accounts', search),
    count
      ? h('div', { class: 'panel bk-entries' }, shown)
      : h('p', { class: 'quiet' }, 'No bank accounts registered. Use + Add account to enter your first network account.'),
  ];
}

export const correspondentListing = (): HTMLElement[] => [
  ...registerView(),
  h('h2', {}, 'EXTERNAL BANK CONNECTIONS · OFF'),
  h(
    'p',
    { class: 'quiet' },
    'Shared network accounts support incoming and outgoing transactions for all users. External connections and automatic reconciliation will be enabled after core banking verification.',
  ),
  h(
    'fieldset',
    { class: 'bk-form', disabled: true },
    h('legend', {}, 'Reconciliation setup · not active'),
    field(
      'Reconciliation mode',
      select(
        'futureReconciliationMode',
        [
          ['twice-daily', 'Twice daily'],
          ['direct', 'Direct · one-to-one transaction matching'],
        ],
        'twice-daily',
      ),
    ),
    h('button', { class: 'button', type: 'button' }, 'Connect bank · off'),
  ),
];
