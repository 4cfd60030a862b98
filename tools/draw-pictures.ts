// Draws the pictures of the ten glass buttons, each with its name in it, what lies behind the chats, the bank's letterhead logo, the signatures' standard artwork, and the site's mark in a browser's tab. Run it after a
// change here: `node --import tsx tools/draw-pictures.ts`.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type Browser, chromium } from 'playwright';
import sharp from 'sharp';
import { GLASS_TEN, type GlassId } from '#messenger/rules/glass-ten.ts';
import { requireChromium } from './chromium.ts';

const FOLDER = 'pictures/glass-ten';
const TYPEFACE = 'node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';

/** On a field of 48 × 48: outlines in ink, `tint` for glass bodies and `ink` for solid parts. */
const DRAWINGS: Record<GlassId, string> = {
  chatixo: `<path class="tint" d="M10 6h20a7 7 0 0 1 7 7v8a7 7 0 0 1-7 7H17l-8 6v-7a7 7 0 0 1-6-6.500V13a7 7 0 0 1 7-7Z"/>
    <path class="over" d="M42 18a6 6 0 0 1 3 5.200V32a6.500 6.500 0 0 1-4 6v6l-7-5.500H23a6.500 6.500 0 0 1-5.500-3"/>
    <path class="dots" d="M13 17h.01M20 17h.01M27 17h.01"/>`,
  email: `<rect class="tint" x="3" y="9" width="42" height="30" rx="6"/><path d="m4.500 13 15.800 12.200a6 6 0 0 0 7.400 0L43.500 13"/>`,
  letter: `<path class="tint" d="M12 3h17l9 9v27a6 6 0 0 1-6 6H12a6 6 0 0 1-6-6V9a6 6 0 0 1 6-6Z"/><path d="M14 15h9M14 23h14"/>
    <path class="ink" d="m40.500 20.500 4 4-14 14-5.700 1.700 1.700-5.700Z"/>`,
  zuvedizuz: `<path class="tint" d="M5 21.500 21 6.700a4.400 4.400 0 0 1 6 0l16 14.800V38a6 6 0 0 1-6 6H11a6 6 0 0 1-6-6Z"/><path d="M17.500 24h13L17.500 36h13"/>`,
  zuntland: `<path class="tint" d="M5 44V25a3 3 0 0 1 3-3h8V10l9-6 9 6v16h6a3 3 0 0 1 3 3v15"/><path d="M2 44h44M25 4v0M16 22v22M34 26v18"/><path class="dots" d="M25 15h.01M25 23h.01M25 31h.01"/>`,
  bank: `<path class="tint" d="M4 17 22.300 5.500a3.200 3.200 0 0 1 3.400 0L44 17v2H4Z"/><path d="M10 25v11M19.300 25v11M28.700 25v11M38 25v11M4 43h40"/>`,
  shop: `<path class="tint" d="M7 23v16a5 5 0 0 0 5 5h24a5 5 0 0 0 5-5V23"/><path class="tint" d="M9 5h30l5 12a6.600 6.600 0 0 1-13.300 0 6.700 6.700 0 0 1-13.400 0A6.600 6.600 0 0 1 4 17Z"/><path d="M19 44V33a3 3 0 0 1 3-3h4a3 3 0 0 1 3 3v11"/>`,
  'robot-trading': `<rect class="tint" x="6" y="14" width="36" height="28" rx="8"/><path d="M24 14V7M2 25v7M46 25v7"/><circle class="ink" cx="24" cy="5" r="2.500"/>
    <path d="M16 22v12M24 20v12M32 24v12"/><path class="bars" d="M16 25v5M24 23v5M32 28v5"/>`,
  aiwebsearch: `<circle class="tint" cx="21" cy="21" r="17"/><path d="M33.500 33.500 44 44M4 21h34M21 4c-9.500 9.500-9.500 24.500 0 34M21 4c9.500 9.500 9.500 24.500 0 34"/>`,
  apps: `<rect class="tint" x="4" y="4" width="17" height="17" rx="5"/><rect class="tint" x="27" y="4" width="17" height="17" rx="8.500"/><rect class="tint" x="4" y="27" width="17" height="17" rx="5"/><rect class="ink" x="27" y="27" width="17" height="17" rx="5"/>`,
};

