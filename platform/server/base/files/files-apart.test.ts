import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testPlatform } from '../../platform.fixture.ts';
import { filesFolder } from '../settings.ts';
import { withFilesApart } from './files-apart.ts';
import { keptFile } from './kept-files.ts';

const { platform } = testPlatform();
const { settings } = platform;
const source = join(settings.dataFolder, 'request');
const parts = () => readdirSync(join(filesFolder(settings), 'apart')).filter((name) => name.endsWith('.part'));

test('the files of a request go to the disk, and what nobody keeps goes again; its words are what they were', async () => {
  const [film, plan] = [Buffer.alloc(4_000_001, 'film'), Buffer.alloc(30_000, 'plan')];
  const request = {
    subject: 'A "contentBase64":"" of Grüße',
    attachments: [film, plan, Buffer.from('short')].map((bytes) => ({ contentBase64: bytes.toString('base64') })),
  };
  writeFileSync(source, JSON.stringify(request));
  await withFilesApart(platform, 'apart', source, async ({ text, fileIn }) => {
    const read = JSON.parse(text) as typeof request;
    expect([read.subject, read.attachments[2]]).toEqual([request.subject, request.attachments[2]]);
    const [first, second, third] = read.attachments.map(({ contentBase64 }) => fileIn(contentBase64));
    expect([first!.size, first!.digest, third]).toEqual([film.length, createHash('sha256').update(film).digest('hex'), undefined]);
    expect([second!.isWhole, text.length < 1000, parts().length]).toEqual([true, true, 2]);
    first!.keep();
  });
  const kept = createHash('sha256').update(film).digest('hex');
  expect(readFileSync(keptFile(settings, 'apart', kept)).equals(film)).toBe(true);
  expect([parts(), existsSync(source)]).toEqual([[], true]);
});
