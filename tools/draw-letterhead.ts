// Draws the example letterhead: its two pages as a PDF, and without any names the picture that stands for the built-in one. Run it after a change of
// `platform/server/letters/letterhead.svg`: `node --import tsx tools/draw-letterhead.ts`.
import { readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { requireChromium } from './chromium.ts';

const TYPEFACE = 'node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';
const FOLDER = 'platform/server/letters';
const PICTURE = 'pictures/letterhead-template.png';

const first = readFileSync(`${FOLDER}/letterhead.svg`, 'utf8');
/** Further pages have no address at their top. */
const further = first
  .split('\n')
  .filter((line) => !line.includes('y="29"'))
  .join('\n');
const markup = (...pages: string[]): string => `<!doctype html><style>
  @font-face { font-family: Inter; font-weight: 100 900; src: url(data:font/woff2;base64,${readFileSync(TYPEFACE, 'base64')}); }
  @page { size: A4; margin: 0; } * { margin: 0; } svg { display: block; width: 100vw; break-after: page; } svg:last-child { break-after: auto; }
</style>${pages.join('')}`;

const browser = await chromium.launch({ executablePath: requireChromium() });
const page = await browser.newPage({ viewport: { width: 560, height: 792 } });
await page.setContent(markup(first, further));
await page.evaluate(() => document.fonts.ready);
writeFileSync(`${FOLDER}/letterhead.pdf`, await page.pdf({ preferCSSPageSize: true, printBackground: true }));
const nameless = first
  .split('\n')
  .filter((line) => !/^<(?:g|text) /.test(line))
  .join('\n');
await page.setContent(markup(nameless));
await page.evaluate(() => document.fonts.ready);
writeFileSync(PICTURE, await page.screenshot());
await browser.close();
