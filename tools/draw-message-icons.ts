// Draws the messenger's icons as pictures, for pages that name them by their address. Run it after a change of `message-icons.css`:
// `node --import tsx tools/draw-message-icons.ts`.
import { mkdirSync, readFileSync } from 'node:fs';
import sharp from 'sharp';

const FOLDER = 'pictures/message-icons';
const SIDE = 144;
const INK = '#201e20';

mkdirSync(FOLDER, { recursive: true });
const sheet = readFileSync('client/windows/other-pages/message-icons.css', 'utf8');
for (const [, name, file] of sheet.matchAll(/^\.mi-([a-z]+) \{.*url\("(.+?)"\)/gm)) {
  const drawing = readFileSync(`node_modules/${file}`, 'utf8')
    .replace('currentColor', INK)
    .replace(/(width|height)="24"/g, `$1="${SIDE}"`);
  await sharp(Buffer.from(drawing)).webp({ lossless: true }).toFile(`${FOLDER}/${name}.webp`);
}
