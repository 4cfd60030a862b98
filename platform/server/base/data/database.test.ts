import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openDatabase, row } from './database.ts';

test('the data folder is closed to other users of the machine', () => {
  const parent = mkdtempSync(join(tmpdir(), 'zunt-'));
  onTestFinished(() => rmSync(parent, { recursive: true }));
  const folder = join(parent, 'data');
  const database = openDatabase(folder);
  expect(statSync(folder).mode & 0o777).toBe(0o700);
  database.close();
});

test('what comes back after the database was closed finds an error, not the end of the process', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zunt-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const database = openDatabase(folder);
  row(database, 'select 1 as one');
  database.close();
  expect(() => row(database, 'select 1 as one')).toThrow('closed');
});
