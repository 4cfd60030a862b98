import { expect, test } from 'vitest';
import { composeInlinePicture } from './picture-file.ts';

/** A picture full of noise, which no format makes small, with as many bytes behind it as are wanted. */
async function png(bytes: number, edge = 300): Promise<File> {
  const canvas = new OffscreenCanvas(edge, edge);
  const drawing = canvas.getContext('2d')!;
  const noise = drawing.createImageData(edge, edge);
  let seed = 1;
  for (let at = 0; at < noise.data.length; at += 1) {
    seed = (seed * 48271) % 2147483647;
    noise.data[at] = at % 4 === 3 ? 255 : seed % 256;
  }
  drawing.putImageData(noise, 0, 0);
  const picture = await canvas.convertToBlob();
  return new File([picture, new Uint8Array(Math.max(0, bytes - picture.size))], 'Plan.v2.png', { type: 'image/png' });
}

test('a small picture goes as it is, a larger one as a JPEG that fits', async () => {
  const small = await png(900_000);
  expect(small.size).toBe(900_000);
  expect(await composeInlinePicture(small)).toMatchObject({ name: 'Plan.v2.png', type: 'image/png', size: 900_000 });
  const large = await composeInlinePicture(await png(900_001));
  expect(large).toMatchObject({ name: 'Plan.v2.jpg', type: 'image/jpeg' });
  const noisy = await composeInlinePicture(await png(0, 1700));
  expect(`data:image/jpeg;base64,${noisy.contentBase64}`.length).toBeLessThanOrEqual(1_400_000);
});

test('what only calls itself a picture is none', async () => {
  await expect(composeInlinePicture(new File([], 'Empty.png', { type: 'image/png' }))).rejects.toThrow('could not be read');
});
