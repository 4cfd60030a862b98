// The treasury: the bank's ledger beside its customers' book.
import './treasury.css';
import { hearOtherWindows } from '#page/window-channel.ts';
import { h } from '#ui/h.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank, render } from '../page.ts';
import { dayInput, field, folded, select } from '../parts.ts';
import { request } from '../request.ts';
import { type AccountFilter, accountsFor, type TreasuryAccount, type TreasuryBook, unitsOf } from '../rules/treasury.ts';
import { say } from '../status-line.ts';
import { loadTreasury, treasury } from './book.ts';
import { evidenceFields, treasuryField, treasuryForm, unitField } from './form.ts';
import { messageArchive, messageConsole } from './messages.ts';
import { accountForm } from './open-account.ts';
import { correspondentListing } from './register.ts';

hearOtherWindows('bank-changed', () => void (treasury.book && loadTreasury(true)));

const filter: AccountFilter = { query: '', type: '', currency: '' };

function filtering(key: keyof AccountFilter) {
  return ({ currentTarget }: Event): void => {
    filter[key] = (currentTarget as HTMLInputElement).value;
    render();
  };
}

const line = ({ number, name, type, currency, balance }: TreasuryAccount): HTMLTableRowElement =>
  h(
    'tr',
    {},
    [number, name, type, currency].map((text) => h('td', {}, text)),
    h('td', { class: 'amount' }, balance),
  );

function accounts({ accounts: all, currencies }: TreasuryBook): HTMLElement[] {
  const choice = (key: 'type' | 'currency', label: string, choices: [string, string][]): HTMLSelectElement => {
    const control = select('', choices, filter[key]);
    control.className = 'input';
    control.ariaLabel = label;
    control.addEventListener('change', filtering(key));
    return control;
  };
  const shown = accountsFor(all, filter);
  const table = longTable(wholeList(shown), {
    name: 'Treasury accounts',
    columns: ['Account number', 'Account name', 'Type', 'Currency / instrument', 'Debit less credit'],
    key: ({ id }) => id,
    line,
    empty: 'No account matches.',
  });
  return [
    h(
      'div',
      { class: 'bk-filters' },
      h('input', {
        ...{ class: 'input', type: 'search', value: filter.query, placeholder: 'Account number or name' },
        ...{ 'aria-label': 'Search treasury accounts', oninput: filtering('query') },
      }),
      choice('type', 'Filter treasury account type', [
        ['', 'All account types'],
        ['common', 'Common'],
        ['suspense', 'Suspense'],
      ]),
      choice('currency', 'Filter treasury currency', [
        ['', 'All currencies'],
        ...unitsOf({ currencies }, bank.currencies).map((unit): [string, string] => [unit, unit]),
      ]),
      h('small', { role: 'status' }, `${shown.length} of ${all.length} treasury accounts`),
    ),
    h('div', { class: 'panel bk-table bk-runs', tabindex: 0, role: 'region', 'aria-label': 'Treasury accounts' }, table),
  ];
}

const dump = (name: string, value: unknown): HTMLElement =>
  h('pre', { class: 'panel bk-dump', tabindex: 0, role: 'region', 'aria-label': name }, JSON.stringify(value, undefined, 2));

function journalForm({ accounts }: TreasuryBook): HTMLElement {
  const choices = accounts.map(({ id, number, name, currency, balance }) => [id, `${number} · ${name} · ${currency} ${balance}`] as const);
  return treasuryForm('Book asset quantities / treasury journal', 'journals', [
    field('Debit account', select('debit', choices)),
    field('Credit account', select('credit', choices)),
    unitField(),
    treasuryField('amount', 'Amount / quantity'),
    ...evidenceFields(),
  ]);
}

function paymentDrafts({ correspondents, accounts }: TreasuryBook): HTMLElement {
  const choices = correspondents.map(
    ({ id, bankName, currency, accountId }) =>
      [id, [bankName, currency, accounts.find((one) => one.id === accountId)?.number].join(' · ')] as const,
  );
  return folded(
    'treasury payment-drafts',
    ['Generate ISO 20022 payment draft'],
    h(
      'fieldset',
      { class: 'bk-form', disabled: true },
      h('legend', {}, 'External bank payment preparation · off'),
      field('Correspondent', select('correspondentId', choices)),
      unitField(),
      treasuryField('creditorName', 'Beneficiary name'),
      treasuryField('creditorIban', 'Beneficiary IBAN'),
      treasuryField('amount', 'Amount'),
      field('Execution date', dayInput('date')),
      treasuryField('messageId', 'Message ID'),
      treasuryField('endToEndId', 'End-to-end ID'),
      treasuryField('reference', 'Reference'),
      h('button', { class: 'button', type: 'button' }, 'Save'),
    ),
  );
}

async function readEarlier(): Promise<void> {
  const book = treasury.book!;
  try {
    const { journals, earlierJournals } = await request<TreasuryBook>(`/treasury/journals?before=${book.earlierJournals}`);
    if (treasury.book !== book) return;
    treasury.book = { ...book, journals: [...journals, ...book.journals], earlierJournals };
    render();
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

function journals({ journals: known, earlierJournals = 0, trialBalance, auditValid }: TreasuryBook): HTMLElement[] {
  const reversed = new Set(known.map(({ reverses }) => reverses));
  const open = known.filter(({ id }) => !reversed.has(id)).toReversed();
  return [
    h('h2', {}, 'BALANCED JOURNAL / AUDIT'),
    dump('Trial balance', trialBalance),
    h(
      'p',
      { class: auditValid ? 'bk-check ok' : 'bk-check off' },
      auditValid ? 'Audit chain verified' : 'Audit chain requires investigation',
    ),
    ...(earlierJournals
      ? [
          h(
            'button',
            { class: 'button bk-earlier', type: 'button', onclick: () => void readEarlier() },
            `${earlierJournals.toLocaleString()} earlier journals`,
          ),
        ]
      : []),
    dump('Journals', known),
    treasuryForm('Reverse a journal (original retained)', 'reversals', [
      field(
        'Original journal',
        select(
          'journalId',
          open.map(({ id, reference, currency }) => [id, `${reference} · ${currency}`]),
        ),
      ),
      ...evidenceFields(),
    ]),
  ];
}

export function screen(): HTMLElement[] {
  const { book } = treasury;
  if (!book) {
    void loadTreasury();
    return [h('p', { class: 'quiet' }, 'Loading treasury…')];
  }
  return [
    h('h2', {}, 'DEZEZIR TREASURY CORE'),
    h('p', { class: 'quiet' }, 'Institution-wide treasury ledger. External bank connections and automatic reconciliation are off.'),
    accountForm(),
    ...accounts(book),
    ...correspondentListing(),
    journalForm(book),
    h('h2', {}, 'RECONCILIATION HISTORY'),
    dump('Reconciliation history', book.reconciliations),
    ...messageConsole(),
    paymentDrafts(book),
    ...messageArchive(),
    ...journals(book),
    folded(
      'treasury audit',
      ['Audit records'],
      dump(
        'Audit records',
        book.audit.map(({ result: _, ...record }) => record),
      ),
    ),
  ];
}
