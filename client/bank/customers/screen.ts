// Who banks here: found by name, address or account number; then their accounts, with what staff do there.
import { KYC_STATE } from '#identity-check/rules/review.ts';
import { announceFound } from '#page/announce.ts';
import { requestIds, sendOnce } from '#page/request-ids.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stillThere } from '#windows/frames.ts';
import { accountCard } from '../account-card.ts';
import { act, book } from '../act.ts';
import { backCards } from '../cards/desk.ts';
import { bioModeSwitch } from '../identity/bio-mode.ts';
import { verifications } from '../identity/desk.ts';
import { openKyc } from '../identity/review.ts';
import { kycThumbs } from '../identity/thumbs.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bookingForm } from '../manual-booking.ts';
import { bank, render, shownTypes, typeLabel } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { partedList } from '../parted-list.ts';
import { currencyField, field, folded, form, formNamed, money, select, unfold } from '../parts.ts';
import { pickRow } from '../pick-row.ts';
import { load, request, send } from '../request.ts';
import { accountRef, dayOf, rowText } from '../rules/book.ts';
import { customersFor, isBlocked } from '../rules/customers.ts';
import type { BankAccount, Customer, HistoryRow, ListPart } from '../rules/records.ts';
import { customerSheet, historySheet } from '../rules/sheets.ts';
import { saveSeen } from '../save-seen.ts';
import { statement } from '../statement.ts';

