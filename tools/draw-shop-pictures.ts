// Draws what the example shop sells: thrown pots, each turned from its outline, in the light of one window. Run it after a change here:
// `node --import tsx tools/draw-shop-pictures.ts`.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import sharp from 'sharp';
import { OUTLINES } from '../platform/server/shops/models/outlines.ts';
import { requireChromium } from './chromium.ts';

const FOLDER = 'platform/server/shops/examples';

/** The same scattered numbers on every run. */
let seed = 11;
function some(least: number, most: number): number {
  seed = (seed * 16_807) % 2_147_483_647;
  return least + (seed / 2_147_483_647) * (most - least);
}
const many = (count: number, draw: (index: number) => string): string => Array.from({ length: count }, (_, index) => draw(index)).join('');

interface Glaze {
  light: string;
  colour: string;
  deep: string;
  inside: string;
}
const glaze = (light: string, colour: string, deep: string, inside: string): Glaze => ({ light, colour, deep, inside });
const GLAZES = {
  oat: glaze('#fbf7ef', '#e9e2d6', '#b9ad9d', '#6d645b'),
  dusk: glaze('#8ea2b5', '#5f7488', '#33424f', '#27323c'),
  burgundy: glaze('#b0596a', '#8a2137', '#4d0c18', '#3a0a14'),
  sage: glaze('#c3cbb8', '#98a58c', '#5f6c57', '#465040'),
  honey: glaze('#e2b768', '#c08a35', '#7a5317', '#573a10'),
  ink: glaze('#5b5e70', '#33364a', '#161827', '#10111b'),
  teal: glaze('#77aaa5', '#3c7f7b', '#1b4a48', '#123433'),
  rust: glaze('#e0a07a', '#bf6a41', '#7b3a1c', '#562814'),
  rose: glaze('#e2b4ac', '#c98a82', '#8c524c', '#5f3733'),
  moss: glaze('#9aa874', '#6b7d45', '#3d4a22', '#2c3618'),
} as const;
type GlazeName = keyof typeof GLAZES;
const CLAY = glaze('#e9c3a0', '#cf9f78', '#93643f', '#6b472c');

interface Pot {
  outline: keyof typeof OUTLINES;
  glaze: GlazeName;
  /** The middle of its foot, and its height. */
  x: number;
  y: number;
  high: number;
  /** How much of it is left unglazed from below. */
  bare?: number;
  handle?: 'left' | 'right';
  branch?: boolean;
}

/** A smooth line through all points. */
function smooth(points: [number, number][]): string {
  return points
    .slice(0, -1)
    .map(([x, y], index) => {
      const before = points[index - 1] ?? [x, y];
      const next = points[index + 1]!;
      const after = points[index + 2] ?? next;
      const from = [x + (next[0] - before[0]) / 6, y + (next[1] - before[1]) / 6];
      const to = [next[0] - (after[0] - x) / 6, next[1] - (after[1] - y) / 6];
      return `C${[...from, ...to, ...next].map((value) => value.toFixed(1)).join(' ')}`;
    })
    .join('');
}

let made = 0;
const side = (id: string, { light, colour, deep }: Glaze): string =>
  `<linearGradient id="${id}"><stop offset="0" stop-color="${deep}"/><stop offset=".13" stop-color="${colour}"/><stop offset=".34" stop-color="${light}"/><stop offset=".58" stop-color="${colour}"/><stop offset="1" stop-color="${deep}"/></linearGradient>`;

function leaves(x: number, y: number, high: number, lean: number): string {
  const tip = [x + lean * high, y - high];
  const stem = `<path d="M${x} ${y}Q${x + lean * high * 0.2} ${y - high * 0.6} ${tip[0]} ${tip[1]}" fill="none" stroke="#6b7357" stroke-width="${high * 0.012}"/>`;
  return (
    stem +
    many(11, (index) => {
      const along = 0.3 + index * 0.068;
      const px = x + lean * high * along * along;
      const py = y - high * along;
      const size = high * (0.17 - index * 0.008);
      const turn = (index % 2 ? 1 : -1) * (58 - index * 2) + lean * 50;
      const shade = ['#8b9a76', '#758663', '#9eac88', '#6f7f5b'][index % 4];
      return `<path d="M0 0C${size * 0.24} ${-size * 0.3} ${size * 0.2} ${-size * 0.8} 0 ${-size}C${-size * 0.2} ${-size * 0.8} ${-size * 0.24} ${-size * 0.3} 0 0Z" fill="${shade}" transform="translate(${px.toFixed(1)} ${py.toFixed(1)}) rotate(${turn.toFixed(1)})"/>`;
    })
  );
}

