// What the bank takes for its services, as its staff set it.

import type { Conflict } from '#page/rules/record-changes.ts';
import { h } from '#ui/h.ts';
import { act } from '../act.ts';
import { bank } from '../page.ts';
import { form } from '../parts.ts';
import { send } from '../request.ts';
import type { Fee } from '../rules/records.ts';
import { saveSeen } from '../save-seen.ts';

const feeField = (name: string, label: string, value: string): HTMLInputElement =>
  h('input', { class: 'input', name, value, 'aria-label': label, inputmode: 'decimal', autocomplete: 'off' });

const feeRow = ({ kind, label, fixed, bps }: Fee): HTMLTableRowElement =>
  h(
    'tr',
    { dataset: { fee: kind } },
    h('td', {}, label),
    h('td', {}, feeField(`fixed-${kind}`, `${label} fixed`, fixed)),
    h('td', {}, feeField(`bps-${kind}`, `${label} basis points`, bps)),
  );

export function feesForm(): HTMLElement[] {
  const fees = bank.data!.fees ?? [];
  const save = (typed: Record<string, string>): Promise<boolean> => {
    const before = Object.fromEntries(fees.map(({ kind, fixed, bps }) => [kind, { fixed, bps }]));
    const after = Object.fromEntries(fees.map(({ kind }) => [kind, { fixed: typed[`fixed-${kind}`], bps: typed[`bps-${kind}`] }]));
    const nameOf = ({ path: [of, part] }: Conflict): string =>
      `${fees.find(({ kind }) => kind === of)?.label} · ${part === 'bps' ? 'Basis points' : 'Fixed'}`;
    return act({
      work: () => saveSeen({ before, after }, (wanted) => send('/fees', wanted, 'PUT'), { nameOf }),
      done: 'Fees saved.',
      form: 'fees',
    });
  };
  const heads = ['Transaction', 'Fixed', 'Basis points'].map((label) => h('th', {}, label));
  const element = form(
    { name: 'fees', mark: 'fees' },
    save,
    h('table', { class: 'table bk-fees', 'aria-label': 'Fees' }, h('thead', {}, h('tr', {}, heads)), h('tbody', {}, fees.map(feeRow))),
    h('p', { class: 'quiet' }, "100 basis points = 1 %. The sender pays a transfer's fee, the merchant a card payment's."),
    h('button', { class: 'button primary', name: 'save' }, 'Save fees'),
  );
  return [h('h2', {}, 'FEES · TO FEES & CHARGES'), element];
}
