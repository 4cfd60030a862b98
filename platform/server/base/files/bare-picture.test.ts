import sharp from 'sharp';
import { expect, test } from 'vitest';
import { barePicture } from './bare-picture.ts';

const dots = async (bytes: Uint8Array): Promise<string> =>
  (await sharp(bytes, { animated: true }).autoOrient().raw().toBuffer()).toString('base64');

/** Half red, half blue, lying on its side, and from Vienna. */
const photograph = () =>
  sharp({ create: { width: 40, height: 20, channels: 3, background: '#c02020' } })
    .composite([{ input: { create: { width: 20, height: 20, channels: 3, background: '#2020c0' } }, left: 20, top: 0 }])
    .withExif({ IFD0: { Artist: 'Elena Rossi' }, IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '48/1 12/1 30/1' } })
    .withMetadata({ orientation: 6 });

test.each([
  ['image/jpeg', () => photograph().jpeg()],
  ['image/jpeg', () => photograph().jpeg({ progressive: true })],
  ['image/png', () => photograph().png()],
  ['image/webp', () => photograph().webp()],
  ['image/avif', () => photograph().avif()],
])('a photograph as %s says no more where it was taken, and looks as before', async (type, make) => {
  const sent = Buffer.concat([await make().toBuffer(), type === 'image/jpeg' ? Buffer.from('a film from Vienna') : Buffer.alloc(0)]);
  expect(sent.includes('Elena Rossi')).toBe(true);
  const bare = await barePicture(sent, type);
  expect([bare.includes('Elena Rossi'), bare.includes('Vienna')]).toEqual([false, false]);
  expect(await dots(bare)).toBe(await dots(sent));
  expect((await sharp(bare).metadata()).orientation).toBe((await sharp(sent).metadata()).orientation === 6 ? 6 : undefined);
  expect((await barePicture(bare, type)).equals(bare)).toBe(true);
});

test('marks may begin with more than one sign, and what is no picture is refused', async () => {
  const sent = await photograph().jpeg().toBuffer();
  const padded = Buffer.concat([sent.subarray(0, 2), Buffer.from([0xff, 0xff]), sent.subarray(2)]);
  expect((await barePicture(padded, 'image/jpeg')).equals(await barePicture(sent, 'image/jpeg'))).toBe(true);
  await expect(barePicture(Buffer.concat([sent.subarray(0, 2), Buffer.from('Elena Rossi')]), 'image/jpeg')).rejects.toThrow();
});

test.each(['image/gif', 'image/webp'])('a moving %s goes on moving', async (type) => {
  const frames = Buffer.concat([Buffer.alloc(300, 40), Buffer.alloc(300, 200)]);
  const film = sharp(frames, { raw: { width: 10, height: 20, channels: 3, pageHeight: 10 } });
  const sent = await (type === 'image/gif' ? film.gif({ delay: [80, 120], loop: 3 }) : film.webp({ delay: [80, 120], loop: 3 })).toBuffer();
  const bare = await barePicture(sent, type);
  const about = async (bytes: Buffer) => {
    const { pages, delay, loop } = await sharp(bytes, { animated: true }).metadata();
    return { pages, delay, loop };
  };
  expect(await about(bare)).toEqual(await about(sent));
  expect((await about(bare)).pages).toBe(2);
  expect(await dots(bare)).toBe(await dots(sent));
});
