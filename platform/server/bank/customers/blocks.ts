// Customers whom staff blocked: nothing leaves their accounts until they have done what the note says.
import { type Database, inOneStep, row, rows, run } from '../../base/data/database.ts';
import { personById } from '../../base/people/sessions.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { askNoMore, REMINDS_EACH_MS, tellMember } from '../../messenger/from-staff.ts';

export const blockTables = `
  create table bank_blocks (person text primary key references people on delete cascade, note text not null, by text not null, at integer not null, accounts text not null);`;
export const reminderTables = `alter table bank_blocks add column told_at integer not null default 0;`;

interface Block {
  person: string;
  note: string;
  by: string;
  /** Those that were blocked with it, so that no other becomes free again. */
  accounts: string;
}

export const blocks = (database: Database): Map<string, Block> =>
  new Map(rows<Block>(database, 'select * from bank_blocks').map((block) => [block.person, block]));

const blockOf = (database: Database, person: string): Block | undefined =>
  row(database, 'select * from bank_blocks where person = ?', person);

/** With their cards, which pay from them. Gives those that were free until now. */
const blockAccounts = (database: Database, person: string): string[] =>
  rows<{ id: string }>(
    database,
    `update bank_accounts set status = 'blocked' where holder = ? and awaited = '' and status = 'active' returning id`,
    person,
  ).map(({ id }) => id);

const BLOCKED = 'Your HOLVANT accounts are blocked';
const wanted = ({ note }: Block): string => `To unblock them: ${note}`;

/** What a customer has to do before they can use their accounts. */
export function askedOfBlocked(database: Database, person: string): string[] {
  const block = blockOf(database, person);
  return block ? [`${BLOCKED}. ${wanted(block)}`] : [];
}

/** Tells those who were blocked lately, and every three days those who still are. */
export function remindBlocked(platform: Platform, now = Date.now()): void {
  const { database } = platform;
  for (const block of rows<Block>(database, 'select * from bank_blocks where told_at <= ?', now - REMINDS_EACH_MS)) {
    inOneStep(database, () => {
      run(database, 'update bank_blocks set told_at = ? where person = ?', now, block.person);
      tellMember(platform, { by: block.by, person: block.person, subject: BLOCKED, text: wanted(block) });
    });
  }
}

export function blockCustomer(platform: Platform, by: string, person: string, note: string): void {
  const { database } = platform;
  if (!personById(database, person)) refuse(404, 'This user was not found');
  const before = blockOf(database, person);
  if (before) refuse(409, `${personById(database, before.by)?.name ?? 'Somebody'} blocked this user already`);
  inOneStep(database, () => {
    const values = [person, note, by, Date.now(), JSON.stringify(blockAccounts(database, person))];
    run(database, 'insert into bank_blocks (person, note, by, at, accounts) values (?, ?, ?, ?, ?)', ...values);
    remindBlocked(platform);
  });
}

/** What a blocked customer gets later is blocked with the rest, and freed with it. */
export function blockLaterOnes(database: Database, person: string): void {
  const block = blockOf(database, person);
  if (!block) return;
  const accounts = [...(JSON.parse(block.accounts) as string[]), ...blockAccounts(database, person)];
  run(database, 'update bank_blocks set accounts = ? where person = ?', JSON.stringify(accounts), person);
}

export function unblockCustomer(platform: Platform, by: string, person: string): void {
  const { database } = platform;
  const block = blockOf(database, person) ?? refuse(409, 'This user is not blocked any more');
  inOneStep(database, () => {
    run(database, `update bank_accounts set status = 'active' where id in (select value from json_each(?))`, block.accounts);
    run(database, 'delete from bank_blocks where person = ?', person);
    askNoMore(platform, person, BLOCKED);
  });
  const text = 'You can use your accounts as before.';
  tellMember(platform, { by, person, subject: 'Your HOLVANT accounts are free again', text });
}
