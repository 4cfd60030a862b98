// The members' card terminals. Each exists from its first message on, with a book for every currency.
import type { PosAnswer, PosMessage } from '#bank/rules/pos-engine.ts';
import { posOperation, TERMINAL } from '#bank/rules/pos-terminal.ts';
import type { TowerPayment } from '#bank/rules/pos-tower.ts';
import { type Database, rows, run } from '../../base/data/database.ts';
import { personById } from '../../base/people/sessions.ts';

const MEMBER = 'member ';

/** Whose terminal a book is. An administrator's terminal has books of its own. */
export const terminalOwner = (person: string, isAdmins: boolean): string => `${isAdmins ? 'admin ' : MEMBER}${person}`;

/** The code of their terminal, by person. */
export const terminals = (database: Database): Map<string, string> =>
  new Map(
    rows<{ owner: string }>(database, 'select distinct owner from pos_ledgers where owner like ?', `${MEMBER}%`).map(({ owner }) => [
      owner.slice(MEMBER.length),
      TERMINAL,
    ]),
  );

export const paymentTables = `
  create table pos_payments (
    no integer primary key autoincrement, at text not null, person text not null references people on delete cascade, way text not null,
    operation text not null, reference text not null, amount text not null, result text not null);`;

const LISTED_PAYMENTS = 100;

export function keepPayment(database: Database, person: string, { mti, amount, currency }: PosMessage, answer: PosAnswer): void {
  const { at, metadata, transaction, responseText } = answer;
  const reference = metadata.invoice || (transaction?.rrn ?? '');
  run(
    database,
    'insert into pos_payments (at, person, way, operation, reference, amount, result) values (?, ?, ?, ?, ?, ?, ?)',
    ...[at, person, metadata.brand, posOperation[mti], reference, `${amount} ${currency}`, responseText],
  );
}

/** What was asked of all terminals lately, the newest first. */
export const terminalPayments = (database: Database): Omit<TowerPayment, 'tower'>[] =>
  rows<Omit<TowerPayment, 'tower' | 'member'> & { person: string }>(
    database,
    `select at, person, way, operation, reference, amount, result from pos_payments order by no desc limit ${LISTED_PAYMENTS}`,
  ).map(({ person, ...payment }) => ({ ...payment, member: personById(database, person)!.name }));
