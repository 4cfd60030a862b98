// The books of the company: journal, statements and audits of one year, and the reports.
import { h } from '#ui/h.ts';
import { offer } from '../offer.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { frame, ofCompany, redrawPanel, type Section, say } from '../section.ts';
import { viewBar } from '../views.ts';
import { companyAudit } from './audits.ts';
import { companyBooks, loadCompanyBooks } from './books.ts';
import { companyJournal, type View } from './journal.ts';
import { companyReports } from './reports.ts';
import { companyBalanceSheet, companyProfitAndLoss, companyTrialBalance } from './statements.ts';

const VIEWS = [
  ['journal', 'Journal', companyJournal],
  ['trial', 'Trial balance', companyTrialBalance],
  ['pl', 'Profit and loss', companyProfitAndLoss],
  ['bs', 'Balance sheet', companyBalanceSheet],
  ['audit', 'Audit', companyAudit],
] as const;
type ViewKey = (typeof VIEWS)[number][0];

let companyBooksView: ViewKey = 'journal';

export function companyBooksSection(): Section {
  let shown!: CompanyRecord;
  const { node, note } = frame('Books', { sandbox: true });
  const bar = viewBar(
    'Books',
    VIEWS.map(([key, label]) => [key, label] as const),
    (key) => {
      companyBooksView = key;
      redrawPanel();
    },
  );
  const year = h('select', { class: 'input', 'aria-label': 'Year' });
  year.addEventListener('change', () => void loadCompanyBooks(shown, year.value));
  const views = new Map<ViewKey, View>();
  const place = h('div');
  const body = h(
    'div',
    { class: 'company-part' },
    h('div', { class: 'company-views' }, bar.node, year),
    place,
    companyReports(() => shown),
  );
  const trouble = h('p', { class: 'company-note company-returned' });
  const again = h('button', { class: 'button', type: 'button', onclick: readAgain }, 'Try again');
  const failed = h('div', { class: 'company-actions' }, trouble, again);
  node.append(failed, body);
  function readAgain(): void {
    void companyBooks.read(shown);
    redrawPanel();
  }

  return ofCompany(node, (company) => {
    shown = company;
    const { answer: books, error, waits, reading } = companyBooks.of(company);
    failed.hidden = !error;
    say(trouble, error ?? '');
    body.hidden = !books;
    if (!books || waits) say(note, error ? '' : '…');
    if (!books) return;
    if (!waits) {
      const cfo = company.board.find(({ aicr }) => aicr === 'cfo');
      const entries = `${books.currency} · ${books.count} ${books.count === 1 ? 'entry' : 'entries'}`;
      say(note, cfo ? `${entries} · with ${cfo.name}, ${cfo.title}` : entries);
    }
    bar.show(companyBooksView);
    offer(
      year,
      books.years.map((one) => [String(one), String(one)] as const),
    );
    // Until its books are there, the year that was chosen stands here.
    if (!reading) year.value = String(books.year);
    const view = views.get(companyBooksView) ?? VIEWS.find(([key]) => key === companyBooksView)![2]();
    views.set(companyBooksView, view);
    if (place.firstElementChild !== view.node) place.replaceChildren(view.node);
    view.show(company, books);
  });
}
