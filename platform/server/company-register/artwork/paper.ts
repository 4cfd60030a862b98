// The register's certificate paper: a lathe-work frame in white line, a tinted rose under the words, a field for the figure that
// matters, and a wafer seal. Every letter is a curve, so that it needs no typeface.

import { around, straight, written } from '../../base/words/lettering.ts';
import { aroundField, even, type Field, lace, rose, scalloped, smooth, sprig, star, waved } from './lathe.ts';

/** A landscape A4 page. */
export const WIDTH = 1414;
export const HEIGHT = 1000;
const EDGE = 30;
const BAND = 44;
const INNER = EDGE + BAND;
const KNOT = 50;
const SEAL = { x: 208, y: 808, radius: 79 };

export interface Look {
  ink: string;
  /** Beside the ink, in the rose and around the field. */
  second: string;
  paper: string;
  /** Towards the paper's edges. */
  shade: string;
}
export const LOOKS = {
  night: { ink: '#2f3347', second: '#a58a4c', paper: '#fefdf9', shade: '#f1ede2' },
  wine: { ink: '#7a1528', second: '#b08a3e', paper: '#fefcf7', shade: '#f7efe2' },
  sea: { ink: '#1d3f6e', second: '#3f86a8', paper: '#fbfdff', shade: '#e6eef7' },
  gold: { ink: '#7c5a10', second: '#b9902f', paper: '#fffdf5', shade: '#f7ecce' },
  slate: { ink: '#41464f', second: '#8a929e', paper: '#fdfdfc', shade: '#ecedee' },
  forest: { ink: '#175238', second: '#a8913a', paper: '#fcfdf8', shade: '#eef4e6' },
} satisfies Record<string, Look>;

/** A colour on its way to another one. */
export function mixed(colour: string, other: string, share: number): string {
  const part = (of: string, place: number): number => Number.parseInt(of.slice(1 + 2 * place, 3 + 2 * place), 16);
  const mix = (place: number): number => Math.round(part(colour, place) * (1 - share) + part(other, place) * share);
  return `#${[0, 1, 2].map((place) => mix(place).toString(16).padStart(2, '0')).join('')}`;
}

export interface Paper {
  look: Look;
  /** In letters too small to be copied, along the frame. */
  micro: string;
  /** Around the seal; without them there is none. */
  seal?: { words: string; emblem: 'star' | 'sprig' };
  field?: Field;
  /** The columns of a table to be filled in by hand. */
  columns?: readonly string[];
}

function seal({ words, emblem }: NonNullable<Paper['seal']>, { ink, paper }: Look): string {
  const { x, y, radius } = SEAL;
  const [deep, light] = [mixed(ink, '#000000', 0.4), mixed(ink, '#ffffff', 0.3)];
  const rim = smooth(
    Array.from({ length: 48 * 6 }, (_, index) => {
      const angle = (index / (48 * 6)) * 2 * Math.PI;
      const reach = radius * (1 + 0.022 * Math.cos(48 * angle));
      return [x + reach * Math.cos(angle), y + reach * Math.sin(angle)];
    }),
    true,
  );
  const drawnSprig = (): string => {
    const leaves = sprig(x, y + radius * 0.02, radius * 0.42);
    return `<circle cx="${x}" cy="${y}" r="${radius * 0.52}" fill="${ink}"/><path d="${leaves.stem}" stroke="${paper}" stroke-width="1.6" stroke-linecap="round"/><path d="${leaves.light}" fill="${paper}"/><path d="${leaves.dark}" fill="${paper}" opacity=".66"/>`;
  };
  const drawnStar = (): string => {
    const [long, short] = [star(x, y, radius * 0.4, radius * 0.1), star(x, y, radius * 0.27, radius * 0.1, Math.PI / 4)];
    return `<path d="${short.light}" fill="${paper}" opacity=".8"/><path d="${short.dark}" fill="${paper}" opacity=".45"/><path d="${long.light}" fill="${paper}"/><path d="${long.dark}" fill="${paper}" opacity=".62"/>`;
  };
  return `<defs><radialGradient id="wax" cx=".36" cy=".28" r=".85"><stop stop-color="${light}"/><stop offset=".5" stop-color="${ink}"/><stop offset="1" stop-color="${deep}"/></radialGradient></defs>
<path d="${rim}" transform="translate(0 2.5)" fill="${deep}" opacity=".22"/><path d="${rim}" fill="url(#wax)"/>
<g fill="none" stroke="${paper}"><path d="${rose({ x, y, inner: even(radius * 0.87), outer: even(radius * 0.965), waves: 48, strands: 4, fine: 6 })}" stroke-width=".55" opacity=".8"/>
<circle cx="${x}" cy="${y}" r="${radius * 0.85}"/><circle cx="${x}" cy="${y}" r="${radius * 0.63}"/>
<path d="${rose({ x, y, inner: waved(radius * 0.3, radius * 0.04, 8), outer: even(radius * 0.61), waves: 16, strands: 12, fine: 9 })}" stroke-width=".4" opacity=".55"/></g>
<path d="${around(words, x, y, radius * 0.695, radius * 0.125)}" fill="${paper}"/>
${emblem === 'sprig' ? drawnSprig() : drawnStar()}`;
}

