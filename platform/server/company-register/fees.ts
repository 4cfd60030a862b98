// What a company costs, and how the register is paid.
import type { CorporateState } from '#company/rules/records.ts';

/** In euro. */
export const FEES: CorporateState['fees'] = {
  form: { once: '1500.00', monthly: '99.00' },
  transform: { once: '2400.00', monthly: '149.00' },
  set: true,
};

export const PAYING: CorporateState['paying'] = {
  transfer: { beneficiary: 'ZUNT Land Register', iban: 'AT61 1904 3002 3457 3201', bic: 'HOLVATWW', bank: 'HOLVANT Bank' },
  card: true,
};

const inCents = (amount: string): bigint => BigInt(amount.replace('.', ''));

/** The forming fee and the first month. */
export function dueNow({ once, monthly } = FEES.form): string {
  const cents = String(inCents(once) + inCents(monthly)).padStart(3, '0');
  return `${cents.slice(0, -2)}.${cents.slice(-2)}`;
}
