// What staff write of an account: a new one, and what it is called.
import { namedAs, onlyOne } from '#page/rules/named.ts';
import { h } from '#ui/h.ts';
import { act, book } from '../act.ts';
import { bank, typeLabel } from '../page.ts';
import { currencyField, field, form, KEPT, select } from '../parts.ts';
import { load, send } from '../request.ts';
import type { BankAccount } from '../rules/records.ts';
import { saveSeen } from '../save-seen.ts';

const accountTypes = (value: string): HTMLLabelElement => field('Account type', select('type', bank.types, value));
const nameField = (value = ''): HTMLInputElement =>
  h('input', { name: 'holderName', value, maxlength: 120, required: true, autocomplete: 'off' });

/** The name that the page has put in. Only one that somebody typed stays when the address is another's. */
let putIn = '';

/** The list below the address finds people by their names as well. Gives whether it was a name. */
function takeNamed(field: HTMLInputElement): boolean {
  const meant = onlyOne(namedAs(field.value, bank.users));
  if (!meant) return false;
  field.value = meant.email;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  return true;
}

export function openForm(): HTMLElement {
  const email = h('input', {
    name: 'holderEmail',
    type: 'email',
    required: true,
    autocomplete: 'off',
    list: 'bank-users',
    oninput({ currentTarget }) {
      const { value, form } = currentTarget as HTMLInputElement;
      const typed = value.trim().toLowerCase();
      const user = bank.users.find((one) => one.email.toLowerCase() === typed);
      const name = form!.elements.namedItem('holderName') as HTMLInputElement;
      // A member has more addresses than the one that is known here.
      if (!name.value || name.value === putIn) name.value = putIn = user?.name ?? '';
    },
    onchange: ({ currentTarget }) => void takeNamed(currentTarget as HTMLInputElement),
    onkeydown(press) {
      // Who is meant by Enter is seen before an account is opened for them.
      if (press.key === 'Enter' && takeNamed(press.currentTarget as HTMLInputElement)) press.preventDefault();
    },
  });
  return form(
    { name: 'opening', mark: KEPT },
    ({ holderEmail, holderName, type, currency }) =>
      book({
        path: '/accounts',
        body: { holderEmail, holderName, type, currency },
        done: 'Account opened.',
        form: 'opening',
        after({ account = '', customers }) {
          bank.selected = account;
          bank.customer = customers?.find(({ accounts }) => accounts.includes(account))?.key ?? '';
          void load();
        },
        closes() {
          bank.opening = false;
        },
      }),
    field('User email', email),
    field('Company or full name', nameField()),
    accountTypes('private'),
    currencyField(),
    h('button', { class: 'button primary', name: 'open' }, 'Open account'),
    h(
      'datalist',
      { id: 'bank-users' },
      bank.users.map((user) => h('option', { value: user.email }, user.name)),
    ),
  );
}

/** On a laptop half of the form's width would cut a balance in its middle. */
function whole(field: HTMLLabelElement): HTMLLabelElement {
  field.classList.add('whole');
  return field;
}

export function editForm({ id, number, holderName, type, currency, balanceText }: BankAccount): HTMLElement {
  const of = `account ${id}`;
  const fixed = (label: string, value: string): HTMLLabelElement => field(label, h('input', { value, readonly: true }));
  return form(
    of,
    (typed) =>
      act({
        work: () =>
          saveSeen({ before: { holderName, type }, after: typed }, (wanted) => send(`/accounts/${encodeURIComponent(id)}`, wanted, 'PUT'), {
            nameOf: ({ path: [name] }) => (name === 'type' ? 'Account type' : 'Company or full name'),
            say: (value, { path: [name] }) => (name === 'type' && typeLabel(String(value))) || String(value),
          }),
        done: 'Account saved.',
        form: of,
      }),
    whole(fixed('Account number', number)),
    whole(field('Company or full name', nameField(holderName))),
    accountTypes(type),
    fixed('Currency', currency),
    whole(fixed('Balance', balanceText)),
    h('button', { class: 'button', name: 'save' }, 'Save account'),
  );
}
