// What the server answers about a company's books. Amounts are decimal texts with a point, and a leading minus when negative.

export interface CompanyBooks {
  currency: string;
  /** Entries of the year shown. */
  count: number;
  years: number[];
  year: number;
  /** The accounts that an entry can name. */
  chart: Account[];
  /** The share capital to be paid in. */
  capital: string;
  capitalBooked: boolean;
  /** The latest of the year, newest first; fewer than `count` when there are many. */
  entries: JournalEntry[];
  trialBalance: { asOf: string; rows: (Account & Sides)[] } & Sides;
  profitAndLoss: {
    from: string;
    to: string;
    income: StatementRow[];
    expenses: StatementRow[];
    totalIncome: string;
    totalExpenses: string;
    result: string;
  };
  balanceSheet: {
    asOf: string;
    balanced: boolean;
    assets: StatementRow[];
    liabilities: StatementRow[];
    equity: StatementRow[];
    totalAssets: string;
    totalLiabilities: string;
    totalEquity: string;
    totalLiabilitiesAndEquity: string;
  };
  /** Newest first. */
  audits: BooksAudit[];
}

export interface Account {
  code: string;
  name: string;
}

interface Sides {
  debit: string;
  credit: string;
}

export interface StatementRow {
  /** What follows from others, such as the year's result, has none. */
  code?: string;
  name: string;
  amount: string;
}

export interface JournalEntry {
  no: number;
  date: string;
  description: string;
  lines: JournalLine[];
  /** The entry that reverses this one. */
  reversedBy?: number;
  /** The entry that this one reverses. */
  reverses?: number;
  /** `payroll` for what the payroll booked. */
  source?: string;
}

interface JournalLine extends Sides {
  account: string;
  name: string;
}

export interface BooksAudit {
  id: string;
  at: string;
  /** `Z.U.N.T` when the assistant wrote it. */
  by: string;
  opinion: string;
  summary: string;
  checks: { ok: boolean; label: string; detail: string }[];
  text: string;
}

/** Where the share capital is paid in, and what it is paid into. */
export const BANK = '1000';
export const CAPITAL = '3000';

export const REPORTS = [
  ['corporate', 'Corporate report'],
  ['management', 'Management report'],
  ['audit', 'Audit report'],
] as const;
export type ReportKind = (typeof REPORTS)[number][0];
