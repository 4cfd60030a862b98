// What the bank itself owns, each with its own account in the book.
import { h } from '#ui/h.ts';
import { longTable } from '../long-table.ts';
import { bank, render } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { field, form, money, select } from '../parts.ts';
import { book, load } from '../request.ts';
import { dayOf } from '../rules/book.ts';
import type { Holding } from '../rules/records.ts';
import { holdingSheet } from '../rules/sheets.ts';
import { bookingsTable } from '../statement.ts';
import { typedIn } from '../typed.ts';
import { bookingForm } from './manual-booking.ts';
import { pickRow } from './pick-row.ts';

function pickHolding(key: string): void {
  bank.holding = key;
  void load();
}

function addForm(): HTMLFormElement {
  const words = (key: string, longest: number, required: boolean): HTMLInputElement =>
    h('input', { name: key, value: typedIn('holding', key), maxlength: longest, required, autocomplete: 'off' });
  const kinds = (bank.data!.holdingKinds ?? []).map(({ key, label }) => [key, label] as const);
  const currencies = bank.currencies.map((currency) => [currency, currency] as const);
  return form(
    'holding',
    ({ name, kind, currency, note }) =>
      book({
        path: '/holdings',
        body: { name, kind, currency, note },
        done: 'Holding added.',
        form: 'holding',
        after({ holding = '' }) {
          bank.holding = holding;
          bank.addingHolding = false;
        },
      }),
    field('Name', words('name', 80, true)),
    field('Kind', select('kind', kinds, typedIn('holding', 'kind', 'deposit'))),
    field('Currency', select('currency', currencies, typedIn('holding', 'currency', 'USD'))),
    field('Note', words('note', 140, false)),
    h('button', { class: 'button primary', name: 'add' }, 'Add holding'),
  );
}

function detail(holding: Holding): HTMLElement[] {
  const { key, ref, name, currency } = holding;
  const shown = bank.data!.holdingStatement;
  const rows = shown?.holding === key ? shown.rows : undefined;
  const title = `HOLDING · ${name} · ${currency}`;
  const ways: [string, string][] = [
    ['in', 'In (the holding grows)'],
    ['out', 'Out (the holding falls)'],
  ];
  return [
    heading(title, rows && (() => holdingSheet(holding, rows, dayOf(new Date())))),
    bookingForm({ ref, currency, isHolding: true }, name, ways),
    bookingsTable(rows, title),
  ];
}

export function holdings(): HTMLElement[] {
  const { holdings: all = [] } = bank.data!;
  const selected = all.find(({ key }) => key === bank.holding);
  const toggle = (): void => {
    bank.addingHolding = !bank.addingHolding;
    render();
  };
  const adds = h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(bank.addingHolding), dataset: { mark: 'adding' }, onclick: toggle },
    bank.addingHolding ? 'Close' : '+ Add holding',
  );
  const row = (holding: Holding): HTMLTableRowElement => {
    const { key, name, kindLabel, currency, note, balance } = holding;
    const line = pickRow(key, name, holding === selected, () => pickHolding(key), [kindLabel, currency, note]);
    line.append(h('td', { class: 'amount' }, money(balance)));
    return line;
  };
  const table = longTable(['Holding', 'Kind', 'Currency', 'Note', 'Balance'], all, row, {
    name: 'Holdings',
    empty: 'No holding yet. Add the first one.',
  });
  return [
    h('div', { class: 'bk-bar' }, h('h2', {}, 'OWN HOLDINGS · MIRROR'), adds),
    ...(bank.addingHolding ? [addForm()] : []),
    h('div', { class: 'panel bk-table bk-holdings', tabindex: 0, role: 'region', 'aria-label': 'Holdings' }, table),
    ...(selected ? detail(selected) : []),
  ];
}
