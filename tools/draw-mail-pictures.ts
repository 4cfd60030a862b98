// Draws the photographs and the film that the example mails carry. Run it after a change here:
// `node --import tsx tools/draw-mail-pictures.ts`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { requireChromium } from './chromium.ts';

const FOLDER = 'platform/server/mail/examples/pictures';

/** The same scattered numbers on every run. */
let seed = 7;
function some(least: number, most: number): number {
  seed = (seed * 16_807) % 2_147_483_647;
  return Math.round(least + (seed / 2_147_483_647) * (most - least));
}
const many = (count: number, draw: (index: number) => string): string => Array.from({ length: count }, (_, index) => draw(index)).join('');

const gradient = (id: string, ...stops: [at: number, colour: string][]): string =>
  `<linearGradient id="${id}" x2="0" y2="1">${stops.map(([at, colour]) => `<stop offset="${at}" stop-color="${colour}"/>`).join('')}</linearGradient>`;

const COUPE = `<path fill="#b3142c" d="M30 168c2-32 30-44 84-50 30-34 74-56 140-56 70 0 112 26 142 56 58 6 92 18 96 46 2 18-4 26-18 28H46c-12-2-17-10-16-24Z"/>
  <path fill="#1d1a20" d="M132 118c24-26 62-42 112-43v43Zm128-43c54 1 88 16 114 43H260Z"/><path fill="#fff" opacity=".22" d="M150 116c22-20 50-32 84-35l-30 35Z"/>
  <path fill="#e8506a" d="M40 150c50-22 330-26 444-4-120-10-340-8-444 4Z"/><path fill="#fff4d6" d="M470 146c14 2 20 8 20 16h-24Z"/><path fill="#ff8a7a" d="M34 150h22v12H32Z"/>
  ${[126, 398].map((x) => `<circle cx="${x}" cy="186" r="40" fill="#141216"/><circle cx="${x}" cy="186" r="25" fill="#a9a6ad"/><circle cx="${x}" cy="186" r="8" fill="#3c3940"/>${many(6, (n) => `<path stroke="#5c5962" stroke-width="5" d="M${x} 186l${(24 * Math.cos(n * 1.047)).toFixed(1)} ${(24 * Math.sin(n * 1.047)).toFixed(1)}"/>`)}`).join('')}`;

const visitor = (x: number, ground: number, size: number, colour: string): string =>
  `<g fill="${colour}" transform="translate(${x} ${ground}) scale(${size})"><circle cx="0" cy="-92" r="9"/><path d="M-13-78q13-8 26 0l4 36h-8l-2 42h-6l-1-38-1 38h-6l-2-42h-8Z"/></g>`;

