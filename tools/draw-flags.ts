// Draws the flags of the country picker into one picture, in the order of the table of countries. To draw them again:
// `npm install --no-save country-flag-icons && node --import tsx tools/draw-flags.ts`.
import { readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { requireChromium } from './chromium.ts';

const PACKAGE = 'node_modules/country-flag-icons';
const FOLDER = 'client/contacts/country-picker';
const COLUMNS = 16;
/** Twice the size that they are shown in, with a little room around each: beside an edge no other flag may show. */
const WIDTH = 40;
const HEIGHT = 28;
const ROOM = 2;

const flags = ZUVEDIZUZ_COUNTRIES.map(({ code }) => readFileSync(`${PACKAGE}/3x2/${code}.svg`).toString('base64'));
const rows = Math.ceil(flags.length / COLUMNS);
const browser = await chromium.launch({ executablePath: requireChromium() });
const page = await browser.newPage();
const picture = await page.evaluate(
  async ({ flags, columns, rows, width, height, room }) => {
    const across = width + 2 * room;
    const down = height + 2 * room;
    const canvas = Object.assign(document.createElement('canvas'), { width: columns * across, height: rows * down });
    const drawing = canvas.getContext('2d')!;
    for (const [index, flag] of flags.entries()) {
      const image = new Image();
      image.src = `data:image/svg+xml;base64,${flag}`;
      await image.decode();
      drawing.drawImage(image, (index % columns) * across + room, Math.floor(index / columns) * down + room, width, height);
    }
    return canvas.toDataURL('image/webp', 0.6);
  },
  { flags, columns: COLUMNS, rows, width: WIDTH, height: HEIGHT, room: ROOM },
);
await browser.close();
writeFileSync(`${FOLDER}/flags.webp`, Buffer.from(picture.split(',')[1]!, 'base64'));
writeFileSync(`${FOLDER}/flags.license.txt`, readFileSync(`${PACKAGE}/LICENSE`));
