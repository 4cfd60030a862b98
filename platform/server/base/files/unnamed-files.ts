// Files that no row names any more. The step that takes the last row away notes them, by a trigger of their table; their bytes go once it is
// through, because a step that is taken back needs them again.
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { type Database, everyNowAndThen, rows, run } from '../data/database.ts';
import type { Platform } from '../platform.ts';
import { filesFolder } from '../settings.ts';
import { dropFirstPage } from './first-page.ts';
import { dropBytes } from './kept-files.ts';

/** Before there were such notes nothing took them away, so those folders are looked through once; a new system has none. */
export const unnamedFiles = {
  name: 'unnamed-files',
  tables: [
    `create table unnamed_files (kind text not null, digest text not null, primary key (kind, digest)) without rowid;
     create table folders_to_look_through (kind text primary key);
     insert into folders_to_look_through select value from json_each('["mail", "cloud", "documents", "letter-pages", "identity-papers"]')
       where exists (select 1 from people);`,
  ],
};

/** For a table that names files by their digest: goes into its room's steps, which never change. */
export const notesUnnamed = (table: string, kind: string, column = 'digest'): string =>
  `create trigger ${table}_unnamed${column === 'digest' ? '' : `_${column}`} after delete on ${table} begin insert or ignore into unnamed_files values ('${kind}', old.${column}); end;`;

/** For a row that goes on with another file. */
export const noteUnnamed = (database: Database, kind: string, digest: string): number =>
  run(database, 'insert or ignore into unnamed_files values (?, ?)', kind, digest);

const AT_ONCE = 200;
const EACH_MS = 2000;

/** Takes away the bytes of one kind that `isNamed` no longer knows. */
export function dropUnnamed(
  platform: Platform,
  kind: string,
  isNamed: (digest: string) => boolean,
  alsoDrop?: (digest: string) => void,
): void {
  const { database, settings } = platform;
  const noted = rows<{ digest: string }>(database, 'select digest from unnamed_files where kind = ? limit ?', kind, AT_ONCE);
  for (const { digest } of noted) {
    if (digest && !isNamed(digest)) {
      dropBytes(settings, kind, digest);
      dropFirstPage(settings, kind, digest);
      alsoDrop?.(digest);
    }
    run(database, 'delete from unnamed_files where kind = ? and digest = ?', kind, digest);
  }
}

export function whenUnnamed(
  platform: Platform,
  kind: string,
  isNamed: (digest: string) => boolean,
  alsoDrop?: (digest: string) => void,
): void {
  const { database, settings } = platform;
  if (run(database, 'delete from folders_to_look_through where kind = ?', kind) > 0) {
    const folder = join(filesFolder(settings), kind);
    const digests = existsSync(folder) ? readdirSync(folder).filter((name) => /^[\da-f]{64}$/.test(name)) : [];
    run(database, 'insert or ignore into unnamed_files select ?, value from json_each(?)', kind, JSON.stringify(digests));
  }
  everyNowAndThen(database, EACH_MS, `Taking away files of ${kind}`, () => dropUnnamed(platform, kind, isNamed, alsoDrop));
}