const SCENES: Record<string, string> = {
  'hall-evening': `${gradient('wall', [0, '#15121b'], [0.62, '#3a2b3e'], [1, '#241c28'])}<radialGradient id="spot"><stop offset="0" stop-color="#fff1d8" stop-opacity=".85"/><stop offset="1" stop-color="#fff1d8" stop-opacity="0"/></radialGradient>
    <rect width="1200" height="800" fill="url(#wall)"/><path fill="#0f0c13" d="M0 560h1200v240H0Z"/><path fill="#4a3a4c" opacity=".5" d="M0 560h1200v3H0Z"/>
    ${many(5, (n) => `<path fill="#fff1d8" opacity=".09" d="M${150 + n * 225} 0h30l130 600h-290Z"/><ellipse cx="${165 + n * 225}" cy="6" rx="46" ry="16" fill="url(#spot)"/>`)}
    <ellipse cx="600" cy="640" rx="420" ry="86" fill="#2b2230"/><ellipse cx="600" cy="630" rx="420" ry="82" fill="#5b4a5c"/><ellipse cx="600" cy="622" rx="330" ry="58" fill="url(#spot)"/>
    <g transform="translate(290 398) scale(1.2)">${COUPE}</g>
    ${many(22, () => visitor(some(0, 1200), some(770, 812), some(11, 15) / 10, '#08060b'))}${many(9, () => visitor(some(20, 240), some(600, 640), some(7, 9) / 10, '#1b1520'))}${many(9, () => visitor(some(980, 1190), some(600, 640), some(7, 9) / 10, '#1b1520'))}`,

  'red-coupe': `${gradient('wall', [0, '#d9d4d6'], [0.66, '#f4f1f0'], [0.67, '#c9c2c5'], [1, '#e6e0e1'])}<radialGradient id="glow"><stop offset="0" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>
    <rect width="1200" height="800" fill="url(#wall)"/><circle cx="600" cy="300" r="420" fill="url(#glow)"/><ellipse cx="600" cy="640" rx="500" ry="70" fill="#8d8589"/><ellipse cx="600" cy="628" rx="500" ry="68" fill="#f8f6f5"/>
    <ellipse cx="600" cy="640" rx="390" ry="24" fill="#3a2a30" opacity=".45" filter="url(#soft)"/><g transform="translate(150 248) scale(1.72)">${COUPE}</g>`,

  'vienna-dusk': `${gradient('sky', [0, '#2c2b56'], [0.45, '#a3567a'], [0.72, '#f3a06b'], [0.8, '#ffd9a0'])}${gradient('river', [0, '#c67a66'], [1, '#2a2344'])}<rect width="1200" height="800" fill="url(#sky)"/>
    <circle cx="860" cy="520" r="46" fill="#fff0c9"/><circle cx="860" cy="520" r="150" fill="#ffe3ad" opacity=".25" filter="url(#soft)"/>
    <path fill="#5c3a5f" opacity=".7" d="M0 560q200-60 420-20t420-30 360 30v60H0Z"/>
    <g fill="#241d38">${many(34, (n) => {
      const height = some(30, 96);
      return `<path d="M${n * 36} ${590 - height}h34v${height + 30}h-34Z${n % 3 === 0 ? `M${n * 36} ${590 - height}l17-22 17 22Z` : ''}"/>`;
    })}
      <path d="M398 610V330l-14 8 22-186 22 186-14-8v280Zm-26 0V430h100v180Zm330 0V500q0-52 60-58v-34l6-20 6 20v34q60 6 60 58v110Z"/></g>
    ${many(90, () => `<path fill="#ffd98f" opacity=".8" d="M${some(6, 1190)} ${some(545, 604)}h4v6h-4Z"/>`)}<path fill="url(#river)" d="M0 612h1200v188H0Z"/>
    ${many(46, () => `<path stroke="#ffdca8" stroke-width="2.500" stroke-linecap="round" opacity=".35" d="M${some(560, 1120)} ${some(624, 790)}h${some(16, 90)}"/>`)}`,

  'tower-site': `${gradient('sky', [0, '#7fb2dc'], [0.8, '#e9f2f7'])}<rect width="1200" height="800" fill="url(#sky)"/><g fill="#fff" opacity=".8" filter="url(#soft)"><ellipse cx="250" cy="170" rx="150" ry="34"/><ellipse cx="990" cy="260" rx="190" ry="38"/></g>
    <path fill="#9fb1bd" d="M0 640h90V520h80v60h90V470h70v150h110v180H0Zm820 0V540h90V440h80v120h110V500h100v300H820Z"/>
    <path fill="#46596b" d="M470 120h250v690H470Z"/>${many(17, (row) => many(6, (column) => `<path fill="${(row * 7 + column * 3) % 5 === 0 ? '#ffe7b5' : (row + column) % 3 ? '#a9c6da' : '#88aac4'}" d="M${482 + column * 39} ${136 + row * 38}h30v27h-30Z"/>`))}
    <path fill="#33424f" d="M470 120h250V92H470Z"/><g stroke="#e0a526" stroke-width="9" fill="none"><path d="M812 800V60M848 800V60M560 74h560M812 60l18-46 18 46"/><path stroke-width="4" d="M830 16 570 74M830 16l280 58${many(18, (n) => `M812 ${90 + n * 40}l36 40`)}"/></g>
    <path stroke="#333" stroke-width="3" d="M640 74v-0M980 78v190"/><path fill="#8a5a3a" d="M940 268h80v34h-80Z"/><path fill="#b79a74" d="M0 742q300-30 600-10t600 0v80H0Z"/>${many(4, (n) => visitor(300 + n * 52, 790, 0.95, ['#e4572e', '#f2b134', '#2e5f8a', '#e4572e'][n]!))}`,

  'mountain-lake': `${gradient('sky', [0, '#4f8fc4'], [0.6, '#dcebf2'])}${gradient('lake', [0, '#8fc1cc'], [1, '#14545f'])}<rect width="1200" height="800" fill="url(#sky)"/>
    <path fill="#93a9bd" d="m0 460 190-210 120 120 190-260 170 210 130-130 190 190 210-150v260H0Z"/><path fill="#fff" opacity=".92" d="m190 250 60 60-36-6-24 26-40-34Zm310-140 84 104-50-10-36 40-40-44-44 20Zm300 80 56 56-34-4-24 22-42-30Z"/>
    <path fill="#56707f" d="m0 500 240-120 190 90 230-130 250 130 290-100v150H0Z"/><path fill="#274d3b" d="M0 560V520${many(40, (n) => `L${n * 30 + 15} ${some(440, 486)}L${n * 30 + 30} ${some(510, 526)}`)}V560Z"/><path fill="url(#lake)" d="M0 545h1200v255H0Z"/>
    ${many(40, () => `<path stroke="#fff" stroke-width="2" opacity=".25" d="M${some(0, 1140)} ${some(560, 780)}h${some(20, 130)}"/>`)}<path fill="#6b4a30" d="M690 800l60-190h52l34 190Z"/><path stroke="#503622" stroke-width="3" d="${many(8, (n) => `M${744 - n * 7} ${628 + n * 23}h${64 + n * 11}`)}"/>${visitor(776, 640, 0.9, '#c22b45')}`,

  'reading-room': `${gradient('wall', [0, '#efe5dc'], [1, '#d9c7b8'])}<rect width="1200" height="800" fill="url(#wall)"/><path fill="#bfe0ee" d="M90 90h360v430H90Z"/><path fill="#fff" opacity=".65" d="M90 320q100-90 200-20t160-40v260H90Z"/><path fill="none" stroke="#fff" stroke-width="16" d="M90 90h360v430H90ZM270 90v430M90 300h360"/>
    <g fill="#6d4630"><path d="M620 90h480v14H620Zm0 150h480v14H620Zm0 150h480v14H620Z"/></g>${many(3, (row) =>
      many(19, (n) => {
        const height = some(84, 128);
        return `<path fill="${['#7f172a', '#27466f', '#1d604a', '#b07d46', '#54297a', '#d8cfc4', '#3b3338'][some(0, 6)]}" d="M${630 + n * 24} ${90 + row * 150 + 0}m0 ${150 - height}h${some(15, 22)}v${height}h-20Z"/>`;
      }),
    )}
    <path fill="#c9a37d" d="M0 640h1200v160H0Z"/><path fill="#8b5e3c" d="M160 560h760v34H160Zm50 34h26v206h-26Zm630 0h26v206h-26Z"/><path fill="#fdfbf7" d="m420 552 120-20 8 22H424Zm128 2 4-22 118 20-6 8Z"/><path fill="#7f172a" d="M250 500h56v60h-56Z"/><path fill="none" stroke="#7f172a" stroke-width="8" d="M306 514q26 14 0 34"/><path stroke="#fff" stroke-width="5" fill="none" opacity=".6" d="M268 488q-10-18 2-34M288 488q-10-18 2-34"/>
    <path fill="#2f5d50" d="M770 560q-40-80 20-120 10 40 30 0 40 50 6 120Z"/><path fill="#e9e3de" d="M762 520h70l-10 42h-50Z"/>`,
};

