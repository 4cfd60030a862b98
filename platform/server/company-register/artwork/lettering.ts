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

const { resolve } = createRequire(import.meta.url);
const opened = new Map<string, Font | undefined>();

/** Not every family has every alphabet. */
function fontOf({ family, style, weight }: (typeof FACES)[Face], subset: string): Font | undefined {
  const file = `${family}-${subset}-${style}.woff2`;
  const name = `${file} ${weight}`;
  if (!opened.has(name)) {
    try {
      const folder = dirname(resolve(`@fontsource-variable/${family}/package.json`));
      const font = create(readFileSync(join(folder, 'files', file))) as Font;
      opened.set(name, font.getVariation({ wght: weight }));
    } catch {
      opened.set(name, undefined);
    }
  }
  return opened.get(name);
}

function fontFor(letter: string, face: Face): Font {
  const code = letter.codePointAt(0)!;
  for (const look of [FACES[face], FACES.serif, FACES.sans])
    for (const subset of SUBSETS) {
      const font = fontOf(look, subset);
      if (font?.hasGlyphForCodePoint(code)) return font;
    }
  return fontOf(FACES[face], 'latin')!;
}

interface Letter {
  commands: { command: string; args: number[] }[];
  scale: number;
  from: number;
  width: number;
}

function lettersOf(text: string, face: Face, size: number, spacing: number): { letters: Letter[]; width: number } {
  const runs: { font: Font; text: string }[] = [];
  for (const letter of text) {
    const last = runs.at(-1);
    const font = letter === ' ' && last ? last.font : fontFor(letter, face);
    if (last && last.font === font) last.text += letter;
    else runs.push({ font, text: letter });
  }
  const letters: Letter[] = [];
  let along = 0;
  for (const { font, text: run } of runs) {
    const scale = size / font.unitsPerEm;
    const { glyphs, positions } = font.layout(run, ['lnum', 'kern', 'liga']);
    glyphs.forEach((glyph, index) => {
      const width = positions[index]!.xAdvance * scale;
      letters.push({ commands: glyph.path.commands, scale, from: along, width });
      along += width + spacing;
    });
  }
  return { letters, width: Math.max(0, along - spacing) };
}

const SIGNS: Record<string, string> = { moveTo: 'M', lineTo: 'L', quadraticCurveTo: 'Q', bezierCurveTo: 'C', closePath: 'Z' };
type Place = (x: number, y: number) => readonly [number, number];

const drawn = ({ commands }: Letter, place: Place): string =>
  commands
    .map(({ command, args }) => {
      const points: string[] = [];
      for (let index = 0; index < args.length; index += 2)
        points.push(
          place(args[index]!, args[index + 1]!)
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

export interface Line {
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
