// What the assistant sees in a picture: its proportions and its colours.
import { keptFile } from '../../base/files/kept-files.ts';
import { readPicture } from '../../base/files/read-picture.ts';
import type { Settings } from '../../base/settings.ts';

export interface Look {
  /** Its width for each unit of its height. */
  proportion: number;
  /** 0 to 255, each over the whole picture. */
  red: number;
  green: number;
  blue: number;
  /** How light its left half is, where words stand over it; 0 to 1. */
  leftLight: number;
}

const SEEN = 24;
const lightOf = (red: number, green: number, blue: number): number => (0.299 * red + 0.587 * green + 0.114 * blue) / 255;

/** Undefined for a picture that cannot be read. */
export async function lookOf(settings: Settings, digest: string): Promise<Look | undefined> {
  try {
    const file = keptFile(settings, 'shop-pictures', digest);
    const { proportion, dots } = await readPicture(file, async (picture) => {
      const { autoOrient } = await picture.metadata();
      const small = picture.rotate().resize(SEEN, SEEN, { fit: 'fill' }).flatten({ background: '#ffffff' }).toColourspace('srgb');
      return { proportion: autoOrient.width / autoOrient.height, dots: await small.raw().toBuffer() };
    });
    const sum = [0, 0, 0];
    let left = 0;
    for (let dot = 0; dot < SEEN * SEEN; dot += 1) {
      const [red, green, blue] = [dots[dot * 3]!, dots[dot * 3 + 1]!, dots[dot * 3 + 2]!];
      sum[0]! += red;
      sum[1]! += green;
      sum[2]! += blue;
      if (dot % SEEN < SEEN / 2) left += lightOf(red, green, blue);
    }
    const [red, green, blue] = sum.map((value) => Math.round(value / (SEEN * SEEN))) as [number, number, number];
    return { proportion, red, green, blue, leftLight: left / ((SEEN * SEEN) / 2) };
  } catch {
    return undefined;
  }
}
