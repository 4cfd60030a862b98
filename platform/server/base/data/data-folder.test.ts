import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openPlatform } from '../../start.ts';
import { readSettings } from '../settings.ts';
import type { Site } from '../site/site.ts';
import { opened } from '../start-refusal.ts';
import { emptyExamples, holdFolder } from './data-folder.ts';
import { row, run } from './database.ts';

function folder(): string {
  const made = mkdtempSync(join(tmpdir(), 'zunt-'));
  onTestFinished(() => rmSync(made, { recursive: true, force: true }));
  return made;
}
/** Opens a folder as a start does, and ends. */
function start(dataFolder: string, environment: Record<string, string> = {}, look = (_: ReturnType<typeof openPlatform>): void => {}) {
  const platform = openPlatform(readSettings({ DATA_DIR: dataFolder, ...environment }), {} as Site);
  look(platform);
  platform.database.close();
  return platform.settings.exampleData;
}
const REAL = { EXAMPLE_DATA: 'no' };

test('a folder stays what it was, and a setting that says otherwise is refused', () => {
  const [house, example] = [folder(), folder()];
  expect([start(house, REAL), start(house), start(example), start(example, { EXAMPLE_DATA: 'yes' })]).toEqual([false, false, true, true]);
  expect(() => start(house, { EXAMPLE_DATA: 'yes' })).toThrow('holds a house of real members');
  expect(() => start(example, REAL)).toThrow('holds example data');
  for (const value of ['No', 'false', '0', 'off']) expect(() => start(house, { EXAMPLE_DATA: value })).toThrow('is yes or no');
});

test('a house begins with its examples in any year', () => {
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime('2040-02-29');
  expect(start(folder())).toBe(true);
});

test('a setting that can mean nothing is refused before a folder is made', () => {
  for (const [setting, value] of Object.entries({ PORT: '80x', HTTPS_PORT: '99999', MEMBER_DOMAIN: 'https://one.example' }))
    expect(() => readSettings({ [setting]: value })).toThrow(`${setting} is a`);
});

test('a house keeps the domain that a start named the last time', () => {
  const [house, older] = [folder(), folder()];
  const domainAt = (place: string, environment?: Record<string, string>): string => {
    let domain = '';
    start(place, environment, ({ settings }) => {
      domain = settings.memberDomain;
    });
    return domain;
  };
  const starts: Record<string, string>[] = [{ ...REAL, MEMBER_DOMAIN: 'one.example' }, {}, { MEMBER_DOMAIN: 'Two.example' }, {}];
  expect(starts.map((environment) => domainAt(house, environment))).toEqual(['one.example', 'one.example', 'two.example', 'two.example']);
  start(older, REAL, ({ database }) => {
    database.exec(`insert into mailboxes (id, address, display_name, sender_address, domain) values ('a', 'a@Own.example', 'A', '', 'Own.example');
      delete from provisioned_domain`);
  });
  expect(domainAt(older)).toBe('own.example');
});

test('a house that was once started with examples is known by its administrator, and the examples’ password opens nothing there', () => {
  const house = folder();
  start(house, {}, ({ database }) => {
    run(database, "insert into people (id, name, email, password, is_admin) values ('root', 'Root', 'root@zunt.example', 'x', 1)");
    run(database, "update people set password = 'own' where id = 'second'");
    database.exec('drop table data_folder');
  });
  const states =
    (id: string) =>
    (platform: ReturnType<typeof openPlatform>): void =>
      expect(row(platform.database, 'select password_state as state from people where id = ?', id)).toEqual({
        state: id === 'second' ? 'own' : 'blocked',
      });
  expect(start(house, {}, states('admin'))).toBe(false);
  start(house, {}, states('second'));
});

test('fresh examples take the place of examples alone', () => {
  const [house, example, own, unmarked] = [folder(), folder(), folder(), folder()];
  start(house, REAL);
  start(example);
  start(unmarked, {}, ({ database }) => {
    run(database, "insert into people (id, name, email, password) values ('lena', 'Lena', 'lena@zunt.example', 'x')");
    database.exec('drop table data_folder');
  });
  mkdirSync(join(own, 'files'));
  writeFileSync(join(example, 'notes.txt'), 'Mine');
  const people = ['member', 'second', 'third', 'admin', 'seller', 'new'];
  for (const kept of [house, own, unmarked]) expect(() => emptyExamples(kept, people)).toThrow();
  expect([existsSync(join(house, 'platform.db')), existsSync(join(own, 'files'))]).toEqual([true, true]);
  emptyExamples(example, people);
  expect([existsSync(join(example, 'platform.db')), existsSync(join(example, 'notes.txt'))]).toEqual([false, true]);
});

test('one server at a time uses a folder', () => {
  const house = folder();
  holdFolder(house, 0);
  expect(() => holdFolder(house, 0)).toThrow(`A running system uses ${house}`);
});

test('a folder whose files can’t be opened, such as those of another user, is refused in words', () => {
  const house = folder();
  mkdirSync(join(house, 'in-use.db'));
  expect(() => opened(house, () => holdFolder(house, 0))).toThrow(`${house} can't be written`);
});
