// What the bank itself owns, each with its own account in the book.
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { book } from '../act.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bookingForm } from '../manual-booking.ts';
import { bank, render } from '../page.ts';
import { currencyField, field, form, formNamed, KEPT, money, select } from '../parts.ts';
import { pickRow } from '../pick-row.ts';
import { load } from '../request.ts';
import { dayOf } from '../rules/book.ts';
import type { Holding } from '../rules/records.ts';
import { holdingSheet } from '../rules/sheets.ts';
import { bookings } from '../statement.ts';

function pickHolding(key: string): void {
  bank.holding = key;
  render();
  void load();
}

function addForm(): HTMLElement {
  const words = (key: string, longest: number, required: boolean): HTMLInputElement =>
    h('input', { name: key, maxlength: longest, required, autocomplete: 'off' });
  const kinds = (bank.data!.holdingKinds ?? []).map(({ key, label }) => [key, label] as const);
  return form(
    { name: 'holding', mark: KEPT },
    ({ name, kind, currency, note }) =>
      book({
        path: '/holdings',
        body: { name, kind, currency, note },
        done: 'Holding added.',
        form: 'holding',
        after({ holding = '' }) {
          bank.holding = holding;
          // Its statement was not asked for yet.
          void load();
        },
        closes() {
          bank.addingHolding = false;
        },
      }),
    field('Name', words('name', 80, true)),
    field('Kind', select('kind', kinds, 'deposit')),
    currencyField('USD'),
    field('Note', words('note', 140, false)),
    h('button', { class: 'button primary', name: 'add' }, 'Add holding'),
  );
}

function detail(holding: Holding): HTMLElement[] {
  const { key, ref, name, currency } = holding;
  const shown = bank.data!.holdingStatement;
  const title = `HOLDING · ${name} · ${currency}`;
  const ways: [string, string][] = [
    ['in', 'In (the holding grows)'],
    ['out', 'Out (the holding falls)'],
  ];
  const [head, ...list] = bookings({
    title,
    side: ref,
    newest: shown?.holding === key ? shown : undefined,
    sheet: (rows) => holdingSheet(holding, rows, dayOf(new Date())),
  });
  return [head!, bookingForm({ ref, currency, isHolding: true }, name, ways), ...list];
}

export function screen(): HTMLElement[] {
  const { holdings: all = [] } = bank.data!;
  const selected = all.find(({ key }) => key === bank.holding);
  const toggle = (): void => {
    bank.addingHolding = !bank.addingHolding;
    render();
    beginIn(formNamed('holding'));
  };
  const adds = h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(bank.addingHolding), onclick: toggle },
    bank.addingHolding ? 'Close' : '+ Add holding',
  );
  const line = (holding: Holding): HTMLTableRowElement => {
    const { key, name, kindLabel, currency, note, balance } = holding;
    const row = pickRow(name, () => pickHolding(key), [kindLabel, currency, note]);
    row.append(h('td', { class: 'amount' }, money(balance)));
    return row;
  };
  const table = longTable(wholeList(all), {
    name: 'Holdings',
    columns: ['Holding', 'Kind', 'Currency', 'Note', 'Balance'],
    key: ({ key }) => key,
    line,
    open: bank.holding,
    empty: 'No holding yet. Add the first one.',
  });
  return [
    h('div', { class: 'bk-bar' }, h('h2', {}, 'OWN HOLDINGS · MIRROR'), adds),
    ...(bank.addingHolding ? [addForm()] : []),
    h('div', { class: 'panel bk-table bk-holdings', tabindex: 0, role: 'region', 'aria-label': 'Holdings' }, table),
    ...(selected ? detail(selected) : []),
  ];
}
