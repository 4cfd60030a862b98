// The bank's papers, as lists that can be printed.
import { rowText } from './book.ts';
import type { BankAccount, BankView, Holding, StatementRow } from './records.ts';
import type { BankSheet, SheetTable } from './sheet-layout.ts';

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
export function statementSheet(account: BankAccount, rows: readonly StatementRow[], typeLabel: string, date: string): BankSheet {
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
    tables: [{ columns: STATEMENT_COLUMNS, rows: rows.map(cells) }],
  };
}

export function holdingSheet(holding: Holding, rows: readonly StatementRow[], date: string): BankSheet {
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
        rows: rows.map((row) => [...cells(row), row.bookedBy ?? '']),
      },
    ],
  };
}

type Ledger = Pick<BankView, 'trialBalance' | 'journal'>;

export function ledgerSheet(
  { trialBalance = [], journal = [] }: Ledger,
  building: { number: string; name: string },
  date: string,
): BankSheet {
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
        rows: journal.map((row) => [row.date, String(row.booking), rowText(row), row.debit, row.credit, row.amount]),
      },
    ],
  };
}
