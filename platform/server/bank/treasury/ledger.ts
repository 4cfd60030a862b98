// The treasury's accounts and journals. Each journal takes an amount or a quantity from one account and gives it to another.
import type { TreasuryAccount, TreasuryJournal, TreasuryType } from '#bank/rules/treasury.ts';
import { INSTRUMENTS } from '#bank/rules/treasury.ts';
import { decimal, decimalText, typedDecimal } from '#exchange/rules/decimal.ts';
import { type AmountField, wantedAmount } from '#page/rules/amounts.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { amountOf, checkValueDate } from '../fields.ts';
import { CURRENCIES } from '../rates.ts';
import { bookerNames } from '../statements.ts';

/** Quantities can be larger than the database counts, so they stand as texts, and each account keeps its sums. */
export const treasuryTables = `
  create table bank_treasury_accounts (
    no integer primary key autoincrement, id text not null unique, number text not null unique, name text not null,
    type text not null check (type in ('common', 'suspense')), currency text not null, debit text not null default '0',
    credit text not null default '0');
  create table bank_treasury_journals (
    no integer primary key autoincrement, id text not null unique, reference text not null, currency text not null, amount text not null,
    debit text not null references bank_treasury_accounts (id), credit text not null references bank_treasury_accounts (id),
    date text not null, evidence text not null, booked_at integer not null, booked_by text not null,
    reverses text unique references bank_treasury_journals (id));`;

const PLACES = 8;
const QUANTITY: AmountField = { notation: 'point', decimals: PLACES };
const SHOWN_JOURNALS = 100;
const FIRST_NUMBER = 700_000;

interface KeptAccount extends Omit<TreasuryAccount, 'balance'> {
  no: number;
  debit: string;
  credit: string;
}

export const accountById = (database: Database, id: string): KeptAccount | undefined =>
  row(database, 'select * from bank_treasury_accounts where id = ?', id);

export const treasuryAccounts = (database: Database): TreasuryAccount[] =>
  rows<KeptAccount>(database, 'select * from bank_treasury_accounts order by no').map(
    ({ id, number, name, type, currency, debit, credit }) => ({
      ...{ id, number, name, type, currency },
      balance: decimalText(decimal(debit) - decimal(credit), 2),
    }),
  );

const isUnit = (unit: string): boolean => CURRENCIES.includes(unit) || INSTRUMENTS.includes(unit);

interface NewAccount {
  type: TreasuryType;
  number?: string;
  name: string;
  currency: string;
}

export function openTreasuryAccount(database: Database, { type, number = '', name, currency }: NewAccount): { id: string } {
  if (!name.trim()) refuse(400, 'Enter the account name', { field: 'name' });
  if (!isUnit(currency)) refuse(400, 'Choose the currency or instrument', { field: 'currency' });
  const { last } = row<{ last: number }>(database, 'select coalesce(max(no), 0) as last from bank_treasury_accounts')!;
  const isGiven = (one: string): boolean => !!row(database, 'select 1 from bank_treasury_accounts where number = ?', one);
  let next = FIRST_NUMBER + last + 1;
  while (isGiven(`T-${next}`)) next += 1;
  const wanted = number.trim() || `T-${next}`;
  if (isGiven(wanted)) refuse(409, 'Another account has this number', { field: 'number' });
  const id = crypto.randomUUID();
  const values = [id, wanted, name.trim(), type, currency];
  run(database, 'insert into bank_treasury_accounts (id, number, name, type, currency) values (?, ?, ?, ?, ?)', ...values);
  return { id };
}

interface Evidence {
  date: string;
  reference: string;
  evidence: string;
}
interface NewJournal extends Evidence {
  debit: string;
  credit: string;
  currency: string;
  amount: string;
  reverses?: string;
}