function picture(id: GlassId, name: string): string {
  const lines = name.split(' ');
  const { top, scale, first, size } =
    lines.length > 1
      ? { top: 17, scale: 0.96, first: 84, size: 16 }
      : { top: 24, scale: 1.08, first: 103, size: name.length > 10 ? 15.4 : 16.6 };
  const text = lines.map((line, index) => `<text x="64" y="${first + index * 17}" font-size="${size}">${line}</text>`).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128" width="100%" height="100%">
    <defs>
      <linearGradient id="glass" x1="0" y1="0" x2="0.25" y2="1"><stop offset="0" stop-color="#f6f4f4" stop-opacity="0.92"/><stop offset="0.5" stop-color="#e6e2e3" stop-opacity="0.86"/><stop offset="1" stop-color="#d8d3d5" stop-opacity="0.82"/></linearGradient>
      <linearGradient id="edge" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff"/><stop offset="0.6" stop-color="#fff" stop-opacity="0.5"/><stop offset="1" stop-color="#fff" stop-opacity="0.9"/></linearGradient>
    </defs>
    <rect x="5" y="6.500" width="118" height="117.500" rx="31" fill="#32141c" fill-opacity="0.16"/>
    <rect x="5" y="4.500" width="118" height="118" rx="31" fill="url(#glass)"/>
    <rect x="6" y="5.500" width="116" height="116" rx="30" fill="none" stroke="url(#edge)" stroke-width="2"/>
    <g class="drawing" transform="translate(${64 - 24 * scale} ${top}) scale(${scale})">${DRAWINGS[id]}</g>${text}
  </svg>`;
}

const STYLE = `
  @font-face { font-family: Inter; font-weight: 100 900; src: url(data:font/woff2;base64,${readFileSync(TYPEFACE, 'base64')}); }
  * { margin: 0; } svg { display: block; }
  text { fill: #201e20; font-family: Inter; font-weight: 640; letter-spacing: -0.03em; text-anchor: middle; }
  .drawing { fill: none; stroke: #201e20; stroke-width: 2.9; stroke-linecap: round; stroke-linejoin: round; }
  .tint { fill: #201e20; fill-opacity: 0.14; }
  .ink { fill: #201e20; }
  .dots { stroke-width: 4.5; }
  .bars { stroke-width: 6; stroke-linecap: butt; }`;

const MARK = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 28 28" width="100%" height="100%"><defs><radialGradient id="mark" cx="0.3" cy="0.22" r="1">
  <stop offset="0" stop-color="#d4667c"/><stop offset="0.62" stop-color="#7f172a"/><stop offset="1" stop-color="#4d0c18"/></radialGradient></defs>
  <rect width="28" height="28" rx="8" fill="url(#mark)"/></svg>`;

const WALLPAPER = 'client/messenger/wallpaper.webp';
/** The light of a window on a wall: so soft that a small picture fills every screen. */
const LIGHT = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1440 900" width="100%" height="100%">
  <defs>
    <linearGradient id="wall" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#d3d6e6"/><stop offset="0.5" stop-color="#e2dee1"/><stop offset="1" stop-color="#eadfd3"/></linearGradient>
    <filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="11"/></filter>
    <filter id="softer" x="-40%" y="-40%" width="180%" height="180%"><feGaussianBlur stdDeviation="34"/></filter>
  </defs>
  <rect width="1440" height="900" fill="url(#wall)"/>
  <g fill="#c9d3ea" opacity="0.5" filter="url(#softer)"><path d="M420 560 760 420 700 760 400 820Z"/><circle cx="1180" cy="250" r="170"/></g>
  <g fill="#fffdf7" opacity="0.72" filter="url(#soft)" transform="translate(90 -60) skewX(-24)">
    <path d="M330 60h250v210H330zM610 60h250v210H610zM330 300h250v250H330zM610 300h250v250H610z"/><path d="M1090 40h230v260h-230zM1350 40h230v260h-230zM1090 330h230v280h-230zM1350 330h230v280h-230z"/>
  </g>
</svg>`;

async function drawn(browser: Browser, markup: string, width: number, height = width): Promise<Buffer> {
  const page = await browser.newPage({ viewport: { width, height } });
  await page.setContent(`<style>${STYLE}</style>${markup}`);
  await page.evaluate(() => document.fonts.ready);
  const png = await page.screenshot({ omitBackground: true });
  await page.close();
  return png;
}

/** At full quality Chromium writes a picture without loss. */
async function asWebp(browser: Browser, png: Buffer, quality = 1): Promise<Buffer> {
  const page = await browser.newPage();
  const address = await page.evaluate(
    async ([source, quality]) => {
      const picture = new Image();
      picture.src = source;
      await picture.decode();
      const canvas = document.createElement('canvas');
      canvas.width = picture.width;
      canvas.height = picture.height;
      canvas.getContext('2d')?.drawImage(picture, 0, 0);
      return canvas.toDataURL('image/webp', quality);
    },
    [`data:image/png;base64,${png.toString('base64')}`, quality] as const,
  );
  await page.close();
  return Buffer.from(address.split(',')[1] ?? '', 'base64');
}

/** An icon file with one picture of 48 × 48 in it. */
function asIcon(png: Buffer): Buffer {
  const head = Buffer.from([0, 0, 1, 0, 1, 0, 48, 48, 0, 0, 1, 0, 32, 0, 0, 0, 0, 0, 22, 0, 0, 0]);
  head.writeUInt32LE(png.length, 14);
  return Buffer.concat([head, png]);
}

/** As wide as the letterhead prints it, at three times its size. */
const LETTERHEAD = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 210 54" width="100%" height="100%">
  <rect width="54" height="54" rx="14" fill="#7f172a"/>
  <path d="M17 14h8.500a13 13 0 0 1 0 26H17Z" fill="none" stroke="#fff" stroke-width="4.500" stroke-linejoin="round"/><circle cx="40" cy="16" r="3" fill="#fff"/>
  <text x="66" y="37" style="font: 680 29px Inter; letter-spacing: -0.4px; text-anchor: start; fill: #1d1d1f">DEZEZir</text>
</svg>`;

/** What stands beside the words of a signature that has no picture of its own. */
const SIGNATURE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 563 521" width="100%" height="100%">
  <rect width="563" height="521" rx="34" fill="#7f172a"/>
  <g fill="none" stroke="#fff" stroke-width="26" stroke-linecap="round"><circle cx="281" cy="206" r="112"/><path d="m330 256 62 62"/></g>
  <path d="M281 138a68 68 0 0 1 68 68" fill="none" stroke="#e9b3bf" stroke-width="12" stroke-linecap="round"/>
  <text x="281" y="446" style="font: 680 62px Inter; letter-spacing: 9px; text-anchor: middle; fill: #fff">QUORLEN</text>
</svg>`;

mkdirSync(FOLDER, { recursive: true });
mkdirSync('pictures/assets', { recursive: true });
mkdirSync('pictures/bank-assets', { recursive: true });
const browser = await chromium.launch({ executablePath: requireChromium() });
for (const [id, name] of GLASS_TEN) {
  writeFileSync(`${FOLDER}/${id}-128.webp`, await asWebp(browser, await drawn(browser, picture(id, name), 128)));
  writeFileSync(`${FOLDER}/${id}.webp`, await asWebp(browser, await drawn(browser, picture(id, name), 256)));
}
writeFileSync('pictures/bank-assets/dezezir-logo.webp', await asWebp(browser, await drawn(browser, LETTERHEAD, 630, 162)));
mkdirSync('pictures/pos-assets', { recursive: true });
writeFileSync('pictures/pos-assets/DEZEZirWhite.png', await drawn(browser, LETTERHEAD.replace('#1d1d1f', '#fff'), 420, 108));
writeFileSync(
  'pictures/assets/QUORLEN_Signature.png',
  await sharp(await drawn(browser, SIGNATURE, 563, 521))
    .png({ palette: true, colours: 32, dither: 0.5 })
    .toBuffer(),
);
writeFileSync(WALLPAPER, await asWebp(browser, await drawn(browser, LIGHT, 480, 300), 0.99));
writeFileSync('pictures/favicon.ico', asIcon(await drawn(browser, MARK, 48)));
writeFileSync('pictures/favicon-180.png', await drawn(browser, MARK, 180));
await browser.close();