function pot({ outline, glaze: name, x, y, high, bare = 0.24, handle, branch }: Pot): string {
  const id = `p${made++}`;
  const look = GLAZES[name];
  const points = OUTLINES[outline].map(([height, radius]): [number, number] => [radius * high, y - height * high]);
  const [foot, rim] = [points[0]!, points.at(-1)!];
  const widest = Math.max(...points.map(([radius]) => radius));
  const right = smooth(points.map(([radius, at]) => [x + radius, at]));
  const left = smooth(points.toReversed().map(([radius, at]) => [x - radius, at]));
  const flat = 0.17;
  const body = `M${x + foot[0]} ${foot[1]}${right}L${x - rim[0]} ${rim[1]}${left}A${foot[0]} ${foot[0] * flat} 0 0 0 ${x + foot[0]} ${foot[1]}Z`;
  const edge = y - bare * high;
  const far = widest * 1.1;
  const band = high * 0.011;
  const turn = handle === 'left' ? -1 : 1;
  const at = (part: number): [number, number] => {
    const index = points.findIndex(([, height]) => height <= y - part * high);
    return [x + turn * points[index]![0] * 0.9, y - part * high];
  };
  const [top, low] = [at(0.9), at(0.42)];
  const reach = turn * high * 0.34;
  const grip = (width: number, colour: string): string =>
    `<path d="M${top[0]} ${top[1]}C${top[0] + reach * 1.1} ${top[1] - high * 0.06} ${low[0] + reach * 0.9} ${low[1] - high * 0.02} ${low[0]} ${low[1]}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`;
  return `<defs>${side(id, look)}${side(`${id}c`, CLAY)}<clipPath id="${id}b"><path d="${body}"/></clipPath></defs>
    <ellipse cx="${x + widest * 0.35}" cy="${y + foot[0] * 0.05}" rx="${widest * 1.15}" ry="${Math.max(widest * 0.13, 8)}" fill="#3a1c14" opacity=".36" filter="url(#soft)"/>
    ${branch ? leaves(x - rim[0] * 0.2, rim[1] + high * 0.05, high * 0.62, -0.32) + leaves(x + rim[0] * 0.2, rim[1] + high * 0.05, high * 0.56, 0.42) : ''}
    ${handle ? `${grip(high * 0.082, look.deep)}${grip(high * 0.06, look.colour)}<g transform="translate(0 ${-high * 0.012})">${grip(high * 0.014, look.light)}</g>` : ''}
    <path d="${body}" fill="url(#${id})"/>
    <g clip-path="url(#${id}b)">
      <path d="M${x - far} ${edge}Q${x} ${edge + far * 0.2} ${x + far} ${edge}V${y + high * 0.2}H${x - far}Z" fill="url(#${id}c)"/>
      <path d="M${x - far} ${edge}Q${x} ${edge + far * 0.2} ${x + far} ${edge}" fill="none" stroke="${look.deep}" stroke-opacity=".45" stroke-width="${band}"/>
      ${many(70, () => `<circle cx="${some(x - widest, x + widest).toFixed(1)}" cy="${some(y - high, edge + far * 0.06).toFixed(1)}" r="${some(high * 0.0018, high * 0.0062).toFixed(2)}" fill="${name === 'oat' ? '#5a4a3e' : look.deep}" opacity="${some(0.25, 0.75).toFixed(2)}"/>`)}
      <ellipse cx="${x - widest * 0.42}" cy="${y - high * 0.62}" rx="${widest * 0.1}" ry="${high * 0.24}" fill="#fff" opacity=".26" filter="url(#soft)"/>
      ${many(5, (index) => `<path d="M${x - far} ${y - high * (0.34 + index * 0.12)}q${far} ${far * 0.2} ${far * 2} 0" fill="none" stroke="#fff" stroke-opacity=".05" stroke-width="${band}"/>`)}
    </g>
    <ellipse cx="${x}" cy="${rim[1]}" rx="${rim[0]}" ry="${rim[0] * flat}" fill="${look.light}"/>
    <ellipse cx="${x}" cy="${rim[1] + rim[0] * 0.012}" rx="${rim[0] * 0.94}" ry="${rim[0] * flat * 0.86}" fill="${look.inside}"/>
    <path d="M${x - rim[0] * 0.94} ${rim[1]}A${rim[0] * 0.94} ${rim[0] * flat * 0.86} 0 0 0 ${x + rim[0] * 0.94} ${rim[1]}A${rim[0] * 0.94} ${rim[0] * flat * 0.5} 0 0 1 ${x - rim[0] * 0.94} ${rim[1]}Z" fill="${look.colour}" opacity=".55"/>`;
}

