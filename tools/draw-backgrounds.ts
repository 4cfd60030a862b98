// Makes the pictures behind the chats from their drawings in `tools/backgrounds/`. Run it after a change there:
// `node --import tsx tools/draw-backgrounds.ts`.
import { mkdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import sharp from 'sharp';
import { cards } from '#backgrounds/rules/cards.ts';

/** The last group of a winter drawing. Where snow falls over the card, none may hang in the air. */
const DRAWN_SNOW = /<g stroke="#fff" stroke-linecap="round">(?:(?!<g).)*<\/g>(?=<\/svg>$)/s;

mkdirSync('pictures/chat-ixo/city-art', { recursive: true });
for (const { value, thumbnail, effect } of cards) {
  const drawing = readFileSync(`tools/backgrounds/${basename(value, '-v1.webp')}.svg`, 'utf8').trim();
  const source = Buffer.from(effect === 'snow' ? drawing.replace(DRAWN_SNOW, '') : drawing);
  for (const [file, width] of [
    [value, 1080],
    [thumbnail, 330],
  ] as const)
    await sharp(source, { density: (72 * width) / 330 })
      .resize(width)
      .webp({ quality: 82, effort: 6 })
      .toFile(`pictures${file}`);
}
