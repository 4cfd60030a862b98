import { createHash } from 'node:crypto';
import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Driver from 'libsql';
import { type Change, noteChange, noteRead } from './kept.ts';

/** Values reach it through the functions of this file alone. */
export type Database = Pick<Driver.Database, 'exec' | 'close' | 'inTransaction' | 'open'>;
/** What a column can hold. */
export type Value = string | number | null | Uint8Array;

const fileIn = (folder: string): string => join(folder, 'platform.db');

export function openDatabase(folder: string): Database {
  mkdirSync(folder, { recursive: true });
  // People's words lie here, and other users of the machine have no business with them.
  chmodSync(folder, 0o700);
  const database = new Driver(fileIn(folder));
  // What was answered with success survives a killed process and a power cut.
  database.exec('pragma journal_mode = wal; pragma synchronous = full; pragma foreign_keys = on; pragma busy_timeout = 5000;');
  database.exec('create table if not exists done_steps (step text primary key)');
  database.exec('create table if not exists steps (subsystem text, step integer, primary key (subsystem, step))');
  return database;
}

/** Runs the steps of tables that this database has not seen, in their order. A step that has landed never changes: what changes is a new one. */
export function bringUpToDate(database: Database, subsystem: string, steps: readonly string[]): void {
  // The first releases only counted a subsystem's steps.
  const { counted } = row<{ counted: number }>(database, 'select count(*) as counted from steps where subsystem = ?', subsystem)!;
  steps.forEach((step, place) => {
    const mark = createHash('sha256').update(step).digest('base64url');
    if (row(database, 'select 1 from done_steps where step = ?', mark)) return;
    inOneStep(database, () => {
      if (place >= counted) database.exec(step);
      run(database, 'insert into done_steps values (?)', mark);
    });
  });
  run(database, 'delete from steps where subsystem = ?', subsystem);
}

/** Everything in `work` is kept, or nothing of it. */
export function inOneStep<Result>(database: Database, work: () => Result): Result {
  // Part of a larger step is kept or lost with it.
  if (database.inTransaction) return work();
  database.exec('begin');
  try {
    const result = work();
    database.exec('commit');
    return result;
  } catch (failure) {
    // On a full disk the database has taken it back by itself.
    if (database.inTransaction) database.exec('rollback');
    throw failure;
  }
}

/** For what only notes that something was read: it is read all the same where the disk is full. */
export function noteInPassing(work: () => unknown): void {
  try {
    work();
  } catch (failure) {
    if (!isFull(failure)) throw failure;
  }
}

export const isFull = (failure: unknown): boolean =>
  /^(?:SQLITE_FULL|SQLITE_IOERR\w*|ENOSPC|EDQUOT)$/.test((failure as { code?: string }).code ?? '');

/** Does something again and again for as long as the database is open. What failed once is tried again the next time. */
export function everyNowAndThen(database: Database, ms: number, name: string, work: () => void): void {
  const timer = setInterval(() => {
    if (!database.open) return clearInterval(timer);
    try {
      work();
    } catch (failure) {
      console.error(`${name} waits for its next try:`, failure);
    }
  }, ms);
  timer.unref();
}

export function rows<Row>(database: Database, sql: string, ...values: Value[]): Row[] {
  const { statement, words, changes } = prepare(database, sql);
  noteRead(words);
  if (changes.length > 0) noteChange(database, changes);
  return statement.all(values.map(storable)) as Row[];
}

export function row<Row>(database: Database, sql: string, ...values: Value[]): Row | undefined {
  // The driver's own `get` adds a field of its own to the row.
  return rows<Row>(database, sql, ...values)[0];
}

/** Changes the database and tells how many rows it touched. */
export function run(database: Database, sql: string, ...values: Value[]): number {
  const { statement, words, changes } = prepare(database, sql);
  const touched = statement.run(values.map(storable)).changes;
  // Rows that a statement gives back are not counted.
  if (touched > 0 || words.includes('returning')) noteChange(database, changes);
  return touched;
}

/** To read a statement takes longer than most take to run, so those in use stay ready. The longest unused comes first and goes first. */
const ready = new WeakMap<Database, Map<string, Ready>>();
const MOST_READY = 500;
interface Ready {
  statement: Driver.Statement;
  words: readonly string[];
  changes: readonly Change[];
}

function prepare(database: Database, sql: string): Ready {
  // The driver ends the whole process when it is asked later than that.
  if (!database.open) throw new Error('The database is closed.');
  const known = ready.get(database) ?? new Map<string, Ready>();
  const found = known.get(sql) ?? {
    statement: (database as Driver.Database).prepare(sql),
    words: [...new Set(sql.match(/\w+|\*/g))],
    changes: changedBy(database as Driver.Database, sql),
  };
  ready.set(database, known);
  known.delete(sql);
  known.set(sql, found);
  if (known.size > MOST_READY) known.delete(known.keys().next().value!);
  return found;
}

const WRITES =
  /\b(insert(?: or \w+)? into|replace into|delete from)\s+"?(\w+)|\bupdate(?: or \w+)?\s+"?(\w+)"?\s+set\b(.*?)(?:\bwhere\b|\breturning\b|;|$)/gis;

interface Write extends Change {
  takesOut?: boolean;
}
const writesIn = (sql: string): Write[] =>
  [...sql.matchAll(WRITES)].map(([, work = '', table = '', updated = '', set = '']) => {
    if (table) return { table, takesOut: !/^insert (?:or ignore )?into/i.test(work) };
    // Whatever else stands in the new values could be taken for the end of them.
    const isPlain = !/\bselect\b|^\s*\(/i.test(set);
    return { table: updated, columns: isPlain ? [...set.matchAll(/(\w+)\s*=/g)].map(([, column]) => column!) : undefined };
  });

/** What a statement changes, also by its table's triggers, and what ends with the rows that it takes out. */
function changedBy(database: Driver.Database, sql: string): Change[] {
  const changed = writesIn(sql);
  const isKnown = ({ table, takesOut }: Write): boolean =>
    changed.some((one) => one.table === table && !one.columns && (one.takesOut || !takesOut));
  for (const { table, takesOut } of changed) {
    const triggers = database.prepare(`select sql from sqlite_schema where type = 'trigger' and tbl_name = ?`).all(table) as {
      sql: string;
    }[];
    const ending = takesOut ? (database.prepare(ENDING).all(table) as { name: string }[]) : [];
    const more = [...triggers.flatMap((one) => writesIn(one.sql)), ...ending.map(({ name }) => ({ table: name, takesOut }))];
    changed.push(...more.filter((one) => !isKnown(one) && !changed.some((other) => JSON.stringify(other) === JSON.stringify(one))));
  }
  return changed;
}
const ENDING = `select tables.name from sqlite_schema as tables, pragma_foreign_key_list(tables.name) as keys
  where tables.type = 'table' and keys."table" = ? and keys.on_delete <> 'NO ACTION'`;

/**
 * The driver ends the whole process at a value that it does not know, and cuts a text at a zero sign. It gets all values as one list, since
 * it takes null or bytes that come alone for a record of names.
 */
function storable(value: Value): Value {
  if (typeof value === 'string') return value.includes('\0') ? value.replaceAll('\0', '\uFFFD') : value;
  if (value === null || Number.isFinite(value) || value instanceof Uint8Array) return value;
  throw new TypeError(`The database takes text, numbers, null and bytes, not ${typeof value}.`);
}
