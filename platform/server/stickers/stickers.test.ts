import { deflateRawSync } from 'node:zlib';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');

const photo = (background = '#7f172a'): Promise<Buffer> =>
  sharp({ create: { width: 60, height: 40, channels: 3, background } })
    .png()
    .toBuffer();
const asUrl = (bytes: Buffer): string => `data:image/png;base64,${bytes.toString('base64')}`;
const own = async (visitor = anna, profile = 'member') => (await visitor.get(`/api/member-stickers?profile=${profile}`)).body.stickers;

test('a sticker of one’s own is made once, sent, and stays with who received it after its owner removed it', async () => {
  const before = (await own()).length;
  const request = { profile: 'member', from: 'picture', photo: asUrl(await photo()), requestId: 'once' };
  const [{ body }, again] = [await anna.post('/api/member-stickers', request), await anna.post('/api/member-stickers', request)];
  const { id, image } = body.sticker;
  expect(again.body.sticker.id).toBe(id);
  expect(await own()).toHaveLength(before + 1);

  const message = { profile: 'member', target: 'direct:second', sticker: id };
  expect((await anna.post('/api/messages', message)).body.message.sticker).toMatchObject({ id, image });
  expect((await jonas.post('/api/messages', { ...message, profile: 'second', target: 'direct:member' })).status).toBe(404);
  await anna.post(`/api/member-stickers/${id}?profile=member`, undefined, {}, 'DELETE');
  expect(await own()).toHaveLength(before);
  expect((await jonas.get(image)).status).toBe(200);
});

test('one that was never sent goes for good', async () => {
  const made = await anna.post('/api/member-stickers', { profile: 'member', from: 'avatar', photo: asUrl(await photo('#1f7a4d')) });
  const { id, image } = made.body.sticker;
  expect((await anna.get(image)).headers.get('Content-Type')).toBe('image/webp');
  await anna.post(`/api/member-stickers/${id}?profile=member`, undefined, {}, 'DELETE');
  expect((await anna.get(image)).status).toBe(404);
});

test('what is no picture, another’s mailbox and another site are refused', async () => {
  const make = async (more: object) => (await anna.post('/api/member-stickers', { profile: 'member', ...more })).status;
  expect(await make({ from: 'picture', photo: `data:image/png;base64,${btoa('<svg onload="alert(1)"/>')}` })).toBe(400);
  expect(await make({ from: 'picture', photo: asUrl(await photo()), profile: 'second' })).toBe(403);
  expect(await make({ from: 'internet', link: 'https://elsewhere.example/stickers/hello.webp' })).toBe(400);
  expect(await make({ from: 'internet', link: 'http://localhost:8080/stickers/hello.webp' })).toBe(200);
});

test('painted words are words, whatever they say', async () => {
  const { body } = await anna.post('/api/member-stickers', { profile: 'member', from: 'ai', prompt: '<script>alert(1)</script>' });
  const picture = await anna.get(body.sticker.image);
  expect(picture.headers.get('Content-Security-Policy')).toContain('sandbox');
  expect(String(picture.body)).not.toContain('<script');
});

/** An archive with these files, packed or as they are. */
function archive(files: Record<string, Buffer>): Buffer {
  const parts: Buffer[] = [];
  const entries: Buffer[] = [];
  let at = 0;
  Object.entries(files).forEach(([name, bytes], index) => {
    const isPacked = index % 2 === 0;
    const data = isPacked ? deflateRawSync(bytes) : bytes;
    const head = Buffer.alloc(30);
    head.writeUInt32LE(0x04034b50);
    head.writeUInt16LE(name.length, 26);
    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50);
    entry.writeUInt16LE(isPacked ? 8 : 0, 10);
    entry.writeUInt32LE(data.length, 20);
    entry.writeUInt16LE(name.length, 28);
    entry.writeUInt32LE(at, 42);
    parts.push(head, Buffer.from(name), data);
    entries.push(entry, Buffer.from(name));
    at += 30 + name.length + data.length;
  });
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  end.writeUInt32LE(at, 16);
  return Buffer.concat([...parts, ...entries, end]);
}

test('a pack of another messenger brings its stickers in their order, without what only names the pack', async () => {
  const [first, second] = [await photo('#123456'), await photo('#654321')];
  const pack = archive({ 'tray.png': first, 'title.txt': Buffer.from('Pets'), '10.webp': second, '2.webp': first });
  const headers = { 'Content-Type': 'application/zip' };
  const { body } = await anna.post('/api/member-stickers/pack?profile=member', new Blob([new Uint8Array(pack)]), headers);
  expect(body.stickers).toHaveLength(2);
  expect((await own()).slice(0, 2)).toEqual(body.stickers);
  expect((await anna.post('/api/member-stickers/pack?profile=member', new Blob(['PK nothing']), headers)).status).toBe(400);
});

test('a picture that would fill the memory is refused, and a pack is not read for ever', async () => {
  const size = 8000;
  const interlaced = sharp({ create: { width: size, height: size, channels: 3, background: 'red' } }).png({ progressive: true });
  const large = await anna.post('/api/member-stickers', { profile: 'member', from: 'picture', photo: asUrl(await interlaced.toBuffer()) });
  expect(large.status).toBe(400);

  const names = Array.from({ length: 3000 }, (_, index) => [`${index}.txt`, Buffer.from('')] as const);
  const pack = archive({ ...Object.fromEntries(names), 'last.png': await photo() });
  const headers = { 'Content-Type': 'application/zip' };
  expect((await anna.post('/api/member-stickers/pack?profile=member', new Blob([new Uint8Array(pack)]), headers)).status).toBe(400);
});
