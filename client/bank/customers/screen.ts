// Who banks here: found by name, address or account number; then their accounts, with what staff do there.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { accountCard } from '../account-card.ts';
import { backCards } from '../cards/desk.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bookingForm } from '../manual-booking.ts';
import { bank, render, shownTypes } from '../page.ts';
import { field, form, select } from '../parts.ts';
import { pickRow } from '../pick-row.ts';
import { act, book, load, send } from '../request.ts';
import { accountRef } from '../rules/book.ts';
import { customersFor } from '../rules/customers.ts';
import type { BankAccount, Customer } from '../rules/records.ts';
import { statement } from '../statement.ts';

function pick(account: string): Promise<void> {
  bank.selected = account;
  return load();
}

async function pickCustomer({ key, accounts }: Customer): Promise<void> {
  bank.customer = key;
  await pick(accounts[0]!);
  bank.view.querySelector('.bk-customer')?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

function list(): HTMLElement {
  const { customers = [], accounts } = bank.data!;
  const search = h('input', {
    type: 'search',
    value: bank.search,
    placeholder: 'Search name, email or account number',
    'aria-label': 'Search accounts',
    oninput({ currentTarget }) {
      bank.search = (currentTarget as HTMLInputElement).value;
      render();
    },
  });
  const table = longTable(wholeList(customersFor(customers, accounts, bank.search, shownTypes())), {
    name: 'Customers',
    columns: ['Company or Full Name', 'Username', 'Currencies'],
    key: ({ key }) => key,
    line: (customer) => pickRow(customer.name, () => void pickCustomer(customer), [customer.email, customer.currencies.join(' · ')]),
    open: bank.customer,
    empty: customers.length ? 'No user matches.' : 'No account yet. Open the first one.',
  });
  const box = h('div', { class: 'panel bk-table bk-customers', tabindex: 0, role: 'region', 'aria-label': 'Customers' }, table);
  return h('div', { class: 'bk-find' }, h('div', { class: 'search' }, icon('i-search'), search), box);
}

const accountTypes = (value: string): HTMLLabelElement => field('Account type', select('type', bank.types, value));
const nameField = (value = ''): HTMLInputElement =>
  h('input', { name: 'holderName', value, maxlength: 120, required: true, autocomplete: 'off' });

function openForm(): HTMLElement {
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
      if (user && !name.value) name.value = user.name;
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
    field('Company or full name', nameField()),
    accountTypes('private'),
    field('Currency', select('currency', currencies, 'EUR')),
    h('button', { class: 'button primary', name: 'open' }, 'Open account'),
    h(
      'datalist',
      { id: 'bank-users' },
      bank.users.map((user) => h('option', { value: user.email }, user.name)),
    ),
  );
}

function editForm({ id, holderName, type }: BankAccount): HTMLElement {
  const of = `account ${id}`;
  return form(
    of,
    (typed) => act({ work: () => send(`/accounts/${encodeURIComponent(id)}`, typed, 'PUT'), done: 'Account saved.', form: of }),
    field('Company or full name', nameField(holderName)),
    accountTypes(type),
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
    ...backCards(account),
    ...statement(account, shown?.account === id ? shown : undefined),
  ];
}

export function screen(): HTMLElement[] {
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
    { class: 'button', type: 'button', 'aria-expanded': String(bank.opening), onclick: toggle },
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
