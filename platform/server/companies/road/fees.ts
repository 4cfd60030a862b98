// What a company costs, and how the register is paid.
import { accountRef } from '#bank/rules/book.ts';
import type { CorporateState } from '#company/rules/records.ts';
import { type Account, openAccount } from '../../bank/accounts.ts';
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

const feeAccount = (database: Database): Pick<Account, 'id' | 'number'> | undefined =>
  row(database, 'select id, number from bank_accounts join register_account on account = id');

export function payingOf({ database, settings }: Platform): CorporateState['paying'] {
  const account = feeAccount(database);
  const transfer = account && { beneficiary: REGISTER, iban: account.number, bic: 'HOLVATWW', bank: 'HOLVANT Bank' };
  return { transfer: transfer ?? null, card: settings.exampleData };
}

/** When the fees for an application came in by transfer, with its number as their reference; nothing while something is missing. */
export function transferredAt(database: Database, no: string): string | undefined {
  const account = feeAccount(database);
  if (!account || !no) return undefined;
  const { came, at } = row<{ came: number | null; at: number }>(
    database,
    `select sum(case when credit = ?1 then amount else -amount end) as came, max(booked_at) as at
     from bank_bookings where (credit = ?1 or debit = ?1) and upper(trim(reference)) = ?2`,
    accountRef(account.id),
    no,
  )!;
  return (came ?? 0) >= Number(inCents(dueNow())) ? new Date(at).toISOString() : undefined;
}

const inCents = (amount: string): bigint => BigInt(amount.replace('.', ''));

/** The forming fee and the first month. */
export function dueNow({ once, monthly } = FEES.form): string {
  const cents = String(inCents(once) + inCents(monthly)).padStart(3, '0');
  return `${cents.slice(0, -2)}.${cents.slice(-2)}`;
}
