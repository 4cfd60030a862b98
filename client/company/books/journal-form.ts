// The entry that is being written. The form is built once for a company, so that nothing that happens around it touches what is typed.

import { today } from '#page/drawing/this-day.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { fieldInUse, focused } from '#windows/keyboard/keyboard.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { during } from '../actions.ts';
import { offer } from '../offer.ts';
import { BANK, CAPITAL, type CompanyBooks } from '../rules/books.ts';
import { type TypedLine, totalsOf } from '../rules/journal-form.ts';
import { capitalOf } from '../rules/numbers.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { companyBooksCall, loadCompanyBooks } from './books.ts';

interface LineRow {
  node: HTMLElement;
  account: HTMLSelectElement;
  debit: HTMLInputElement;
  credit: HTMLInputElement;
}

interface JournalForm {
  node: HTMLElement;
  show(company: CompanyRecord, books: CompanyBooks): void;
}

export function journalForm(): JournalForm {
  let company!: CompanyRecord;
  let books!: CompanyBooks;
  let rows: LineRow[] = [];
  /** The day that the empty form offers. */
  let begun = '';

  const date = h('input', { class: 'input', type: 'date', 'aria-label': 'Date', required: true });
  const description = h('input', {
    class: 'input',
    placeholder: 'Description',
    'aria-label': 'Description',
    maxlength: 200,
    autocomplete: 'off',
  });
  const lines = h('div', { class: 'journal-lines' });
  const totals = h('span');
  const sum = h('p', { class: 'journal-sum', role: 'status' }, icon('i-scale'), totals);
  const addLine = h(
    'button',
    { class: 'button', type: 'button', 'data-kept-form-adds': '', onclick: () => append().account.focus() },
    icon('i-plus'),
    'Line',
  );
  const capital = h('button', { class: 'button', type: 'button', onclick: payCapital }, 'Capital paid in');
  const post = h('button', { class: 'button primary', type: 'submit' }, 'Post');
  const node = h(
    'form',
    { class: 'journal-form', novalidate: true, 'aria-label': 'New entry', 'data-kept-form': '' },
    h('div', { class: 'journal-top' }, date, description),
    lines,
    sum,
    h('div', { class: 'journal-do' }, addLine, capital, h('span'), post),
  );
  lines.addEventListener('input', count);
  node.addEventListener('submit', (event) => {
    event.preventDefault();
    void send();
  });

  function append(): LineRow {
    const amount = (label: string): HTMLInputElement =>
      h('input', { class: 'input', inputmode: 'decimal', placeholder: label, 'aria-label': label, autocomplete: 'off' });
    const account = h('select', { class: 'input', 'aria-label': 'Account' });
    const [debit, credit] = [amount('Debit'), amount('Credit')];
    const remove = h('button', { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove line' }, icon('i-x'));
    const row = {
      node: h('div', { class: 'journal-line' }, account, h('span', { class: 'journal-amounts' }, debit, credit, remove)),
      account,
      debit,
      credit,
    };
    remove.addEventListener('click', () => {
      rows = rows.filter((one) => one !== row);
      const next = row.node.nextElementSibling ?? row.node.previousElementSibling;
      row.node.remove();
      (next?.querySelector('select') ?? addLine).focus();
      count();
    });
    offerAccounts(account);
    rows.push(row);
    lines.append(row.node);
    return row;
  }

  function offerAccounts(account: HTMLSelectElement): void {
    offer(account, [['', 'Account'], ...books.chart.map(({ code, name }) => [code, `${code} ${name}`] as const)]);
  }

  const typed = (): TypedLine[] =>
    rows.map(({ account, debit, credit }) => ({ account: account.value, debit: debit.value.trim(), credit: credit.value.trim() }));

  function count(): void {
    const { text, balanced } = totalsOf(typed());
    if (totals.textContent !== text) totals.textContent = text;
    sum.classList.toggle('is-off', !balanced);
  }

  function empty(): void {
    for (const { node: line } of rows) line.remove();
    rows = [];
    begun = today();
    date.value = begun;
    description.value = '';
    append();
    append();
    count();
  }

  /** As the company's data stands on the screen. */
  async function payCapital(): Promise<void> {
    const written = (): string => JSON.stringify([description.value, typed()]);
    const before = written();
    const isSaved = await during(capital, () => isWrittenSaved(company.id));
    // Whoever has gone on writing an entry keeps it.
    if (!isSaved || written() !== before) return;
    const { shares, nominal } = company.data;
    const paidIn = capitalOf(shares || '0', nominal || '0');
    empty();
    description.value = 'Share capital paid in';
    Object.assign(rows[0]!.account, { value: BANK });
    Object.assign(rows[0]!.debit, { value: paidIn });
    Object.assign(rows[1]!.account, { value: CAPITAL });
    Object.assign(rows[1]!.credit, { value: paidIn });
    count();
  }

  async function send(): Promise<void> {
    // What is refused is told by its line.
    rows.forEach(({ account, debit, credit }, line) => {
      for (const [name, field] of Object.entries({ account, debit, credit })) field.name = `${name}-${line}`;
    });
    const entry = { date: date.value, description: description.value, lines: typed() };
    const of = company;
    const shownYear = String(books.year);
    // What is being booked cannot change meanwhile: it would stand there again as another entry.
    const focus = document.activeElement as HTMLElement | null;
    const isThere = stillThere();
    node.inert = true;
    post.disabled = true;
    // Once something is booked, the company's currency stays as it is.
    const isFirst = books.count === 0 && books.years.length === 1;
    const posted = (!isFirst || (await isWrittenSaved(company.id))) && (await companyBooksCall(company, '/entries', entry, 'Posted', node));
    node.inert = false;
    post.disabled = false;
    if (posted) empty();
    // In January much is booked in the old year. Who doesn't see it there would book it again.
    const year = entry.date.slice(0, 4);
    if (posted && year !== shownYear && shownYear === String(books.year)) void loadCompanyBooks(of, year);
    // A second press on what is inert gives the keyboard to something around it.
    const at = focused();
    const isFree = isThere() || (!!at && !fieldInUse() && at.contains(node));
    if (isFree && node.checkVisibility()) (posted ? description : focus)?.focus();
  }

  return {
    node,
    show(of, shown) {
      company = of;
      books = shown;
      date.max = today();
      if (rows.length === 0 && !date.value) empty();
      // Left open overnight, a form in which nothing is written offers the new day.
      const isEmpty = !description.value && typed().every(({ account, debit, credit }) => !account && !debit && !credit);
      if (isEmpty && date.value === begun && begun !== today()) {
        begun = today();
        date.value = begun;
      }
      for (const { account } of rows) offerAccounts(account);
      capital.hidden = shown.capitalBooked || Number(shown.capital) <= 0;
    },
  };
}
