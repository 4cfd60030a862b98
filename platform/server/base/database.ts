import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'libsql';

export type { Database };
/** What a column can hold. */
export type Value = string | number | null | Buffer;

export function openDatabase(folder: string): Database.Database {
  mkdirSync(folder, { recursive: true });
  const database = new Database(join(folder, 'platform.db'));
  // With a write-ahead log, what was answered with success survives a killed process.
  database.exec('pragma journal_mode = wal; pragma synchronous = normal; pragma foreign_keys = on; pragma busy_timeout = 5000;');
  database.exec('create table if not exists steps (subsystem text, step integer, primary key (subsystem, step))');
  return database;
}

/** Runs the steps of a subsystem's tables that this database has not seen. A step that has landed never changes; the next one does. */
export function bringUpToDate(database: Database.Database, subsystem: string, steps: readonly string[]): void {
  const done = database.prepare('select count(*) as done from steps where subsystem = ?').get(subsystem) as { done: number };
  steps.slice(done.done).forEach((step, index) => {
    inOneStep(database, () => {
      database.exec(step);
      database.prepare('insert into steps values (?, ?)').run(subsystem, done.done + index);
    });
  });
}

/** Everything in `work` is kept, or nothing of it. */
export function inOneStep<Result>(database: Database.Database, work: () => Result): Result {
  // Part of a larger step is kept or lost with it.
  return database.inTransaction ? work() : database.transaction(work)();
}

export function rows<Row>(database: Database.Database, sql: string, ...values: Value[]): Row[] {
  return database.prepare(sql).all(...values) as Row[];
}

export function row<Row>(database: Database.Database, sql: string, ...values: Value[]): Row | undefined {
  // The driver's own `get` adds a field of its own to the row.
  return rows<Row>(database, sql, ...values)[0];
}

/** Changes the database and tells how many rows it touched. */
export function run(database: Database.Database, sql: string, ...values: Value[]): number {
  return database.prepare(sql).run(...values).changes;
}
