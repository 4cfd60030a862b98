// What a company costs, and how the register is paid.
import { accountRef } from '#bank/rules/book.ts';
import type { CorporateState } from '#company/rules/records.ts';
import { type Account, accountById, accountsOf, openAccount, passAccount } from '../../bank/accounts.ts';
import { bookings, bookingsNaming } from '../../bank/book.ts';
import { blockCardsOf } from '../../bank/cards/cards.ts';
import { type Database, inOneStep, row, run } from '../../base/data/database.ts';
import { everybody } from '../../base/people/sessions.ts';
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

/** Where no example brought one, an administrator holds it for the register: the one who pays into it only where there is no other. */
export function needFeeAccount(database: Database, payer = ''): void {
  if (feeAccount(database)) return;
  const administrators = everybody(database).filter(({ isAdmin }) => isAdmin);
  const holder = administrators.find(({ id }) => id !== payer) ?? administrators[0];
  if (holder) inOneStep(database, () => openFeeAccount(database, holder.id));
}

/** Whoever held it may have left the house since, and another administrator holds it then. */
export function passOnFeeAccount(database: Database): void {
  const account = feeAccount(database);
  const administrators = everybody(database).filter(({ isAdmin }) => isAdmin);
  if (!account || administrators.length === 0 || administrators.some(({ id }) => id === account.holder)) return;
  passAccount(database, account.id, administrators[0]!.id);
  blockCardsOf(database, account.id);
}

const feeAccount = (database: Database): Account | undefined =>
  accountById(database, row<{ account: string }>(database, 'select account from register_account')?.account ?? '');

export function payingOf({ database, settings }: Platform): CorporateState['paying'] {
  const account = feeAccount(database);
  const transfer = account && { beneficiary: REGISTER, iban: account.number, bic: 'HOLVATWW', bank: 'HOLVANT Bank' };
  return { transfer: transfer ?? null, card: settings.exampleData };
}

/** Fees that came in by transfer. `booking` is the one that is told by its payer and its amount. */
interface FeesPaid {
  at: string;
  booking?: number;
}

/** An application whose fees are due, or were paid. */
interface Payable {
  id: string;
  no: string;
  status: string;
  savedAt?: string;
  paid?: { booking?: number };
}

const paidOn = (date: string): string => new Date(date).toISOString();
const REGISTER_NUMBER = /CR[\s-]*\d{6,}/i;
/** The register number that a payment is for: it pays one application, whatever else it names. */
const numberIn = (text: string, reference: string): string | undefined =>
  REGISTER_NUMBER.exec(`${text} ${reference}`)?.[0].replace(/\D/g, '');

/** The fees that came in with the application's number in either field; nothing while something is missing. */
function paidByNumber(database: Database, own: string, no: string): FeesPaid | undefined {
  const found = bookingsNaming(database, own, no).filter(
    ({ text, reference, reversal }) => reversal || numberIn(text, reference) === no.replace(/\D/g, ''),
  );
  const came = found.reduce((sum, { credit, amount }) => sum + (credit === own ? amount : -amount), 0);
  return came >= Number(inCents(dueNow())) ? { at: paidOn(found.at(-1)!.date) } : undefined;
}

/**
 * The fees for an application that came in by transfer. A register number in the transfer says what it pays. The bank's form has no field
 * for one, so a transfer without a number pays the oldest application of its payer that was saved before and whose fees it covers exactly.
 */
export function transferredFees(database: Database, payer: string, id: string, applications: readonly Payable[]): FeesPaid | undefined {
  const account = feeAccount(database);
  if (!account) return undefined;
  const own = accountRef(account.id);
  const due = applications.filter(({ status }) => status === 'saved').sort((one, other) => (one.savedAt! < other.savedAt! ? -1 : 1));
  const used = new Set(applications.map(({ paid }) => paid?.booking));
  const unnamed = bookings(
    database,
    'credit = ? and amount = ? and debit in (select value from json_each(?))',
    ...[own, Number(inCents(dueNow())), JSON.stringify(accountsOf(database, payer).map(({ id }) => accountRef(id)))],
  ).filter(({ booking, text, reference, reversed }) => !reversed && !used.has(booking) && !numberIn(text, reference));
  for (const one of due) {
    const byNumber = paidByNumber(database, own, one.no);
    const at = byNumber ? -1 : unnamed.findIndex(({ booked_at }) => booked_at >= Date.parse(one.savedAt!));
    const [payment] = at < 0 ? [] : unnamed.splice(at, 1);
    if (one.id === id) return byNumber ?? (payment && { at: paidOn(payment.date), booking: payment.booking });
  }
  return undefined;
}

const inCents = (amount: string): bigint => BigInt(amount.replace('.', ''));

/** The forming fee and the first month. */
export function dueNow({ once, monthly } = FEES.form): string {
  const cents = String(inCents(once) + inCents(monthly)).padStart(3, '0');
  return `${cents.slice(0, -2)}.${cents.slice(-2)}`;
}
