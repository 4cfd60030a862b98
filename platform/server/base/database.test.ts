import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { isInUse, openDatabase } from './database.ts';

test('the data folder is closed to other users of the machine, and known to be in use', () => {
  const parent = mkdtempSync(join(tmpdir(), 'zunt-'));
  onTestFinished(() => rmSync(parent, { recursive: true }));
  const folder = join(parent, 'data');
  expect(isInUse(folder)).toBe(false);
  const database = openDatabase(folder);
  expect([statSync(folder).mode & 0o777, isInUse(folder)]).toEqual([0o700, true]);
  database.close();
});
