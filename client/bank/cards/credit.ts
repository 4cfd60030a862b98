// What a card may spend beyond its account, and the interest that runs on it.
import { h } from '#ui/h.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank } from '../page.ts';
import { folded } from '../parts.ts';
import { runningText } from '../rules/credit.ts';
import type { BankCard, CreditLine, CreditPlanRow, CreditSpending } from '../rules/records.ts';
import { when } from '../when.ts';

export const creditOf = ({ id }: Pick<BankCard, 'id'>): CreditLine | undefined =>
  bank.data!.credits?.find(({ cardId, status }) => cardId === id && status === 'active');

/** Counted from the moment at which the bank told it, however often the page is drawn. */
const interestNow = (credit: CreditLine): string => `${credit.currency} ${runningText(credit, Date.now() - bank.dataAt)}`;

const TICK_MS = 1000;
setInterval(() => {
  for (const ticker of bank.view?.querySelectorAll<HTMLElement>('[data-interest-of]') ?? []) {
    const credit = bank.data?.credits?.find(({ id }) => id === ticker.dataset.interestOf);
    if (credit) ticker.textContent = interestNow(credit);
  }
}, TICK_MS);

const figures = (...texts: string[]): HTMLTableCellElement[] => texts.map((text) => h('td', { class: 'amount' }, text));

/** A long table opens on request. */
const table = (credit: string, title: string, told: string, ...parts: HTMLElement[]): HTMLElement =>
  folded(`${credit} ${title}`, [h('span', {}, title), h('span', { class: 'told' }, told)], h('div', { class: 'bk-table' }, parts));

function planTable({ no, plan, months, planInterest, planTotal, drawn }: CreditLine): HTMLElement {
  const rows = longTable<CreditPlanRow>(wholeList(plan), {
    name: `Amortisation of credit ${no}`,
    columns: ['No.', 'Due', 'Days', 'Interest', 'Principal', 'Instalment', 'Still owed'],
    key: ({ no }) => no,
    line: (row) =>
      h(
        'tr',
        {},
        figures(String(row.no)),
        h('td', {}, row.due),
        figures(String(row.days), row.interest, row.principal, row.instalment, row.rest),
      ),
  });
  const cost = [
    ['Interest', planInterest],
    ['Principal', drawn],
    ['Instalment', planTotal],
  ].map(([label, sum]) => `${label} ${sum}`);
  const title = `AGREED AMORTISATION · ${months} ${months === 1 ? 'MONTH' : 'MONTHS'}`;
  return table(no, title, `Cost ${planInterest}`, rows, h('p', { class: 'cost' }, h('strong', {}, 'Cost'), ` · ${cost.join(' · ')}`));
}

const spendingTable = ({ no, spendings }: CreditLine): HTMLElement =>
  table(
    no,
    'INTEREST ON SPENDINGS',
    String(spendings.length),
    longTable<CreditSpending>(wholeList(spendings), {
      name: `Spendings on credit ${no}`,
      columns: ['Spending', 'Booked', 'On credit', 'Still open', 'Interest'],
      key: ({ text, at }) => `${at} ${text}`,
      line: ({ text, at, amount, open, interest }) =>
        h('tr', {}, h('td', {}, text), h('td', {}, when(at)), figures(amount, open, interest)),
    }),
  );

export function creditReport(credit: CreditLine): HTMLElement {
  const { id, no, currency, limit, drawn, available, rateText, booked, collateral, advance, plan, spendings, drawnMinor } = credit;
  const most = Number(limit.replaceAll(',', ''));
  return h(
    'section',
    { class: 'bk-credit', dataset: { key: id }, 'aria-label': `Credit ${no}` },
    h(
      'div',
      { class: 'figures' },
      h('small', {}, `Interest ${rateText} a year, ACT/365 · running now`),
      h('small', {}, h('strong', {}, `Credit ${no}`), ' · available'),
      h('span', { class: 'running number', dataset: { interestOf: id } }, interestNow(credit)),
      h('span', { class: 'running number' }, `${currency} ${available}`),
    ),
    h('meter', { min: 0, max: most, value: drawnMinor / 100, 'aria-label': 'Drawn' }),
    h(
      'div',
      { class: 'figures' },
      h('small', {}, `drawn ${currency} ${drawn} · booked so far ${currency} ${booked}`),
      h('small', {}, `limit ${currency} ${limit}`),
    ),
    h('small', {}, `Collateral · ${collateral.text} · credit up to ${advance} % of it`),
    h(
      'div',
      { class: 'folds' },
      plan.length ? planTable(credit) : h('small', {}, 'Nothing drawn: no instalment is due.'),
      spendings.length > 0 && spendingTable(credit),
    ),
  );
}
