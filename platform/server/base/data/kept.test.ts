import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { type Database, inOneStep, openDatabase, row, rows, run } from './database.ts';
import { kept } from './kept.ts';

function houses(): Database {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-'));
  const database = openDatabase(folder);
  onTestFinished(() => {
    database.close();
    rmSync(folder, { recursive: true });
  });
  database.exec(`create table houses (id text primary key, street text not null, rooms integer);
    create table flats (id text primary key, house text not null references houses on delete cascade);
    create table keys (id text primary key, flat text not null references flats on delete cascade);
    create table cars (id text primary key, colour text);
    create table storms (id text primary key);
    create trigger storm after insert on storms begin update houses set street = 'Ash Street'; end;
    insert into cars values ('slow', 'red');
    insert into houses values ('a', 'Elm Street', 2); insert into flats values ('a1', 'a'); insert into keys values ('k', 'a1');`);
  return database;
}

test.each([
  ['insert into keys values (?, ?)', 'new', 'a1'],
  ['insert or replace into houses values (?, ?, 1)', 'a', 'Oak Street'],
  ['replace into keys values (?, ?)', 'k', 'a1'],
  ['update keys set id = ? where id = ?', 'other', 'k'],
  ['delete from keys where id = ?', 'k'],
  ['delete from houses where id = ?', 'a'],
  ['with old as (select id from houses where id = ?) delete from houses where id in (select id from old)', 'a'],
  ['delete from keys where id = ? returning id', 'k'],
  ['update keys set (flat, id) = (?, ?)', 'a1', 'other'],
  ["update keys set flat = (select id from flats where id = 'a1'), id = ?", 'other'],
  ['insert into storms values (?)', 'Ada'],
])('after %j nobody gets what was kept before', (sql, ...values) => {
  for (const write of [run, rows]) expectFresh((database) => write(database, sql, ...values));
});

function expectFresh(write: (database: Database) => unknown): void {
  const database = houses();
  let made = 0;
  const read = (): string =>
    kept(database, 'keys', () => {
      made += 1;
      return JSON.stringify(
        rows(database, 'select keys.id, street from keys join flats on flats.id = flat join houses on houses.id = house'),
      );
    });
  const within = (): string => kept(database, 'more', () => `more: ${read()}`);
  const before = within();
  run(database, `insert into cars values ('fast', 'red')`);
  run(database, `update cars set colour = 'blue'`);
  run(database, `update houses set rooms = 3`);
  run(database, `delete from keys where id = 'unknown'`);
  expect([read(), within(), made]).toEqual([before.slice(6), before, 1]);
  write(database);
  expect([within(), made]).toEqual([`more: ${read()}`, 2]);
}

test('what a step wrote before it failed is kept for nobody', () => {
  const database = houses();
  const read = () => kept(database, 'street', () => row<{ street: string }>(database, 'select street from houses')!.street);
  expect(read()).toBe('Elm Street');
  const step = () =>
    inOneStep(database, () => {
      run(database, `update houses set street = 'Oak Street'`);
      expect(read()).toBe('Oak Street');
      throw new Error('It breaks off');
    });
  expect(step).toThrow('breaks off');
  expect(read()).toBe('Elm Street');
});

test('where there is too much, what was asked for stays', () => {
  const database = houses();
  const made: string[] = [];
  const read = (name: string) =>
    kept(database, name, () => {
      made.push(name);
      return new Uint8Array(40_000_000);
    });
  for (const name of ['a', 'b', 'a', 'c', 'a', 'c', 'b']) read(name);
  expect(made).toEqual(['a', 'b', 'c', 'b']);
});
