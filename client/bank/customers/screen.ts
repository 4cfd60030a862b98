// Who banks here: their list, then the one that was chosen with their history and accounts, and what staff do there.
import { KYC_STATE } from '#identity-check/rules/review.ts';
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { accountCard } from '../account-card.ts';
import { backCards } from '../cards/desk.ts';
import { bioModeSwitch } from '../identity/bio-mode.ts';
import { verifications } from '../identity/desk.ts';
import { openKyc } from '../identity/review.ts';
import { kycThumbs } from '../identity/thumbs.ts';
import { longTable } from '../long-table.ts';
import { bookingForm } from '../manual-booking.ts';
import { bank, render } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { partedList } from '../parted-list.ts';
import { formNamed, money } from '../parts.ts';
import { load, request } from '../request.ts';
import { accountRef, dayOf, rowText } from '../rules/book.ts';
import { isBlocked } from '../rules/customers.ts';
import type { BankAccount, Customer, HistoryRow, ListPart } from '../rules/records.ts';
import { historySheet } from '../rules/sheets.ts';
import { statement } from '../statement.ts';
import { editForm, openForm } from './account-forms.ts';
import { customerList, customerSearch, pickCustomer } from './list.ts';

async function pickAccount(account: string): Promise<void> {
  bank.selected = account;
  const isThere = stillThere();
  render();
  await load();
  if (!isThere()) return;
  formNamed(`booking ${accountRef(account)}`)?.scrollIntoView({ behavior: 'smooth', block: 'center' });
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
      own.map((account) => accountCard(account, account === selected, () => void pickAccount(account.id))),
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
    beginIn(formNamed('opening'));
  };
  const opens = h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(bank.opening), onclick: toggle },
    bank.opening ? 'Close' : '+ Open account',
  );
  return [
    customerSearch(),
    h('div', { class: 'bk-bar' }, opens, bioModeSwitch()),
    ...(bank.opening ? [openForm()] : []),
    customerList(customer),
    ...(customer ? customerDetail(customer, own, selected) : []),
    ...(selected ? detail(selected) : []),
    ...verifications(),
  ];
}
