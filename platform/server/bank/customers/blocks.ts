// Customers whom staff blocked: nothing leaves their accounts until they have done what the note says.
import { type Database, inOneStep, row, rows, run } from '../../base/database.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { personById } from '../../base/sessions.ts';
import { writeFromHouse } from '../../mail/house-addresses.ts';

export const blockTables = `
  create table bank_blocks (person text primary key references people on delete cascade, note text not null, by text not null, at integer not null, accounts text not null);`;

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

function tell(platform: Platform, person: string, subject: string, content: string): void {
  writeFromHouse(platform, 'bank', personById(platform.database, person)!.email, subject, content);
}

export function blockCustomer(platform: Platform, by: string, person: string, note: string): void {
  const { database } = platform;
  if (!personById(database, person)) refuse(404, 'This user was not found');
  const before = blockOf(database, person);
  if (before) refuse(409, `${personById(database, before.by)?.name ?? 'Somebody'} blocked this user already`);
  inOneStep(database, () => {
    const values = [person, note, by, Date.now(), JSON.stringify(blockAccounts(database, person))];
    run(database, 'insert into bank_blocks values (?, ?, ?, ?, ?)', ...values);
  });
  tell(platform, person, 'Your HOLVANT accounts are blocked', `To unblock them:\n\n${note}`);
}

/** What a blocked customer gets later is blocked with the rest, and freed with it. */
export function blockLaterOnes(database: Database, person: string): void {
  const block = blockOf(database, person);
  if (!block) return;
  const accounts = [...(JSON.parse(block.accounts) as string[]), ...blockAccounts(database, person)];
  run(database, 'update bank_blocks set accounts = ? where person = ?', JSON.stringify(accounts), person);
}

export function unblockCustomer(platform: Platform, person: string): void {
  const { database } = platform;
  const block = blockOf(database, person) ?? refuse(409, 'This user is not blocked any more');
  inOneStep(database, () => {
    run(database, `update bank_accounts set status = 'active' where id in (select value from json_each(?))`, block.accounts);
    run(database, 'delete from bank_blocks where person = ?', person);
  });
  tell(platform, person, 'Your HOLVANT accounts are free again', 'You can use your accounts as before.');
}
