// A business card as one picture that shows its front and its back in turn. The chat turns the two sides by itself; this is for
// whoever saves the card.
import sharp from 'sharp';
import { readPicture } from '../base/files/read-picture.ts';
import { refuse } from '../base/refusal.ts';

const SIDE = 560;
const HOLD_MS = 1400;

export async function drawCard(front: Uint8Array, back: Uint8Array): Promise<{ sides: Buffer[]; moving: Buffer }> {
  const unreadable = (): never => refuse(400, 'This picture could not be read. Choose a JPEG or PNG.');
  const first = await readPicture(front, (picture) => {
    const size = { width: SIDE, height: SIDE, fit: 'inside', withoutEnlargement: true } as const;
    return picture
      .resize(size)
      .flatten({ background: '#fff' })
      .toColourspace('srgb')
      .jpeg({ quality: 90 })
      .toBuffer({ resolveWithObject: true });
  }).catch(unreadable);
  const { width, height } = first.info;
  const second = await readPicture(back, (picture) =>
    picture
      .resize({ width, height, fit: 'contain', background: '#fff' })
      .flatten({ background: '#fff' })
      .toColourspace('srgb')
      .jpeg({ quality: 90 })
      .toBuffer(),
  ).catch(unreadable);
  const sides = [first.data, second];
  const moving = await sharp(sides, { join: { animated: true } })
    .gif({ delay: [HOLD_MS, HOLD_MS], loop: 0 })
    .toBuffer();
  return { sides, moving };
}
