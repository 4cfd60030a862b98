// All customers, found by name, address or account number.
import { announceFound } from '#page/drawing/announce.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { kycThumbs } from '../identity/thumbs.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank, render, shownTypes } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { folded, unfold } from '../parts.ts';
import { pickRow } from '../pick-row.ts';
import { load } from '../request.ts';
import { dayOf } from '../rules/book.ts';
import { customersFor, isBlocked } from '../rules/customers.ts';
import type { Customer } from '../rules/records.ts';
import { customerSheet } from '../rules/sheets.ts';
import { blockActions, isBeingBlocked, withBlockForm } from './block.ts';

const LIST = 'customers';
unfold(LIST);

export async function pickCustomer(key: string): Promise<void> {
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
  const last = blockActions(customer);
  // The note needs their room.
  if (isBeingBlocked(customer)) last.colSpan = 4;
  else
    row.append(
      h('td', { class: 'amount' }, String(cards)),
      h('td', { class: 'terminal' }, pos || 'No POS'),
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

export function customerSearch(): HTMLElement {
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

export function customerList(chosen: Customer | undefined): HTMLElement {
  const all = bank.data!.customers ?? [];
  const table = longTable(wholeList(withBlockForm(listed())), {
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
