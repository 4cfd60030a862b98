// A data folder belongs to one running server, and holds either a real house or examples, for good.
import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import Driver from 'libsql';
import { StartRefusal } from '../start-refusal.ts';
import { type Database, openDatabase, row, rows, run } from './database.ts';

const DATABASE = 'platform.db';
const LOCK = 'in-use.db';
/** Those of the system: nothing else is ever removed. */
const OWN = [LOCK, DATABASE, `${DATABASE}-wal`, `${DATABASE}-shm`, `${DATABASE}-journal`, 'files', 'secrets.key', 'certificate.json'];

/** The locks end with the process, however it ends. */
const held: Driver.Database[] = [];
/** A server that is just ending lets go within this time. */
const ENDS_WITHIN_MS = 8000;

export function holdFolder(folder: string, patience = ENDS_WITHIN_MS): void {
  mkdirSync(folder, { recursive: true });
  const lock = new Driver(join(folder, LOCK));
  try {
    lock.exec(`pragma busy_timeout = ${patience}`);
    lock.exec('begin exclusive');
    held.push(lock);
  } catch (failure) {
    lock.close();
    if ((failure as { code?: string }).code !== 'SQLITE_BUSY') throw failure;
    throw new StartRefusal(`A running system uses ${folder}. End it first, or name another folder in DATA_DIR.`);
  }
}

type Holds = 'members' | 'examples';
const has = (database: Database, table: string): boolean => !!row(database, 'select 1 from sqlite_schema where name = ?', table);
const keptIn = (database: Database): Holds | undefined =>
  has(database, 'data_folder') ? row<{ holds: Holds }>(database, 'select holds from data_folder')?.holds : undefined;

/** Whether a folder holds examples. Said once, it stays so: a setting can't turn a real house into an example, or back. */
export function holdsExamples(database: Database, folder: string, wanted: boolean | undefined, examplePeople: readonly string[]): boolean {
  let holds = keptIn(database);
  if (!holds) {
    const isRun =
      has(database, 'people') &&
      rows<{ id: string }>(database, 'select id from people where is_admin = 1').some(({ id }) => !examplePeople.includes(id));
    holds = wanted === false || isRun ? 'members' : 'examples';
    database.exec('create table if not exists data_folder (holds text not null)');
    run(database, 'insert into data_folder values (?)', holds);
  }
  const isExample = holds === 'examples';
  if (wanted === !isExample)
    throw new StartRefusal(
      isExample
        ? `${folder} holds example data. Name a new folder for real members in DATA_DIR, or leave EXAMPLE_DATA out.`
        : `${folder} holds a house of real members, where no example data belongs. Leave EXAMPLE_DATA out, or name another folder in DATA_DIR.`,
    );
  return isExample;
}

/** Empties a folder for fresh examples. One that holds anything else stays as it is. */
export function emptyExamples(folder: string, examplePeople: readonly string[]): void {
  const names = existsSync(folder) ? readdirSync(folder) : [];
  const isOurs = names.includes(DATABASE);
  if (!isOurs && names.some((name) => name === 'files' || !OWN.includes(name)))
    throw new StartRefusal(`${folder} holds other files. Name an empty folder in DATA_DIR.`);
  holdFolder(folder, 0);
  if (isOurs) {
    const database = openDatabase(folder);
    const isExample = () =>
      !has(database, 'people') || rows<{ id: string }>(database, 'select id from people').every(({ id }) => examplePeople.includes(id));
    const holds = keptIn(database) ?? (isExample() ? 'examples' : 'members');
    database.close();
    if (holds === 'members')
      throw new StartRefusal(`${folder} holds a house of real members, and stays as it is. Name another folder in DATA_DIR.`);
  }
  for (const name of OWN) if (name !== LOCK) rmSync(join(folder, name), { recursive: true, force: true });
}