type Room = readonly [wall: string, wallFar: string, table: string, tableNear: string];
const ROOMS = {
  warm: ['#f0dfd2', '#e2c9b8', '#d6b7a4', '#e3cabb'],
  cool: ['#e4e9ec', '#cfd7dc', '#c0cad0', '#dbe1e4'],
  green: ['#e6eadd', '#d2d9c4', '#c2cbb2', '#dbe1cf'],
  rose: ['#f3e3e2', '#e4cbc9', '#d4b4b1', '#e8d2d0'],
  stone: ['#ece8e3', '#dad4cc', '#c7bfb5', '#e0dad2'],
} satisfies Record<string, Room>;

function scene(width: number, height: number, room: keyof typeof ROOMS, ground: number, pots: Pot[], beams = true): string {
  const [wall, wallFar, table, tableNear] = ROOMS[room];
  const light = height * 0.5;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"><defs>
    <linearGradient id="wall" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${wall}"/><stop offset="1" stop-color="${wallFar}"/></linearGradient>
    <linearGradient id="table" x2="0" y2="1"><stop offset="0" stop-color="${table}"/><stop offset="1" stop-color="${tableNear}"/></linearGradient>
    <filter id="soft" x="-60%" y="-120%" width="220%" height="340%"><feGaussianBlur stdDeviation="${height * 0.014}"/></filter>
    <filter id="beam" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="${height * 0.008}"/></filter></defs>
    <rect width="${width}" height="${height}" fill="url(#wall)"/>
    ${beams ? `<g fill="#fff" filter="url(#beam)">${[0.14, 0.36].map((at, index) => `<path opacity="${0.3 - index * 0.08}" d="M${width * at + light} -20h${height * 0.24}L${width * at - light * 0.5 + height * 0.24} ${ground}h${-height * 0.24}Z"/>`).join('')}</g>` : ''}
    <rect y="${ground}" width="${width}" height="${height - ground}" fill="url(#table)"/><rect y="${ground}" width="${width}" height="${height * 0.004}" fill="#fff" opacity=".35"/>
    ${pots.map(pot).join('')}</svg>`;
}

const one = (outline: Pot['outline'], name: GlazeName, room: keyof typeof ROOMS, more: Partial<Pot> = {}): string =>
  scene(1000, 1000, room, 700, [{ outline, glaze: name, x: 500, y: 820, high: 600, ...more }]);
const low = { high: 250, y: 760 };

const PICTURES: Record<string, () => string> = {
  'stoneware-on-the-sill': () =>
    scene(2400, 1200, 'warm', 840, [
      { outline: 'tall', glaze: 'oat', x: 1665, y: 980, high: 590, branch: true },
      { outline: 'round', glaze: 'burgundy', x: 2010, y: 1000, high: 440 },
      { outline: 'jug', glaze: 'dusk', x: 1370, y: 1040, high: 420, handle: 'right' },
      { outline: 'bowl', glaze: 'oat', x: 2200, y: 1075, high: 150, bare: 0.2 },
      { outline: 'cup', glaze: 'rust', x: 1800, y: 1090, high: 190 },
    ]),
  'workshop-shelf': () =>
    scene(2400, 1000, 'stone', 700, [
      { outline: 'bottle', glaze: 'sage', x: 260, y: 830, high: 500 },
      { outline: 'jar', glaze: 'honey', x: 540, y: 850, high: 330 },
      { outline: 'moon', glaze: 'oat', x: 900, y: 840, high: 480 },
      { outline: 'cup', glaze: 'ink', x: 1230, y: 870, high: 200 },
      { outline: 'cup', glaze: 'teal', x: 1420, y: 880, high: 190 },
      { outline: 'jug', glaze: 'rose', x: 1700, y: 850, high: 420, handle: 'right' },
      { outline: 'tall', glaze: 'ink', x: 2060, y: 830, high: 560 },
      { outline: 'bowl', glaze: 'burgundy', x: 2230, y: 900, high: 130 },
    ]),
  'moon-jar': () => one('moon', 'oat', 'warm'),
  'jug-dusk-blue': () => one('jug', 'dusk', 'cool', { handle: 'right', x: 470 }),
  'bowl-burgundy': () => one('bowl', 'burgundy', 'rose', { ...low, high: 330, y: 790 }),
  'bottle-sage': () => one('bottle', 'sage', 'green', { high: 680 }),
  'cups-at-noon': () =>
    scene(1000, 1000, 'warm', 640, [
      { outline: 'cup', glaze: 'oat', x: 330, y: 760, high: 300 },
      { outline: 'cup', glaze: 'rust', x: 650, y: 810, high: 310 },
    ]),
  'vase-with-eucalyptus': () => one('tall', 'ink', 'stone', { high: 500, y: 850, branch: true }),
  'jar-honey': () => one('jar', 'honey', 'warm', { high: 560 }),
  'cup-and-saucer': () =>
    scene(1000, 1000, 'rose', 620, [
      { outline: 'dish', glaze: 'oat', x: 500, y: 830, high: 60, bare: 0 },
      { outline: 'cup', glaze: 'oat', x: 500, y: 800, high: 280, handle: 'right' },
    ]),
  'bowl-teal': () => one('bowl', 'teal', 'cool', { ...low, high: 300, y: 780 }),
  'beaker-midnight': () => one('cup', 'ink', 'stone', { high: 470, y: 800 }),
  'three-bottles': () =>
    scene(1000, 1000, 'warm', 700, [
      { outline: 'bottle', glaze: 'oat', x: 270, y: 800, high: 480 },
      { outline: 'bottle', glaze: 'rust', x: 510, y: 830, high: 580 },
      { outline: 'bottle', glaze: 'burgundy', x: 750, y: 800, high: 440 },
    ]),
  'pitcher-oat': () => one('jug', 'oat', 'green', { handle: 'right', x: 470, bare: 0.3 }),
  'round-vase-rust': () => one('round', 'rust', 'stone', { high: 500, y: 800 }),
  'soup-bowl': () => one('bowl', 'honey', 'stone', { ...low, high: 310, y: 780 }),
  'beaker-rose': () => one('cup', 'rose', 'rose', { high: 460, y: 800 }),
  'bottle-ink': () => one('bottle', 'ink', 'cool', { high: 660 }),
  'jug-honey': () => one('jug', 'honey', 'warm', { handle: 'right', x: 470 }),
  'round-vase-ink': () => one('round', 'ink', 'cool', { high: 500, y: 800 }),
  'dish-teal': () => one('dish', 'teal', 'stone', { high: 110, y: 720, bare: 0.12, x: 500 }),
  'jar-moss': () => one('jar', 'moss', 'green', { high: 560 }),
  'table-for-two': () =>
    scene(1000, 1000, 'stone', 560, [
      { outline: 'jug', glaze: 'dusk', x: 300, y: 690, high: 420, handle: 'left' },
      { outline: 'cup', glaze: 'ink', x: 560, y: 740, high: 200 },
      { outline: 'cup', glaze: 'ink', x: 770, y: 790, high: 210 },
      { outline: 'bowl', glaze: 'oat', x: 470, y: 900, high: 150 },
    ]),
};

mkdirSync(FOLDER, { recursive: true });
const browser = await chromium.launch({ executablePath: requireChromium() });
const page = await browser.newPage();
for (const [name, draw] of Object.entries(PICTURES)) {
  const markup = draw();
  const [, width, height] = /viewBox="0 0 (\d+) (\d+)"/.exec(markup)!;
  await page.setViewportSize({ width: Number(width), height: Number(height) });
  await page.setContent(`<style>* { margin: 0; } svg { display: block; }</style>${markup}`);
  const drawn = await page.screenshot();
  await sharp(drawn)
    .webp({ quality: 80 })
    .toFile(join(FOLDER, `${name}.webp`));
}
await browser.close();
