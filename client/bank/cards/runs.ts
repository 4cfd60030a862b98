// When the bank took the card payments from the accounts.
import { h } from '#ui/h.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank } from '../page.ts';
import type { ReconciliationRun } from '../rules/records.ts';
import { when } from '../when.ts';

type Sum = 'debited' | 'credited' | 'commission';
const sums = ({ totals }: ReconciliationRun, of: Sum): string => totals.map((one) => `${one.currency} ${one[of]}`).join(' · ') || '—';

const line = (run: ReconciliationRun): HTMLTableRowElement =>
  h(
    'tr',
    {},
    h('td', {}, run.no),
    h('td', {}, when(run.cutoff)),
    h('td', { class: 'amount' }, String(run.count)),
    (['debited', 'credited', 'commission'] as const).map((of) => h('td', {}, sums(run, of))),
    h('td', { class: run.matched ? 'bk-pay-successful' : 'bk-pay-rejected' }, run.matched ? 'Matched' : 'Difference'),
  );

export function reconciliations(): HTMLElement[] {
  const name = 'Card reconciliation';
  const table = longTable(wholeList(bank.data!.reconciliations ?? []), {
    name,
    columns: ['Run', 'Cut-off', 'Payments', 'Debited', 'Credited to clearing', 'Commission', 'Result'],
    key: ({ no }) => no,
    line,
    empty: 'No reconciliation yet.',
  });
  return [
    h('h2', {}, 'CARD RECONCILIATION · 00:00 AND 12:00 UTC'),
    h('div', { class: 'panel bk-table bk-runs', tabindex: 0, role: 'region', 'aria-label': name }, table),
  ];
}