function table(columns: readonly string[], { ink, paper }: Look): string {
  const [left, top, width, head, row, rows] = [127, 318, 1160, 40, 47, 11];
  const column = width / columns.length;
  const names = columns.map((name, index) =>
    written(name, { x: left + column * index + 14, y: top + 26, size: 15, face: 'sans', fill: paper, anchor: 'start', most: column - 20 }),
  );
  const lying = Array.from({ length: rows - 1 }, (_, index) => `M${left} ${top + head + row * (index + 1)}h${width}`).join('');
  const standing = columns
    .slice(1)
    .map((_, index) => `M${left + column * (index + 1)} ${top + head}v${row * rows}`)
    .join('');
  return `<rect x="${left}" y="${top}" width="${width}" height="${head + row * rows}" fill="${paper}" fill-opacity=".72" stroke="${ink}" stroke-width="1.2"/><rect x="${left}" y="${top}" width="${width}" height="${head}" fill="${ink}"/>${names.join('')}<path d="${lying}${standing}" fill="none" stroke="${ink}" stroke-width=".7" opacity=".5"/>`;
}

function frame({ ink, paper }: Look, micro: string): string {
  const laced = (length: number): string => {
    const scallop = length / Math.round(length / 30);
    return `<path d="${lace(length, BAND - 9, scallop, 6, 2)}" stroke-width=".8"/><path d="${lace(length, BAND - 22, scallop, 4, 1)}" stroke-width=".7" transform="translate(0 6.5)" opacity=".8"/>`;
  };
  const knots = [52, WIDTH - 52].flatMap((x) => [52, HEIGHT - 52].map((y) => `<use href="#knot" x="${x}" y="${y}"/>`)).join('');
  const phrase = straight(micro, 'sans', 4.4, 0.9);
  const line = (x: number, y: number, length: number, turn: number): string => {
    const count = Math.max(1, Math.floor(length / phrase.width));
    const words = Array.from({ length: count }, (_, index) => `<use href="#micro" x="${((index * length) / count).toFixed(1)}"/>`);
    return `<g transform="translate(${x} ${y}) rotate(${turn})">${words.join('')}</g>`;
  };
  const within = INNER + 17;
  const rect = (inset: number, breadth: number): string =>
    `<rect x="${inset}" y="${inset}" width="${WIDTH - 2 * inset}" height="${HEIGHT - 2 * inset}" stroke-width="${breadth}"/>`;
  return `<defs><g id="lying">${laced(WIDTH - 2 * INNER)}</g><g id="standing">${laced(HEIGHT - 2 * INNER)}</g><path id="micro" d="${phrase.path}"/>
<g id="knot"><circle r="${KNOT - 8}" fill="${paper}"/><circle r="${KNOT - 11}" fill="${ink}"/><g fill="none" stroke="${paper}"><path d="${rose({ x: 0, y: 0, inner: waved(15, 3, 8), outer: scalloped(34, 5, 16), waves: 24, strands: 7 })}" stroke-width=".65"/><path d="${rose({ x: 0, y: 0, inner: even(3), outer: waved(13, 2, 8), waves: 8, strands: 6, fine: 10 })}" stroke-width=".6"/></g><circle r="${KNOT - 11}" fill="none" stroke="${ink}" stroke-width="1.4"/></g></defs>
<path fill="${ink}" fill-rule="evenodd" d="M${EDGE} ${EDGE}H${WIDTH - EDGE}V${HEIGHT - EDGE}H${EDGE}ZM${INNER} ${INNER}V${HEIGHT - INNER}H${WIDTH - INNER}V${INNER}Z"/>
<g fill="none" stroke="${paper}"><use href="#lying" x="${INNER}" y="${EDGE + 4.5}"/><use href="#lying" x="${INNER}" y="${HEIGHT - INNER + 4.5}"/><use href="#standing" transform="translate(${INNER - 4.5} ${INNER}) rotate(90)"/><use href="#standing" transform="translate(${WIDTH - EDGE - 4.5} ${INNER}) rotate(90)"/></g>
<g fill="none" stroke="${ink}">${rect(EDGE - 5, 1)}${rect(INNER + 6, 1.6)}${rect(within + 2, 0.6)}</g>${knots}
<g fill="${ink}" opacity=".85">${line(within + 26, within - 2.4, WIDTH - 2 * within - 52, 0)}${line(within + 26, HEIGHT - within + 5.8, WIDTH - 2 * within - 52, 0)}${line(within - 2.4, HEIGHT - within - 26, HEIGHT - 2 * within - 52, -90)}${line(WIDTH - within + 2.4, within + 26, HEIGHT - 2 * within - 52, 90)}</g>`;
}

