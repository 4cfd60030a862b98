// Draws the stickers and the moving pictures of the chat. Run it after a change in `tools/stickers/`:
// `node --import tsx tools/draw-stickers.ts`.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import sharp from 'sharp';
import { MOVING, PACKS } from '../platform/server/stickers/drawn.ts';
import { moment } from './stickers/moving.ts';
import { whole } from './stickers/parts.ts';
import { STILLS } from './stickers/stills.ts';

const FOLDER = 'pictures/stickers';
const SIDE = 320;
/** A moving picture has fewer points and a ground of its own, which keeps it small. */
const MOVING_SIDE = 240;
const FRAMES = 18;
const FRAME_MS = 85;

rmSync(FOLDER, { recursive: true, force: true });
mkdirSync(`${FOLDER}/moving`, { recursive: true });

for (const name of ['me', ...PACKS.flatMap(({ stickers }) => stickers.map((sticker) => sticker.name))]) {
  const drawing = STILLS[name];
  if (!drawing) throw new Error(`Nobody has drawn ${name} yet`);
  const picture = sharp(Buffer.from(whole(drawing)), { density: 72 }).resize(SIDE, SIDE);
  writeFileSync(`${FOLDER}/${name}.webp`, await picture.webp({ quality: 84, alphaQuality: 90, effort: 6 }).toBuffer());
}

for (const { name } of MOVING) {
  const frames = await Promise.all(
    Array.from({ length: FRAMES }, (_, index) =>
      sharp(Buffer.from(moment(name, index / FRAMES)))
        .resize(MOVING_SIDE, MOVING_SIDE)
        .flatten()
        .png()
        .toBuffer(),
    ),
  );
  const moving = sharp(frames, { join: { animated: true } });
  writeFileSync(
    `${FOLDER}/moving/${name}.webp`,
    await moving.webp({ quality: 62, effort: 6, loop: 0, delay: frames.map(() => FRAME_MS), minSize: true }).toBuffer(),
  );
  writeFileSync(`${FOLDER}/moving/${name}-still.webp`, await sharp(frames[3]).webp({ quality: 74, effort: 6 }).toBuffer());
}
