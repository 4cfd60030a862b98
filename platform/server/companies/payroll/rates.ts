// By which rates a company's payroll is worked out.
import type { PayrollRates, PayrollSettings } from '#company/rules/payroll.ts';
import { type AmountField, readAmount, wantedAmount } from '#page/rules/amounts.ts';
import { type Database, row, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import type { Company } from '../store.ts';
import { RATE_DECIMALS } from './slips.ts';
import { TEMPLATES, usualSettings } from './templates.ts';
import { typedAmount } from './typed-amount.ts';

export const settingsOf = (database: Database, { id, kept }: Company): PayrollSettings => {
  const saved = row<{ rates: string }>(database, 'select rates from company_rates where company = ?', id);
  return saved ? JSON.parse(saved.rates) : usualSettings(kept.data.domicile);
};

const RATE_NAMES = { employee: 'the employee’s share', employer: 'the employer’s share', deduction: 'the professional expenses' };

const RATE: AmountField = { notation: 'point', decimals: RATE_DECIMALS };

function rateOf(typed: string, what: string, field: string): string {
  const rate = readAmount(typed, RATE);
  if (rate !== undefined && Number(rate) <= 100) return rate;
  return refuse(400, wantedAmount(`Write ${what} in per cent, such as 18.12`, typed, RATE), { field });
}

/** Keeps rates as they were typed, with the currency of the template that they began with. */
export function saveRates(database: Database, company: string, sent: PayrollRates & { template: string }): void {
  const template = TEMPLATES.find(({ key }) => key === sent.template) ?? refuse(400, 'Choose a template.');
  const brackets = sent.brackets
    .map(([upTo, rate], line) => ({ upTo, rate, line }))
    .filter(({ upTo, rate }) => upTo.trim() || rate.trim())
    .map(({ upTo, rate, line }, place, all): [string, string] => {
      if (!upTo.trim() && place < all.length - 1) refuse(400, 'Only the last tax bracket can be open.');
      return [upTo.trim() && typedAmount(upTo, 'the tax brackets', `upTo-${line}`), rateOf(rate, 'each tax rate', `rate-${line}`)];
    });
  if (brackets.length === 0) refuse(400, 'Add a tax bracket.');
  if (brackets.some(([upTo], place) => place > 0 && upTo && Number(upTo) <= Number(brackets[place - 1]![0]))) {
    refuse(400, 'Each tax bracket ends above the one before it.');
  }
  const settings: PayrollSettings = {
    template: template.key,
    ...(template.currency && { currency: template.currency }),
    employee: rateOf(sent.employee, RATE_NAMES.employee, 'employee'),
    employer: rateOf(sent.employer, RATE_NAMES.employer, 'employer'),
    deduction: rateOf(sent.deduction, RATE_NAMES.deduction, 'deduction'),
    deductionCap: typedAmount(sent.deductionCap, 'the limit of the expenses', 'deductionCap'),
    allowance: typedAmount(sent.allowance, 'the tax-free amount', 'allowance'),
    brackets,
  };
  run(database, 'insert or replace into company_rates values (?, ?)', company, JSON.stringify(settings));
}
