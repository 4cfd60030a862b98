// Who banks here: found by name, address or account number; then their accounts, with what staff do there.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { accountCard } from '../accounts.ts';
import { longTable } from '../long-table.ts';
import { bank, render, shownTypes } from '../page.ts';
import { field, form, select } from '../parts.ts';
import { act, book, load, send } from '../request.ts';
import { accountRef } from '../rules/book.ts';
import { customersFor } from '../rules/customers.ts';
import type { BankAccount, Customer } from '../rules/records.ts';
import { statement } from '../statement.ts';
import { emptyForm, typedIn } from '../typed.ts';
import { bookingForm } from './manual-booking.ts';
import { pickRow } from './pick-row.ts';

function pick(account: string): Promise<void> {
  bank.selected = account;
  return load();
}

async function pickCustomer({ key, accounts }: Customer): Promise<void> {
  bank.customer = key;
  await pick(accounts[0]!);
  bank.view.querySelector('.bk-customer')?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

/** Where somebody has scrolled to in the list. */
let place = 0;

function list(): HTMLElement {
  const { customers = [], accounts } = bank.data!;
  const box = h('div', {
    class: 'panel bk-table bk-customers',
    tabindex: 0,
    role: 'region',
    'aria-label': 'Customers',
    onscroll() {
      place = box.scrollTop;
    },
  });
  const draw = (): void => {
    const found = customersFor(customers, accounts, bank.search, shownTypes());
    const row = (customer: Customer): HTMLTableRowElement =>
      pickRow(customer.key, customer.name, customer.key === bank.customer, () => void pickCustomer(customer), [
        customer.email,
        customer.currencies.join(' · '),
      ]);
    const empty = customers.length ? 'No user matches.' : 'No account yet. Open the first one.';
    box.replaceChildren(
      longTable(['Company or Full Name', 'Username', 'Currencies'], found, row, { name: 'Customers', empty, depth: place + innerHeight }),
    );
  };
  const search = h('input', {
    type: 'search',
    value: bank.search,
    placeholder: 'Search name, email or account number',
    'aria-label': 'Search accounts',
    dataset: { mark: 'search' },
    oninput() {
      bank.search = search.value;
      box.scrollTop = 0;
      draw();
    },
  });
  draw();
  const before = place;
  requestAnimationFrame(() => {
    box.scrollTop = before;
  });
  return h('div', { class: 'bk-find' }, h('div', { class: 'search' }, icon('i-search'), search), box);
}

const accountTypes = (value: string): HTMLLabelElement => field('Account type', select('type', bank.types, value));
const nameField = (value: string): HTMLInputElement =>
  h('input', { name: 'holderName', value, maxlength: 120, required: true, autocomplete: 'off' });

function openForm(): HTMLFormElement {
  const name = nameField(typedIn('opening', 'holderName'));
  const email = h('input', {
    name: 'holderEmail',
    type: 'email',
    value: typedIn('opening', 'holderEmail'),
    required: true,
    autocomplete: 'off',
    list: 'bank-users',
    oninput() {
      const typed = email.value.trim().toLowerCase();
      const user = bank.users.find((one) => one.email.toLowerCase() === typed);
      if (!user || name.value) return;
      name.value = user.name;
      name.dispatchEvent(new Event('input', { bubbles: true }));
    },
  });
  const currencies = bank.currencies.map((currency): [string, string] => [currency, currency]);
  return form(
    'opening',
    ({ holderEmail, holderName, type, currency }) =>
      book({
        path: '/accounts',
        body: { holderEmail, holderName, type, currency },
        done: 'Account opened.',
        form: 'opening',
        after({ account = '', customers }) {
          bank.selected = account;
          bank.customer = customers?.find(({ accounts }) => accounts.includes(account))?.key ?? '';
          bank.opening = false;
          void load();
        },
      }),
    field('User email', email),
    field('Company or full name', name),
    accountTypes(typedIn('opening', 'type', 'private')),
    field('Currency', select('currency', currencies, typedIn('opening', 'currency', 'EUR'))),
    h('button', { class: 'button primary', name: 'open' }, 'Open account'),
    h(
      'datalist',
      { id: 'bank-users' },
      bank.users.map((user) => h('option', { value: user.email }, user.name)),
    ),
  );
}

function editForm({ id, holderName, type }: BankAccount): HTMLFormElement {
  const of = `account ${id}`;
  return form(
    of,
    (typed) =>
      act(
        () => send(`/accounts/${encodeURIComponent(id)}`, typed, 'PUT'),
        'Account saved.',
        () => emptyForm(of),
      ),
    field('Company or full name', nameField(typedIn(of, 'holderName', holderName))),
    accountTypes(typedIn(of, 'type', type)),
    h('button', { class: 'button', name: 'save' }, 'Save account'),
  );
}

function detail(account: BankAccount): HTMLElement[] {
  const { id, number, currency } = account;
  const shown = bank.data!.statement;
  const ways: [string, string][] = [
    ['in', 'Money in (credit)'],
    ['out', 'Money out (debit)'],
  ];
  return [
    h(
      'div',
      { class: 'bk-pair' },
      h('section', {}, h('h2', {}, `ACCOUNT · ${number}`), editForm(account)),
      h('section', {}, h('h2', {}, 'BOOKING'), bookingForm({ ref: accountRef(id), currency, isHolding: false }, number, ways)),
    ),
    ...statement(account, shown?.account === id ? shown.rows : undefined),
  ];
}

export function customerAccounts(): HTMLElement[] {
  const { accounts, customers = [] } = bank.data!;
  const customer = customers.find(({ key }) => key === bank.customer);
  const own = accounts.filter(({ id }) => customer?.accounts.includes(id));
  const selected = own.find(({ id }) => id === bank.selected);
  const toggle = (): void => {
    bank.opening = !bank.opening;
    render();
  };
  const opens = h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(bank.opening), dataset: { mark: 'opening' }, onclick: toggle },
    bank.opening ? 'Close' : '+ Open account',
  );
  return [
    h('div', { class: 'bk-bar' }, h('h2', {}, 'CUSTOMER ACCOUNTS'), opens),
    ...(bank.opening ? [openForm()] : []),
    list(),
    ...(customer
      ? [
          h('h2', { class: 'bk-customer' }, `ACCOUNTS · ${customer.name}`),
          h(
            'div',
            { class: 'bk-cards' },
            own.map((account) => accountCard(account, account === selected, () => void pick(account.id))),
          ),
        ]
      : []),
    ...(selected ? detail(selected) : []),
  ];
}
