import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { expect, test, vi } from 'vitest';
import { removeMailbox } from '../../mail/mailboxes.ts';
import { fileMail } from '../../mail/store.ts';
import { testPlatform } from '../../platform.fixture.ts';
import { inOneStep, row, run } from '../data/database.ts';
import { keepBytes, keptFile } from './kept-files.ts';
import { dropUnnamed, whenUnnamed } from './unnamed-files.ts';

const { platform } = testPlatform();
const { database, settings } = platform;
const attach = (mailbox: string, ...texts: string[]) =>
  fileMail(platform, mailbox, 'inbox', {
    ...{
      to: [{ address: 'a@zunt.example' }],
      subject: 's',
      body: { contentType: 'text', content: '' },
      receivedAt: '2026-01-01T00:00:00Z',
    },
    attachments: texts.map((text) => ({ name: 'a.txt', contentType: 'text/plain', bytes: Buffer.from(text) })),
  });
const digestOf = (text: string) => keepBytes(settings, 'mail', Buffer.from(text));

test('the files of a mailbox go with it, once its whole step is through, and what others have stays', async () => {
  attach('third', 'hers', 'shared');
  attach('second', 'shared');
  const [hers, shared] = [digestOf('hers'), digestOf('shared')];
  const small = keptFile(settings, 'mail-pages', `${hers}-small`);
  mkdirSync(dirname(small), { recursive: true });
  writeFileSync(small, '');
  const isThere = () => [hers, shared].map((digest) => existsSync(keptFile(settings, 'mail', digest)));
  expect(() =>
    inOneStep(database, () => {
      removeMailbox(database, 'third');
      throw new Error('taken back');
    }),
  ).toThrow('taken back');
  expect(row(database, 'select 1 from unnamed_files')).toBeUndefined();
  removeMailbox(database, 'third');
  expect(isThere()).toEqual([true, true]);
  await vi.waitUntil(() => !isThere()[0], { timeout: 10_000 });
  expect([isThere(), existsSync(small)]).toEqual([[false, true], false]);
});

test('an older folder is looked through once', () => {
  const [old, named] = [digestOf('from before'), digestOf('shared')];
  run(database, "insert into folders_to_look_through values ('mail')");
  const isNamed = (digest: string) => digest === named;
  whenUnnamed(platform, 'mail', isNamed);
  dropUnnamed(platform, 'mail', isNamed);
  expect([old, named].map((digest) => existsSync(keptFile(settings, 'mail', digest)))).toEqual([false, true]);
  expect(row(database, 'select 1 from folders_to_look_through')).toBeUndefined();
});