async function pick(account: string): Promise<void> {
  bank.selected = account;
  const isThere = stillThere();
  render();
  await load();
  if (!isThere()) return;
  formNamed(`booking ${accountRef(account)}`)?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

const LIST = 'customers';
unfold(LIST);

async function pickCustomer(key: string): Promise<void> {
  Object.assign(bank, { customer: key, selected: '' });
  unfold(LIST, false);
  const isThere = stillThere();
  // On a slow line nobody may press what still belongs to the customer before.
  render();
  await load();
  // Whoever writes elsewhere by now stays there.
  if (!isThere()) return;
  const detail = bank.view.querySelector<HTMLElement>('.bk-customer');
  detail?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  // The list has closed over the name that was pressed.
  if (!document.activeElement?.checkVisibility() || document.activeElement === document.body) detail?.focus({ preventScroll: true });
}

/** The customer whose block is being written. */
let blocking = '';
const isWritten = ({ key, canBlock }: Customer): boolean => blocking === key && canBlock;

/** What one can do with a customer now has the focus, when what was pressed is gone. */
function focusActions(key: string): void {
  if (document.activeElement !== document.body) return;
  bank.view.querySelector<HTMLElement>(`[data-row="${CSS.escape(key)}"] .bk-actions :is(input, button:enabled)`)?.focus();
}

function block(key: string, isOpen = true): void {
  blocking = isOpen ? key : '';
  render();
  focusActions(key);
}

async function change(way: 'block' | 'unblock', customer: string, body: object, done: string): Promise<void> {
  const isThere = stillThere();
  await act({
    // After a failure the page has read how it stands: the next press is another.
    work: () => sendOnce(requestIds(), way, (requestId) => send(`/customers/${way}`, { customer, ...body, requestId })),
    done,
    form: `block ${customer}`,
    after() {
      if (bank.customer === customer) return;
      Object.assign(bank, { customer, selected: '' });
      void load();
    },
    closes() {
      // By now that of somebody else may be open.
      if (blocking === customer) blocking = '';
    },
  });
  if (isThere()) focusActions(customer);
}

function actions(customer: Customer): HTMLTableCellElement {
  const { key, canBlock, canUnblock } = customer;
  const button = (label: string, isOffered: boolean, press: () => unknown): HTMLButtonElement =>
    h('button', { class: 'text-button', type: 'button', disabled: !isOffered, onclick: press }, label);
  const note = 'What the user must do to unblock';
  const parts = isWritten(customer)
    ? form(
        `block ${key}`,
        (typed) => change('block', key, { note: typed.note }, 'Blocked. ChatIXO tells the user what unblocks the account.'),
        h('input', {
          class: 'input',
          name: 'note',
          required: true,
          maxlength: 300,
          placeholder: note,
          'aria-label': note,
          autocomplete: 'off',
        }),
        h('button', { class: 'button', name: 'block' }, 'Block'),
        h('button', { class: 'text-button', type: 'button', 'aria-label': 'Cancel', onclick: () => block(key, false) }, '×'),
      )
    : [button('Block', canBlock, () => block(key)), button('Unblock', canUnblock, () => change('unblock', key, {}, 'Unblocked.'))];
  // The row opens its customer; these do not.
  return h('td', { class: 'bk-actions', onclick: (event) => event.stopPropagation() }, fill(h('div'), parts));
}

function light(customer: Customer): HTMLElement {
  const state = isBlocked(customer) ? 'Blocked' : 'Active';
  const title = [state, customer.note].filter(Boolean).join(' · ');
  return h('td', {}, h('span', { class: `bk-light ${customer.light}`, role: 'img', title, 'aria-label': state }));
}

function line(customer: Customer): HTMLTableRowElement {
  const { key, name, email, currencies, turnover, cards, pos, kycId, kycFiles } = customer;
  const row = pickRow(name, () => void pickCustomer(key), []);
  row.firstElementChild!.append(h('small', {}, email));
  row.prepend(light(customer));
  row.append(
    h('td', {}, currencies.join(' · ')),
    h(
      'td',
      { class: 'amount turnover' },
      turnover.length ? turnover.flatMap((sum, place) => [h('span', {}, sum, place < turnover.length - 1 && ' ·'), ' ']) : '—',
    ),
  );
  const last = actions(customer);
  // The note needs their room.
  if (isWritten(customer)) last.colSpan = 4;
  else
    row.append(
      h('td', { class: 'amount' }, String(cards)),
      h('td', { class: 'pos' }, pos || 'No POS'),
      h(
        'td',
        { class: 'thumbs' },
        kycThumbs(kycId, kycFiles, () => pickCustomer(key)),
      ),
    );
  row.append(last);
  return row;
}

const listed = (): Customer[] => customersFor(bank.data!.customers ?? [], bank.data!.accounts, bank.search, shownTypes());

/** The one whose block is being written is drawn anew, all others stay. */
const withForm = (customers: readonly Customer[]): readonly Customer[] =>
  blocking ? customers.map((one) => (isWritten(one) ? { ...one, isWritten: true } : one)) : customers;

function head(): HTMLElement {
  const { building = bank.building } = bank.data!;
  const title = heading('CUSTOMER ACCOUNTS', () => customerSheet(listed(), building, dayOf(new Date())));
  const search = h('input', {
    type: 'search',
    value: bank.search,
    placeholder: 'Search name, email or account number',
    'aria-label': 'Search accounts',
    oninput({ currentTarget }) {
      bank.search = (currentTarget as HTMLInputElement).value;
      unfold(LIST);
      render();
      announceFound(bank.search, listed().length);
      bank.view.querySelector('.bk-customers')?.scrollTo({ top: 0 });
    },
  });
  title.firstElementChild!.after(h('div', { class: 'search' }, icon('i-search'), search));
  return title;
}

function list(chosen: Customer | undefined): HTMLElement {
  const all = bank.data!.customers ?? [];
  const table = longTable(wholeList(withForm(listed())), {
    name: 'Customers',
    class: 'bk-customer-list',
    columns: ['', 'Company or Full Name · Username', 'Currencies', 'Turnover', 'Cards', 'POS', 'Identity', ''],
    key: ({ key }) => key,
    line,
    open: bank.customer,
    empty: all.length ? 'No user matches.' : 'No account yet. Open the first one.',
  });
  const box = h('div', { class: 'panel bk-table bk-customers', tabindex: 0, role: 'region', 'aria-label': 'Customers' }, table);
  return folded(LIST, [chosen?.name || 'All customers'], box);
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

function editForm({ id, number, holderName, type, currency, balanceText }: BankAccount): HTMLElement {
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
    fixed('Account number', number),
    field('Company or full name', nameField(holderName)),
    accountTypes(type),
    fixed('Currency', currency),
    fixed('Balance', balanceText),
    h('button', { class: 'button', name: 'save' }, 'Save account'),
  );
}

const date = new Intl.DateTimeFormat('en-GB', { day: '2-digit', month: 'short', year: 'numeric', timeZone: 'UTC' });

const historyLine = (row: HistoryRow): HTMLTableRowElement =>
  h(
    'tr',
    {},
    h('td', { class: 'date' }, date.format(new Date(row.date))),
    h('td', { class: 'amount' }, String(row.booking)),
    h('td', { class: 'number' }, row.account),
    h('td', {}, rowText(row)),
    h('td', {}, row.counterpart),
    h('td', { class: 'amount' }, money(row.amount, row.currency)),
    h('td', { class: 'amount' }, money(row.balance)),
  );

const NONE: HistoryRow[] = [];
/** Oldest first, as the bank counts them; the same list while nothing has changed. */
const turned = new WeakMap<readonly HistoryRow[], HistoryRow[]>();
function oldestFirst(newest: readonly HistoryRow[]): readonly HistoryRow[] {
  const rows = turned.get(newest) ?? newest.toReversed();
  turned.set(newest, rows);
  return rows;
}

function customerDetail(customer: Customer, own: readonly BankAccount[], selected: BankAccount | undefined): HTMLElement[] {
  const { key, name, email, currencies, turnover, cards, pos, note, identity, kycId, kycFiles } = customer;
  const { customerHistory } = bank.data!;
  const isRead = customerHistory?.customer === key;
  const { list, paper } = partedList<HistoryRow, ListPart<HistoryRow>>({
    key: `history ${key}`,
    newest: isRead ? { rows: oldestFirst(customerHistory.rows), earlier: customerHistory.earlier } : { rows: NONE },
    read: (wanted) => request(`/customers/${encodeURIComponent(key)}/history?${new URLSearchParams(wanted)}`),
    told: () => '',
  });
  const title = heading(`HISTORY · ${name}`, () => paper((rows) => historySheet(customer, rows, dayOf(new Date())), true));
  title.classList.add('bk-customer');
  title.tabIndex = -1;
  const table = longTable(list, {
    name: `History of ${name}`,
    class: 'bk-history',
    columns: ['Value date', 'No.', 'Account', 'Text', 'Counter account', 'Amount', 'Balance'],
    key: ({ id, account }) => `${id} ${account}`,
    line: historyLine,
    newestFirst: true,
    empty: isRead ? 'No bookings yet.' : 'Loading…',
  });
  const facts: [string, (Node | string)[]][] = [
    ['Username', [email]],
    ['Currencies', [currencies.join(' · ')]],
    ['Turnover', [turnover.join(' · ') || '—']],
    ['Cards', [String(cards)]],
    ['POS', [pos || 'No POS']],
    ['Status', [[isBlocked(customer) ? 'Blocked' : 'Active', note].filter(Boolean).join(' · ')]],
    [
      'Identity',
      [
        KYC_STATE[identity] ?? (identity || 'Not started'),
        h(
          'span',
          { class: 'thumbs' },
          kycThumbs(kycId, kycFiles, () => pickCustomer(key)),
        ),
        ...(kycId ? [h('button', { class: 'text-button', type: 'button', onclick: () => void openKyc(kycId) }, 'Documents')] : []),
      ],
    ],
  ];
  return [
    title,
    h(
      'dl',
      { class: 'panel bk-terms bk-customer-facts' },
      facts.flatMap(([term, value]) => [h('dt', {}, term), h('dd', {}, value)]),
    ),
    h('div', { class: 'panel bk-table bk-customers', tabindex: 0, role: 'region', 'aria-label': 'History' }, table),
    h('h2', {}, 'ACCOUNTS'),
    h(
      'div',
      { class: 'bk-cards' },
      own.map((account) => accountCard(account, account === selected, () => void pick(account.id))),
    ),
  ];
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
  if (bank.selected && !bank.customer) bank.customer = customers.find((one) => one.accounts.includes(bank.selected))?.key ?? '';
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
    head(),
    h('div', { class: 'bk-bar' }, opens, bioModeSwitch()),
    ...(bank.opening ? [openForm()] : []),
    list(customer),
    ...(customer ? customerDetail(customer, own, selected) : []),
    ...(selected ? detail(selected) : []),
    ...verifications(),
  ];
}