function plate(field: Field, { ink, second, paper }: Look): string {
  const { x, y, half, radius } = field;
  const edge = `<rect x="${x - half - radius}" y="${y - radius}" width="${2 * (half + radius)}" height="${2 * radius}" rx="${radius}"`;
  return `${edge} fill="${paper}"/><g fill="none" stroke="${ink}">
<path d="${aroundField(field, { inner: even(2), outer: scalloped(27, 9, 54), waves: 108, strands: 5 })}" stroke-width=".6"/>
<path d="${aroundField(field, { inner: even(3), outer: waved(13, 2, 54), waves: 54, strands: 6, fine: 8 })}" stroke="${second}" stroke-width=".7"/></g>
${edge} fill="none" stroke="${ink}" stroke-width="1.3"/>`;
}

/** `words` are drawn on it last. */
export function certificatePaper({ look, micro, seal: stamp, field, columns }: Paper, words = ''): string {
  const { ink, second, paper, shade } = look;
  const tint = mixed(ink, '#ffffff', 0.32);
  const middle = WIDTH / 2;
  // Rings of lathe work, each paler than the frame by far.
  const rings = [
    { inner: even(-9), outer: waved(124, 9, 16), waves: 32, strands: 9, fine: 9 },
    { inner: waved(114, 9, 16), outer: waved(242, 13, 16, Math.PI), waves: 48, strands: 10 },
    { inner: waved(227, 13, 16, Math.PI), outer: scalloped(372, 30, 32), waves: 64, strands: 12 },
  ].map((ring) => `<path d="${rose({ x: middle, y: 496, wide: 1.42, ...ring })}"/>`);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}">
<defs><radialGradient id="paper" cx=".5" cy=".46" r=".75"><stop stop-color="${paper}"/><stop offset=".55" stop-color="${paper}"/><stop offset="1" stop-color="${shade}"/></radialGradient>
<linearGradient id="iris" gradientUnits="userSpaceOnUse" x1="150" x2="1264"><stop stop-color="${tint}"/><stop offset=".5" stop-color="${second}"/><stop offset="1" stop-color="${tint}"/></linearGradient></defs>
<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#paper)"/>
<g fill="none" stroke="url(#iris)" stroke-width=".8" opacity=".3">${rings.join('')}</g>
${frame(look, micro)}
${field ? plate(field, look) : ''}${columns ? table(columns, look) : ''}${stamp ? seal(stamp, look) : ''}${words}
</svg>`;
}
