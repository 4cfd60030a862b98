// The journal: what is being written beside what is written.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import type { CompanyBooks, JournalEntry } from '../rules/books.ts';
import { companyMoney } from '../rules/numbers.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { say } from '../section.ts';
import { companyBooksCall } from './books.ts';
import { journalForm } from './journal-form.ts';

/** A side with nothing on it stays blank. */
export const sideOf = (amount: string): string => (amount === '0.00' ? '' : amount);

export interface View {
  node: HTMLElement;
  show(company: CompanyRecord, books: CompanyBooks): void;
}

export function companyJournal(): View {
  let company!: CompanyRecord;
  const form = journalForm();
  const cut = h('p', { class: 'company-note' });
  const list = h('div');
  const entries = h('div', { class: 'journal-entries', tabindex: 0, role: 'region', 'aria-label': 'Entries' }, cut, list);

  function entryNode({ no, date, description, lines, reversedBy, reverses, source }: JournalEntry): HTMLElement {
    const reverse = h('button', { class: 'text-button', type: 'button', 'aria-label': `Reverse #${no}` }, 'Reverse');
    reverse.addEventListener('click', () => void companyBooksCall(company, `/entries/${no}/reverse`, {}, `#${no} reversed`));
    return h(
      'article',
      { class: `journal-entry${reversedBy ? ' is-reversed' : ''}` },
      h(
        'header',
        {},
        h('strong', {}, `#${no}`),
        h('span', { class: 'number' }, date),
        h('span', { class: 'what' }, description),
        reversedBy ? h('span', { class: 'number' }, `reversed by #${reversedBy}`) : !reverses && source !== 'payroll' && reverse,
      ),
      h(
        'table',
        { 'aria-label': `Lines of #${no}` },
        lines.map(({ account, name, debit, credit }) =>
          h(
            'tr',
            {},
            h('th', { scope: 'row' }, `${account} ${name}`),
            [debit, credit].map((side) => h('td', {}, sideOf(side) && companyMoney(side))),
          ),
        ),
      ),
    );
  }

  return {
    node: h('div', { class: 'journal' }, form.node, entries),
    show(of, books) {
      company = of;
      form.show(of, books);
      say(cut, books.count > books.entries.length ? `The latest ${books.entries.length} of ${books.count} entries` : '');
      drawList(list, books.entries, {
        key: ({ no }) => String(no),
        mark: ({ reversedBy = '' }) => String(reversedBy),
        draw: entryNode,
      });
    },
  };
}