/** The small square pictures of a shop's newsletter. */
const GOODS: Record<string, string> = {
  watch: `<rect width="360" height="360" fill="#e9e2dc"/><path fill="#6b3f2a" d="M146 20h68l8 84h-84Zm-8 236h84l-8 84h-68Z"/><circle cx="180" cy="180" r="92" fill="#c9a25b"/><circle cx="180" cy="180" r="76" fill="#fbf8f2"/><path stroke="#201e20" stroke-width="7" stroke-linecap="round" d="M180 180V126M180 180l36 22"/>${many(12, (n) => `<path stroke="#7f172a" stroke-width="5" d="M180 112v10" transform="rotate(${n * 30} 180 180)"/>`)}`,
  chair: `<rect width="360" height="360" fill="#dfe6e3"/><ellipse cx="180" cy="318" rx="110" ry="14" fill="#b9c4bf"/><path fill="#1d604a" d="M112 60q68-24 136 0l-10 130H122Z"/><path fill="#2f7d62" d="M104 190h152l8 34H96Z"/><path stroke="#7a5233" stroke-width="12" stroke-linecap="round" d="m112 226-18 92m154-92 18 92M150 226v74m60-74v74"/>`,
  scarf: `<rect width="360" height="360" fill="#efe1e4"/><path fill="#7f172a" d="M90 70q90-44 180 0 16 60-90 76Q74 130 90 70Z"/><path fill="#a52a41" d="m196 138 62 20-14 160h-66Z"/><path fill="#7f172a" d="m164 138-58 24 22 128h60Z"/><path fill="none" stroke="#f3d9a4" stroke-width="7" d="m112 250 74-8M182 286l66-4M110 92q70-28 140 0"/>`,
};

