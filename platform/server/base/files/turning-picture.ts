// One moving picture of a card's turn, from the frames that a page drew.
import sharp from 'sharp';
import { inTurn } from '../heavy-work/turns.ts';
import { refuse } from '../refusal.ts';

export const MOST_FRAMES = 60;
const FRAME = /^data:image\/(?:png|jpeg|webp);base64,([\w+/=]+)$/;
/** Of one frame. A small file can hold a picture of gigabytes. */
const MOST_DOTS = 4_000_000;

export async function turningPicture(frames: readonly string[], delays: readonly number[]): Promise<Buffer> {
  const pictures = frames.map((frame) => Buffer.from(FRAME.exec(frame)?.[1] ?? '', 'base64'));
  const unreadable = (): never => refuse(400, 'The card’s turn could not be read.');
  if (pictures.length === 0 || pictures.some(({ length }) => length === 0)) unreadable();
  const delay = pictures.map((_, at) => Math.min(5000, Math.max(20, Math.round(delays[at] ?? 60))));
  return inTurn(() =>
    sharp(pictures, { join: { animated: true }, limitInputPixels: MOST_DOTS })
      .gif({ delay, loop: 0, effort: 4, colours: 96, interFrameMaxError: 4 })
      .toBuffer(),
  ).catch(unreadable);
}
