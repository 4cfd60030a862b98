import { expect, test } from 'vitest';
import { services } from '../services.ts';
import { attachmentThumbnail } from './pdf-thumbnails.ts';

test('thumbnails are drawn one after the other, and one that fails does not hold up the next', async () => {
  let drawing = 0;
  let most = 0;
  const sizes: string[] = [];
  const page = {
    width: 595,
    height: 842,
    async draw(canvas: HTMLCanvasElement, scale: number) {
      drawing += 1;
      most = Math.max(most, drawing);
      await new Promise((resolve) => setTimeout(resolve, 5));
      drawing -= 1;
      Object.assign(canvas, { width: Math.round(595 * scale), height: Math.round(842 * scale) });
      sizes.push(`${canvas.width} x ${canvas.height}`);
    },
  };
  services.attachments = {
    openPdf: async (item: { type?: string }) => {
      if (item.type === 'broken') throw new Error('No PDF');
      return { pages: 1, page: async () => page };
    },
  } as unknown as typeof services.attachments;
  const files = ['', 'broken', '', ''].map((type) => ({ contentBase64: 'AAAA', type }));
  const drawn = await Promise.allSettled(files.map(attachmentThumbnail));
  expect([most, drawn.map(({ status }) => status)]).toEqual([1, ['fulfilled', 'rejected', 'fulfilled', 'fulfilled']]);
  await attachmentThumbnail(files[0]!);
  expect(sizes).toEqual(Array(3).fill('102 x 144'));
});
