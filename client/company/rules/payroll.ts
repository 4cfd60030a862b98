// What the server answers about a company's staff and payroll, and how a slip is worked out. Amounts and rates are decimal texts.

export interface CompanyPayroll {
  /** Of the company's books; employees and runs are in it. */
  currency: string;
  today: string;
  /** The latest month that may be run. */
  month: string;
  contractTypes: [key: string, label: string][];
  templates: PayrollTemplate[];
  settings: PayrollSettings;
  /** Those who left too. */
  employees: PayrollEmployee[];
  /** Newest first. */
  runs: PayrollRun[];
}

export interface PayrollRates {
  /** Social security of the employee and of the employer, in per cent. */
  employee: string;
  employer: string;
  /** Professional expenses in per cent, and their limit a year. */
  deduction: string;
  deductionCap: string;
  /** Tax-free a year. */
  allowance: string;
  /** Yearly income up to an amount, taxed at a rate in per cent. An empty amount is the open top. */
  brackets: Bracket[];
}
export type Bracket = [upTo: string, rate: string];

export interface PayrollTemplate extends PayrollRates {
  key: string;
  label: string;
  /** In which its amounts are. */
  currency?: string;
}

export interface PayrollSettings extends PayrollRates {
  template: string;
  currency?: string;
}

export interface PayrollEmployee {
  id: string;
  name: string;
  email: string;
  position: string;
  typeLabel: string;
  hours: string;
  /** A month. */
  gross: string;
  start: string;
  /** Empty while the employment runs. */
  end: string;
  active: boolean;
  /** No run holds them: their employment can be taken back. */
  unpaid: boolean;
  contract: string;
}

export interface PayrollAmounts {
  gross: string;
  employeeSocial: string;
  tax: string;
  net: string;
  employerSocial: string;
  cost: string;
}

export interface PayrollSlip extends PayrollAmounts {
  name: string;
  /** The days that are paid, of the days of the month. */
  days: number;
  of: number;
}

export interface PayrollRun {
  id: string;
  month: string;
  /** The journal entry that booked it; absent while it is not booked. */
  entryNo?: number;
  date: string;
  reversedAt: string;
  slips: PayrollSlip[];
  totals: PayrollAmounts;
  paid: Partial<Record<Payment, { entryNo: number }>>;
}
export type Payment = 'salaries' | 'contributions';
