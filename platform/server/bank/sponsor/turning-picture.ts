import sharp from 'sharp';
import { refuse } from '../../base/refusal.ts';

const MOST_FRAMES = 60;
const FRAME = /^data:image\/(?:png|jpeg|webp);base64,/;

/** Makes one moving picture of the frames that a page drew. */
export async function turningPicture(frames: readonly string[], delays: readonly number[]): Promise<string> {
  if (frames.length < 2 || frames.length > MOST_FRAMES || delays.length !== frames.length || !frames.every((frame) => FRAME.test(frame)))
    return refuse(400, 'These pictures of the card could not be read');
  const pictures = frames.map((frame) => Buffer.from(frame.replace(FRAME, ''), 'base64'));
  try {
    const moving = sharp(pictures, { join: { animated: true }, limitInputPixels: 40_000_000 });
    const gif = await moving.gif({ delay: delays.map((delay) => Math.round(delay)), loop: 0, effort: 3 }).toBuffer();
    return gif.toString('base64');
  } catch {
    return refuse(400, 'These pictures of the card could not be read');
  }
}
