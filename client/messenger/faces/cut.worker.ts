// Reads a photo, makes it smaller and frees it of its white background, so that the page can go on meanwhile.

import { workingSize } from '../rules/picture-placement.ts';
import { clearWhite, whiteCorners } from '../rules/picture-points.ts';
import type { Cut } from './picture-tool.ts';

const page = self as unknown as {
  postMessage(cut: Cut | undefined, moved?: Transferable[]): void;
  onmessage: (event: MessageEvent<Blob>) => void;
};

page.onmessage = ({ data }) =>
  void cut(data).then(
    (copies) => page.postMessage(copies, [copies.plain, copies.cleared]),
    () => page.postMessage(undefined),
  );

async function cut(photo: Blob): Promise<Cut> {
  const whole = await createImageBitmap(photo);
  const { width, height } = workingSize(whole);
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(whole, 0, 0, width, height);
  whole.close();
  const points = pen.getImageData(0, 0, width, height);
  const isBeforeWhite = whiteCorners(points.data, width, height);
  const plain = canvas.transferToImageBitmap();
  clearWhite(points.data, width, height);
  return { plain, cleared: await createImageBitmap(points), isBeforeWhite };
}
