// Pictures that people sent. A few bytes can claim to be a picture of gigabytes, so none is read out of turn, nor when it is that large.
import sharp, { type Sharp } from 'sharp';
import { inTurn } from './turns.ts';

/** More than most cameras make. */
const MOST_DOTS = 100_000_000;

/** Fails for what can't be read. Whoever only makes a picture smaller can take more dots than are kept in memory at once. */
export const readPicture = <Result>(
  source: string | Uint8Array,
  work: (picture: Sharp) => Promise<Result>,
  mostDots = MOST_DOTS,
): Promise<Result> => inTurn(() => work(sharp(source, { limitInputPixels: mostDots, sequentialRead: true })));
