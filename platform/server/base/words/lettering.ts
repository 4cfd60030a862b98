// Words as curves: they look the same on every device and on paper, and their width is known before they are drawn.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { create, type Font } from 'fontkit';

export type Face = 'sans' | 'label' | 'serif' | 'strong' | 'italic' | 'display';

const SUBSETS = ['latin', 'latin-ext', 'cyrillic', 'greek', 'vietnamese'];
const FACES: Record<Face, { family: string; style: string; weight: number }> = {
  sans: { family: 'inter', style: 'wght-normal', weight: 600 },
  label: { family: 'inter', style: 'wght-normal', weight: 400 },
  serif: { family: 'source-serif-4', style: 'wght-normal', weight: 400 },
  strong: { family: 'source-serif-4', style: 'wght-normal', weight: 600 },
  italic: { family: 'source-serif-4', style: 'wght-italic', weight: 400 },
  display: { family: 'playfair-display', style: 'wght-normal', weight: 600 },
};

/** For what none of them knows: Chinese and Japanese, Korean, Arabic, Hebrew, Thai, Hindi, Georgian, Armenian. Each lies in many files, whose list says what is in which. */
const OTHER_SCRIPTS = [
  ...['noto-sans-sc', 'noto-sans-kr', 'noto-sans-arabic', 'noto-sans-hebrew'],
  ...['noto-sans-thai', 'noto-sans-devanagari', 'noto-sans-georgian', 'noto-sans-armenian'],
];

const load = createRequire(import.meta.url);
const folderOf = (family: string): string => dirname(load.resolve(`@fontsource-variable/${family}/package.json`));

const FROM_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}]/u;
/** In which order letters stand where some are read from the right. Few words need it, so it is loaded with the first of them. */
interface Order {
  getEmbeddingLevels(text: string): { levels: Uint8Array };
  getReorderedIndices(text: string, embedding: object): number[];
  getMirroredCharacter(letter: string): string | null;
}
let order: Order | undefined;
const opened = new Map<string, Font | undefined>();

/** Not every family has every alphabet. */
function fontOf({ family, style, weight }: (typeof FACES)[Face], subset: string): Font | undefined {
  const file = `${family}-${subset}-${style}.woff2`;
  const name = `${file} ${weight}`;
  if (!opened.has(name)) {
    try {
      const font = create(readFileSync(join(folderOf(family), 'files', file))) as Font;
      opened.set(name, font.getVariation({ wght: weight }));
    } catch {
      opened.set(name, undefined);
    }
  }
  return opened.get(name);
}

type Part = [from: number, to: number, subset: string];
const parts = new Map<string, Part[]>();

/** Which letters lie in which of a family's files. */
function partsOf(family: string): Part[] {
  const known = parts.get(family);
  if (known) return known;
  const ranges = JSON.parse(readFileSync(join(folderOf(family), 'unicode.json'), 'utf8')) as Record<string, string>;
  const read = Object.entries(ranges).flatMap(([subset, list]) =>
    list.split(',').map((range): Part => {
      const [from = '', to = from] = range.trim().slice(2).split('-');
      return [Number.parseInt(from, 16), Number.parseInt(to, 16), subset.replace(/\W/g, '')];
    }),
  );
  parts.set(family, read);
  return read;
}

function fontOfOtherScript(code: number, weight: number): Font | undefined {
  for (const family of OTHER_SCRIPTS) {
    const [, , subset] = partsOf(family).find(([from, to]) => from <= code && code <= to) ?? [];
    const font = subset ? fontOf({ family, style: 'wght-normal', weight }, subset) : undefined;
    if (font?.hasGlyphForCodePoint(code)) return font;
  }
  return undefined;
}

function fontFor(letter: string, face: Face): Font {
  const code = letter.codePointAt(0)!;
  for (const look of [FACES[face], FACES.serif, FACES.sans])
    for (const subset of SUBSETS) {
      const font = fontOf(look, subset);
      if (font?.hasGlyphForCodePoint(code)) return font;
    }
  return fontOfOtherScript(code, FACES[face].weight) ?? fontOf(FACES[face], 'latin')!;
}

interface Run {
  font: Font;
  /** As it is read. */
  text: string;
  isFromRight: boolean;
}

/** The letters as they stand from left to right. */
function standing(text: string): { letter: string; isFromRight: boolean }[] {
  if (!FROM_RIGHT.test(text)) return Array.from(text, (letter) => ({ letter, isFromRight: false }));
  order ??= (load('bidi-js') as () => Order)();
  const embedding = order.getEmbeddingLevels(text);
  return order.getReorderedIndices(text, embedding).flatMap((place) => {
    // The second half of a letter comes with the first.
    if (/[\uDC00-\uDFFF]/.test(text[place]!)) return [];
    const letter = String.fromCodePoint(text.codePointAt(place)!);
    const isFromRight = embedding.levels[place]! % 2 === 1;
    return { letter: (isFromRight && order!.getMirroredCharacter(letter)) || letter, isFromRight };
  });
}

/** What stands beside each other in one typeface and direction. */
function runsOf(text: string, face: Face): Run[] {
  const runs: Run[] = [];
  for (const { letter, isFromRight } of standing(text)) {
    const last = runs.at(-1);
    const font = letter === ' ' && last ? last.font : fontFor(letter, face);
    if (last?.font === font && last.isFromRight === isFromRight) last.text = isFromRight ? letter + last.text : last.text + letter;
    else runs.push({ font, text: letter, isFromRight });
  }
  return runs;
}