export function bookJournal(database: Database, by: string, journal: NewJournal, at = Date.now()): { id: string } {
  const { debit, credit, currency, date, reference, evidence, reverses = null } = journal;
  // Money has cents: 5.000 may be meant as five thousand.
  if (CURRENCIES.includes(currency) && !reverses) amountOf(journal.amount);
  const amount =
    typedDecimal(journal.amount, PLACES) ??
    refuse(400, wantedAmount('Enter an amount above 0, such as 250.00', journal.amount, QUANTITY), { field: 'amount' });
  const sides = [debit, credit].map((id) => accountById(database, id) ?? refuse(400, 'Choose the accounts to book on'));
  if (debit === credit) refuse(400, 'Choose two different accounts', { field: 'credit' });
  if (sides.some((side) => side.currency !== currency))
    refuse(400, `Both accounts need to hold ${currency || 'this currency'}`, { field: 'currency' });
  checkValueDate(date);
  if (!reference.trim()) refuse(400, 'Enter the reference', { field: 'reference' });
  if (!evidence.trim()) refuse(400, 'Enter the evidence', { field: 'evidence' });
  const id = crypto.randomUUID();
  run(
    database,
    `insert into bank_treasury_journals (id, reference, currency, amount, debit, credit, date, evidence, booked_at, booked_by, reverses)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ...[id, reference.trim(), currency, decimalText(amount, 2), debit, credit, date, evidence.trim(), at, by, reverses],
  );
  for (const [column, side] of [
    ['debit', sides[0]!],
    ['credit', sides[1]!],
  ] as const) {
    run(database, `update bank_treasury_accounts set ${column} = ? where id = ?`, decimalText(decimal(side[column]) + amount), side.id);
  }
  return { id };
}

/** The journal that was wrong stays as it is. */
export function reverseJournal(
  database: Database,
  by: string,
  { journalId, ...evidence }: Evidence & { journalId: string },
): { id: string } {
  const wrong = row<NewJournal>(database, 'select * from bank_treasury_journals where id = ?', journalId);
  if (!wrong) return refuse(404, 'This journal was not found', { field: 'journalId' });
  if (row(database, 'select 1 from bank_treasury_journals where reverses = ?', journalId))
    refuse(409, 'This journal was reversed already', { field: 'journalId' });
  const { debit, credit, currency, amount } = wrong;
  return bookJournal(database, by, { ...evidence, debit: credit, credit: debit, currency, amount, reverses: journalId });
}

interface JournalPart {
  journals: TreasuryJournal[];
  earlierJournals: number;
}

/** The newest journals before a place, in their order. */
export function journalPart(database: Database, before = Number.MAX_SAFE_INTEGER): JournalPart {
  const numbers = new Map(treasuryAccounts(database).map(({ id, number }) => [id, number]));
  const nameOf = bookerNames(database);
  const kept = rows<
    Omit<TreasuryJournal, 'bookedAt' | 'bookedBy' | 'reverses'> & {
      no: number;
      booked_at: number;
      booked_by: string;
      reverses: string | null;
    }
  >(database, 'select * from bank_treasury_journals where no <= ? order by no desc limit ?', before, SHOWN_JOURNALS).reverse();
  return {
    earlierJournals: (kept[0]?.no ?? 1) - 1,
    journals: kept.map(({ no, booked_at, booked_by, reverses, debit, credit, ...journal }) => ({
      ...journal,
      debit: numbers.get(debit) ?? debit,
      credit: numbers.get(credit) ?? credit,
      bookedAt: new Date(booked_at).toISOString(),
      bookedBy: nameOf(booked_by),
      ...(reverses && { reverses }),
    })),
  };
}

/** What all accounts of a unit come to: both sides are the same, or the ledger is not whole. */
export function treasuryBalance(database: Database): { currency: string; debit: string; credit: string; balanced: boolean }[] {
  const sums = new Map<string, { debit: bigint; credit: bigint }>();
  for (const { currency, debit, credit } of rows<KeptAccount>(database, 'select * from bank_treasury_accounts')) {
    const sum = sums.get(currency) ?? { debit: 0n, credit: 0n };
    sums.set(currency, { debit: sum.debit + decimal(debit), credit: sum.credit + decimal(credit) });
  }
  return [...sums]
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([currency, { debit, credit }]) => {
      return { currency, debit: decimalText(debit, 2), credit: decimalText(credit, 2), balanced: debit === credit };
    });
}
