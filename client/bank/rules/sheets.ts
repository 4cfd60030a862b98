// The bank's papers, as lists that can be printed.
import { rowText } from './book.ts';
import { isBlocked } from './customers.ts';
import type { BankAccount, Customer, HistoryRow, Holding, JournalRow, LedgerSum, StatementRow } from './records.ts';
import { type BankSheet, eachRow, type Rows, type SheetTable } from './sheet-layout.ts';

const STATEMENT_COLUMNS: SheetTable['columns'] = [
  ['Value date', 0.13],
  ['No.', 0.07, true],
  ['Text', 0.32],
  ['Counter account', 0.2],
  ['Amount', 0.14, true],
  ['Balance', 0.14, true],
];

const cells = (row: StatementRow): string[] => [row.date, String(row.booking), rowText(row), row.counterpart, row.amount, row.balance];

/** `typeLabel` is the account type's name, `date` the day of printing. */
export function statementSheet(account: BankAccount, rows: Rows<StatementRow>, typeLabel: string, date: string): BankSheet {
  const { number, holderName, currency, balanceText } = account;
  return {
    file: `HOLVANT-statement-${number}-${date}`,
    title: 'ACCOUNT STATEMENT',
    subject: `Account statement ${number} · HOLVANT Bank`,
    text: `The statement of account ${number} (${typeLabel}, ${currency}) of ${holderName} as of ${date} is attached as a PDF.`,
    facts: [
      ['Account number', number],
      ['Account holder', holderName],
      ['Account type', typeLabel],
      ['Currency', currency],
      ['Balance', balanceText],
      ['Statement date', date],
    ],
    tables: [{ columns: STATEMENT_COLUMNS, rows: eachRow(rows, cells) }],
  };
}

export function holdingSheet(holding: Holding, rows: Rows<StatementRow>, date: string): BankSheet {
  const { key, name, kindLabel, currency, balanceText, note } = holding;
  return {
    file: `HOLVANT-holding-${key}-${date}`,
    title: 'HOLDING STATEMENT',
    subject: `Holding statement ${name} · HOLVANT Bank`,
    text: `The statement of the holding ${name} (${kindLabel}, ${currency}) as of ${date} is attached as a PDF.`,
    facts: [
      ['Holding', name],
      ['Kind', kindLabel],
      ['Currency', currency],
      ['Balance', balanceText],
      ['Note', note || '—'],
      ['Statement date', date],
    ],
    tables: [
      {
        columns: [
          ['Value date', 0.12],
          ['No.', 0.06, true],
          ['Text', 0.27],
          ['Counter account', 0.19],
          ['Amount', 0.13, true],
          ['Balance', 0.13, true],
          ['Booked by', 0.1],
        ],
        rows: eachRow(rows, (row) => [...cells(row), row.bookedBy ?? '']),
      },
    ],
  };
}

interface Ledger {
  trialBalance: readonly LedgerSum[];
  journal: Rows<JournalRow>;
}

export function ledgerSheet({ trialBalance, journal }: Ledger, building: { number: string; name: string }, date: string): BankSheet {
  return {
    file: `HOLVANT-ledger-${date}`,
    title: 'GENERAL LEDGER',
    subject: 'General ledger · HOLVANT Bank',
    text: `The trial balance and journal of the HOLVANT Bank, ${building.number} ${building.name}, as of ${date} are attached as a PDF.`,
    facts: [
      ['Building', `${building.number} · ${building.name}`],
      ['Date', date],
    ],
    tables: [
      {
        heading: 'Trial balance',
        columns: [
          ['Ledger account', 0.46],
          ['Currency', 0.14],
          ['Debit', 0.2, true],
          ['Credit', 0.2, true],
        ],
        rows: trialBalance.map(({ account, currency, debit, credit }) => [account, currency, debit, credit]),
      },
      {
        heading: 'Journal',
        columns: [
          ['Value date', 0.12],
          ['No.', 0.06, true],
          ['Text', 0.26],
          ['Debit', 0.18],
          ['Credit', 0.18],
          ['Amount', 0.2, true],
        ],
        rows: eachRow(journal, (row) => [row.date, String(row.booking), rowText(row), row.debit, row.credit, row.amount]),
      },
    ],
  };
}

const turnoverOf = ({ turnover }: Customer): string => turnover.join(' · ') || '—';
const statusOf = (customer: Customer): string => (isBlocked(customer) ? 'Blocked' : 'Active');

export function customerSheet(customers: readonly Customer[], building: { number: string; name: string }, date: string): BankSheet {
  const accounts = customers.reduce((sum, one) => sum + one.accounts.length, 0);
  return {
    file: `HOLVANT-customers-${date}`,
    title: 'CUSTOMER ACCOUNTS',
    subject: 'Customer accounts · HOLVANT Bank',
    text: `The customer accounts of the HOLVANT Bank, ${building.number} ${building.name}, as of ${date} are attached as a PDF.`,
    facts: [
      ['Users', String(customers.length)],
      ['Accounts', String(accounts)],
      ['Date', date],
    ],
    tables: [
      {
        columns: [
          ['Company or Full Name', 0.2],
          ['Username', 0.21],
          ['Currencies', 0.13],
          ['Turnover', 0.2],
          ['Cards', 0.06, true],
          ['POS', 0.1],
          ['Status', 0.1],
        ],
        rows: customers.map((one) => [
          ...[one.name, one.email, one.currencies.join(' · '), turnoverOf(one)],
          ...[String(one.cards), one.pos || 'No POS', statusOf(one)],
        ]),
        empty: 'No account yet.',
      },
    ],
  };
}

export function historySheet(customer: Customer, rows: Rows<HistoryRow>, date: string): BankSheet {
  const { name, email, currencies, cards, pos } = customer;
  return {
    file: `HOLVANT-history-${email || 'user'}-${date}`,
    title: 'ACCOUNT HISTORY',
    subject: `Account history · ${name} · HOLVANT Bank`,
    text: `The account history of ${name} as of ${date} is attached as a PDF.`,
    facts: [
      ['Company or Full Name', name],
      ['Username', email],
      ['Currencies', currencies.join(' · ')],
      ['Turnover', turnoverOf(customer)],
      ['Cards', String(cards)],
      ['POS', pos || 'No POS'],
      ['Status', statusOf(customer)],
      ['Date', date],
    ],
    tables: [
      {
        columns: [
          ['Value date', 0.11],
          ['No.', 0.06, true],
          ['Account', 0.13],
          ['Text', 0.27],
          ['Counter account', 0.17],
          ['Amount', 0.13, true],
          ['Balance', 0.13, true],
        ],
        rows: eachRow(rows, (row) => [
          ...[row.date, String(row.booking), row.account, rowText(row), row.counterpart],
          ...[`${row.currency} ${row.amount}`, row.balance],
        ]),
      },
    ],
  };
}
