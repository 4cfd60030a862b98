// Pictures that people sent. A few bytes can claim to be a picture of gigabytes, so none is read out of turn, nor when it is that large.
import sharp, { type Sharp } from 'sharp';
import { inTurn } from '../heavy-work/turns.ts';

/** More than most cameras make. */
const MOST_DOTS = 100_000_000;

/** What lies in memory as a whole takes four bytes for each dot. */
const MOST_WHOLE_DOTS = 50_000_000;
/** Read line by line, unless their lines come interlaced. */
const IN_LINES = new Set<string | undefined>(['png', 'jpeg']);

/** Fails for what can't be read. Whoever only makes a picture smaller can take more dots than are kept in memory at once. */
export const readPicture = <Result>(
  source: string | Uint8Array,
  work: (picture: Sharp) => Promise<Result>,
  mostDots = MOST_DOTS,
): Promise<Result> =>
  inTurn(async () => {
    const picture = sharp(source, { limitInputPixels: mostDots, sequentialRead: true });
    const { width, height, format, isProgressive } = await picture.metadata();
    if (width * height > MOST_WHOLE_DOTS && (isProgressive || !IN_LINES.has(format)))
      throw new Error('This picture is too large to be read.');
    return work(picture);
  });