interface Letter {
  /** Marks stand above and below their letters. */
  at: [x: number, y: number];
  commands: { command: string; args: number[] }[];
  scale: number;
  from: number;
  width: number;
}

function lettersOf(text: string, face: Face, size: number, spacing: number): { letters: Letter[]; width: number } {
  const letters: Letter[] = [];
  let along = 0;
  for (const { font, text: run, isFromRight } of runsOf(text, face)) {
    const scale = size / font.unitsPerEm;
    const direction = isFromRight ? 'rtl' : 'ltr';
    // Arabic and Hindi letters are joined.
    const isJoined = isFromRight || /\p{Script=Devanagari}/u.test(run);
    const { glyphs, positions } = font.layout(run, ['lnum', 'kern', 'liga'], undefined, undefined, direction);
    glyphs.forEach((glyph, index) => {
      const { xAdvance, xOffset, yOffset } = positions[index]!;
      const width = xAdvance * scale;
      letters.push({ at: [xOffset, yOffset], commands: glyph.path.commands, scale, from: along, width });
      along += width + (isJoined ? 0 : spacing);
    });
  }
  return { letters, width: Math.max(0, along - spacing) };
}

const SIGNS: Record<string, string> = { moveTo: 'M', lineTo: 'L', quadraticCurveTo: 'Q', bezierCurveTo: 'C', closePath: 'Z' };
type Place = (x: number, y: number) => readonly [number, number];

const drawn = ({ commands, at }: Letter, place: Place): string =>
  commands
    .map(({ command, args }) => {
      const points: string[] = [];
      for (let index = 0; index < args.length; index += 2)
        points.push(
          place(args[index]! + at[0], args[index + 1]! + at[1])
            .map((value) => Math.round(value * 100) / 100)
            .join(' '),
        );
      return SIGNS[command] + points.join(' ');
    })
    .join('');

/** On a line that begins at 0 0. */
export function straight(text: string, face: Face, size: number, spacing = 0): { width: number; path: string } {
  const { letters, width } = lettersOf(text, face, size, spacing);
  const path = letters.map((letter) => drawn(letter, (x, y) => [letter.from + x * letter.scale, -y * letter.scale])).join('');
  return { width, path };
}

/** Whole curves, since a PDF has no quadratic ones. */
function pdfCurve(from: readonly number[], [cx = 0, cy = 0, x = 0, y = 0]: readonly number[]): number[] {
  const towards = (end: number, control: number): number => end + (2 * (control - end)) / 3;
  return [towards(from[0]!, cx), towards(from[1]!, cy), towards(x, cx), towards(y, cy), x, y];
}

const PDF_SIGNS: Record<string, string> = { moveTo: 'm', lineTo: 'l', quadraticCurveTo: 'c', bezierCurveTo: 'c', closePath: 'h' };

/** The same in the words of a PDF, where up is more: for letters that its own typefaces lack. */
export function pdfCurves(text: string, face: Face, size: number, x: number, y: number): string {
  const { letters } = lettersOf(text, face, size, 0);
  const steps = letters.flatMap(({ commands, at, scale, from }) => {
    let last = [0, 0];
    return commands.map(({ command, args }) => {
      const points = args.map((value, index) => (index % 2 ? y + (value + at[1]) * scale : x + from + (value + at[0]) * scale));
      const all = command === 'quadraticCurveTo' ? pdfCurve(last, points) : points;
      if (points.length) last = points.slice(-2);
      return `${all.map((value) => value.toFixed(2)).join(' ')} ${PDF_SIGNS[command]}`.trim();
    });
  });
  return `${steps.join(' ')} f`;
}

/** Around a whole circle. */
export function around(text: string, x: number, y: number, radius: number, size: number): string {
  const { letters, width: length } = lettersOf(text, 'sans', size, 1);
  const extra = (2 * Math.PI * radius - length) / letters.length;
  return letters
    .map((letter, index) => {
      const { scale, from, width } = letter;
      const angle = (from + width / 2 + extra * index) / radius - Math.PI / 2;
      const [cos, sin] = [-Math.sin(angle), Math.cos(angle)];
      return drawn(letter, (px, py) => {
        const [u, v] = [px * scale - width / 2, -py * scale];
        return [x + radius * Math.cos(angle) + u * cos - v * sin, y + radius * Math.sin(angle) + u * sin + v * cos];
      });
    })
    .join('');
}

interface Line {
  x: number;
  y: number;
  size: number;
  face?: Face;
  fill: string;
  spacing?: number;
  /** The width it has; longer words are written smaller. */
  most?: number;
  anchor?: 'start' | 'middle' | 'end';
}

/** A line of words in its place, which it never leaves. */
export function written(
  text: string,
  { x, y, size, face = 'serif', fill, spacing = 0, most = Number.POSITIVE_INFINITY, anchor = 'middle' }: Line,
): string {
  if (!text) return '';
  const { width, path } = straight(text, face, size, spacing);
  const scale = Math.min(1, most / width);
  const left = x - width * scale * { start: 0, middle: 0.5, end: 1 }[anchor];
  // Smaller words stay in the middle of their line's height.
  const base = y - (size * (1 - scale)) / 3;
  return `<path transform="translate(${left.toFixed(1)} ${base.toFixed(1)}) scale(${scale.toFixed(3)})" fill="${fill}" d="${path}"/>`;
}
