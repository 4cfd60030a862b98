import fs, { existsSync, readdirSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { testPlatform } from '../../platform.fixture.ts';
import { inOneStep, row, run } from '../data/database.ts';
import { keepBytes } from './kept-files.ts';

/** Other tests share these modules, so the functions themselves are played. */
function play<Name extends 'statfsSync' | 'writeFileSync'>(name: Name, played: (typeof fs)[Name]): void {
  const real = fs[name];
  fs[name] = played;
  syncBuiltinESMExports();
  onTestFinished(() => {
    fs[name] = real;
    syncBuiltinESMExports();
  });
}
const GB = 1_000_000_000;
const disk = (free: number, all = 100 * GB): void =>
  play('statfsSync', (() => ({ bavail: free, blocks: all, bsize: 1 })) as unknown as typeof fs.statfsSync);

const { platform, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');

test('files leave room for words', async () => {
  const upload = () => anna.post('/api/mailboxes/member/cloud/files?name=film.bin', new Blob(['film']), {}, 'PUT');
  disk(0.4 * GB);
  const refused = await upload();
  expect([refused.status, refused.body.error]).toEqual([507, 'There is no room left on the server.']);
  expect((await anna.post('/api/messages', { profile: 'member', target: 'direct:second', body: 'Words' })).status).toBe(200);
  // A twentieth of a small disk is enough.
  disk(0.4 * GB, 4 * GB);
  expect((await upload()).status).toBe(200);
});

test('a file that finds no room leaves no part behind', () => {
  const { writeFileSync } = fs;
  play('writeFileSync', (file) => {
    writeFileSync(file, 'half');
    throw Object.assign(new Error('write'), { code: 'ENOSPC' });
  });
  expect(() => keepBytes(platform.settings, 'full', Buffer.from('whole'))).toThrow('no room');
  const folder = join(platform.settings.dataFolder, 'files', 'full');
  expect([existsSync(folder), readdirSync(folder)]).toEqual([true, []]);
});

test('with a full database everything can still be read, and what fails says why', async () => {
  const { database } = platform;
  database.exec('create table filling (words text)');
  // Whose first question is the first that their session hears.
  const jonas = await signedIn('second@zunt.example');
  const { page_count: pages } = row<{ page_count: number }>(database, 'pragma page_count')!;
  database.exec(`pragma max_page_count = ${pages}`);
  const fill = (bytes: number) => inOneStep(database, () => run(database, `insert into filling values (hex(zeroblob(${bytes})))`));
  expect(() => fill(5_000_000)).toThrow(expect.objectContaining({ code: 'SQLITE_FULL' }));
  for (const bytes of [20_000, 1000, 100]) expect(() => Array.from({ length: 10_000 }, () => fill(bytes))).toThrow('full');
  const chat = await jonas.get('/api/messages?profile=second&target=direct:member');
  expect([chat.status, chat.body.messages.at(-1).body]).toEqual([200, 'Words']);
  const long = await jonas.post('/api/messages', { profile: 'second', target: 'direct:member', body: 'x'.repeat(90_000) });
  expect([long.status, long.body.error]).toEqual([507, 'There is no room left on the server.']);
  database.exec('pragma max_page_count = 1000000000');
});
