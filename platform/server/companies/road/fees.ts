// What a company costs, and how the register is paid.
import { accountRef } from '#bank/rules/book.ts';
import type { CorporateState } from '#company/rules/records.ts';
import { type Account, accountById, openAccount } from '../../bank/accounts.ts';
import { bookingsNaming } from '../../bank/book.ts';
import { type Database, row, run } from '../../base/database.ts';
import type { Platform } from '../../base/platform.ts';

/** In euro. */
export const FEES: CorporateState['fees'] = {
  form: { once: '1500.00', monthly: '99.00' },
  transform: { once: '2400.00', monthly: '149.00' },
  set: true,
};

export const feeTables = [
  // The account at the bank into which the fees are transferred.
  'create table register_account (account text primary key references bank_accounts);',
];

const REGISTER = 'ZUNT Land Register';

export function openFeeAccount(database: Database, holder: string): void {
  const { id } = openAccount(database, { holder, type: 'business', currency: 'EUR', holder_name: REGISTER });
  run(database, 'insert into register_account values (?)', id);
}

const feeAccount = (database: Database): Account | undefined =>
  accountById(database, row<{ account: string }>(database, 'select account from register_account')?.account ?? '');

export function payingOf({ database, settings }: Platform): CorporateState['paying'] {
  const account = feeAccount(database);
  const transfer = account && { beneficiary: REGISTER, iban: account.number, bic: 'HOLVATWW', bank: 'HOLVANT Bank' };
  return { transfer: transfer ?? null, card: settings.exampleData };
}

/** The day on which the fees for an application came in by transfer, with its number in either field; nothing while something is missing. */
export function transferredAt(database: Database, no: string): string | undefined {
  const account = feeAccount(database);
  if (!account || !no) return undefined;
  const own = accountRef(account.id);
  const found = bookingsNaming(database, own, no);
  const came = found.reduce((sum, { credit, amount }) => sum + (credit === own ? amount : -amount), 0);
  return came >= Number(inCents(dueNow())) ? new Date(found.at(-1)!.date).toISOString() : undefined;
}

const inCents = (amount: string): bigint => BigInt(amount.replace('.', ''));

/** The forming fee and the first month. */
export function dueNow({ once, monthly } = FEES.form): string {
  const cents = String(inCents(once) + inCents(monthly)).padStart(3, '0');
  return `${cents.slice(0, -2)}.${cents.slice(-2)}`;
}
