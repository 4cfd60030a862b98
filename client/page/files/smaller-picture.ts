// The one way to make a picture smaller, whatever it is for.

interface Size {
  width: number;
  height: number;
}

/** Rejects when the file cannot be read as a picture. */
export async function readPicture(file: Blob): Promise<HTMLImageElement> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    return picture;
  } finally {
    URL.revokeObjectURL(address);
  }
}

export const sizeOf = ({ naturalWidth: width, naturalHeight: height }: HTMLImageElement): Size => ({ width, height });

/** What brings a picture's longer side down to `edge`; a smaller picture stays as it is. */
export const scaleTo = (edge: number, { width, height }: Size): number => Math.min(1, edge / Math.max(width, height));

/** On white, as a JPEG needs it, unless it may be seen through. */
export function drawScaled(
  source: CanvasImageSource,
  { width, height }: Size,
  scale: number,
  { seeThrough = false } = {},
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const drawing = canvas.getContext('2d', { alpha: seeThrough })!;
  drawing.imageSmoothingQuality = 'high';
  if (!seeThrough) {
    drawing.fillStyle = '#fff';
    drawing.fillRect(0, 0, canvas.width, canvas.height);
  }
  drawing.drawImage(source, 0, 0, canvas.width, canvas.height);
  return canvas;
}