const FILTERS = '<filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="16"/></filter>';
const svg = (drawing: string, [width, height]: [number, number], scale = 1): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${Math.round(width * scale)}" height="${Math.round(height * scale)}"><defs>${FILTERS}</defs>${drawing}</svg>`;

mkdirSync(FOLDER, { recursive: true });
const browser = await chromium.launch({ executablePath: requireChromium() });
const page = await browser.newPage();
async function photograph(name: string, drawing: string): Promise<void> {
  await page.setContent(`<style>* { margin: 0 } svg { display: block }</style>${drawing}`);
  writeFileSync(`${FOLDER}/${name}.jpg`, await page.locator('svg').screenshot({ type: 'jpeg', quality: 64 }));
}
for (const [name, scene] of Object.entries(SCENES)) await photograph(name, svg(scene, [1200, 800], 5 / 6));
for (const [name, drawing] of Object.entries(GOODS)) await photograph(name, svg(drawing, [360, 360]));

const SECONDS = 4;
const film = await page.evaluate(
  async ([car, seconds]) => {
    const picture = new Image();
    picture.src = `data:image/svg+xml,${encodeURIComponent(car)}`;
    await picture.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 270 });
    const pen = canvas.getContext('2d')!;
    const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: 'video/webm;codecs=vp8', videoBitsPerSecond: 160_000 });
    const parts: Blob[] = [];
    recorder.ondataavailable = ({ data }) => parts.push(data);
    const began = performance.now();
    const drawing = setInterval(() => {
      const turn = Math.cos(((performance.now() - began) / 1000 / seconds) * 2 * Math.PI);
      pen.fillStyle = '#e9e4e5';
      pen.fillRect(0, 0, 480, 270);
      pen.fillStyle = '#cfc7ca';
      pen.beginPath();
      pen.ellipse(240, 215, 205, 30, 0, 0, 7);
      pen.fill();
      pen.setTransform(turn, 0, 0, 1, 240, 0);
      pen.drawImage(picture, -175, 62, 350, 160);
      pen.resetTransform();
    }, 50);
    recorder.start();
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
    clearInterval(drawing);
    const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
    recorder.stop();
    await stopped;
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())];
  },
  [svg(COUPE, [510, 232]), SECONDS] as const,
);
writeFileSync(`${FOLDER}/turntable.webm`, Buffer.from(film));
await browser.close();
