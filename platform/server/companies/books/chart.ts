// The accounts of every company's books. The first digit says what an account is.
import type { Account } from '#company/rules/books.ts';

export type Kind = 'asset' | 'liability' | 'equity' | 'income' | 'expense';

const KINDS: Record<string, Kind> = { 1: 'asset', 2: 'liability', 3: 'equity', 4: 'income' };
export const kindOf = (code: string): Kind => KINDS[code[0]!] ?? 'expense';

/** Of earlier years: their results are carried here by themselves. */
export const RETAINED = '3900';

const NAMES: Record<string, string> = {
  1000: 'Bank',
  1100: 'Cash',
  1200: 'Receivables',
  1300: 'Input tax',
  1400: 'Inventory',
  1500: 'Equipment',
  1600: 'Software and rights',
  1800: 'Projects',
  2000: 'Payables',
  2100: 'Salaries payable',
  2200: 'Social security and tax',
  2300: 'Value added tax',
  2500: 'Loans',
  3000: 'Share capital',
  3100: 'Capital reserve',
  3900: 'Retained earnings',
  4000: 'Sales',
  4100: 'Services',
  4900: 'Other income',
  5000: 'Salaries',
  5100: 'Materials and goods',
  6000: 'Rent',
  6100: 'Energy',
  6200: 'Travel',
  6300: 'Legal and notary fees',
  6400: 'Marketing',
  6500: 'Office and software',
  6600: 'Insurance',
  6700: 'Depreciation',
  6800: 'Bank charges and interest',
  6900: 'Other expenses',
  7000: 'Taxes on income',
};

export const CHART: Account[] = Object.entries(NAMES).map(([code, name]) => ({ code, name }));
export const accountName = (code: string): string => NAMES[code] ?? code;
export const isAccount = (code: string): boolean => Object.hasOwn(NAMES, code);
