// The letters that the typefaces built into every PDF reader know, and how wide they are. They are those of Western Europe.

/** From the blank to the tilde, in thousandths of their size. */
const REGULAR = widths(
  '278 278 355 556 556 889 667 191 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 278 278 584 584 584 556 1015 667 667 722 722 667 611 778 722 278 500 667 556 833 722 778 667 778 722 667 611 722 667 944 667 667 611 278 278 278 469 556 333 556 556 500 556 556 278 556 556 222 222 500 222 833 556 556 556 556 333 500 278 556 500 722 500 500 500 334 260 334 584',
);
const BOLD = widths(
  '278 333 474 556 556 889 722 238 333 333 389 584 278 333 278 278 556 556 556 556 556 556 556 556 556 556 333 333 584 584 584 611 975 722 722 722 722 667 611 778 722 278 556 722 611 833 722 778 667 778 722 667 611 722 667 944 667 667 611 333 278 333 584 556 333 556 611 556 611 556 333 611 611 278 278 556 278 889 611 611 611 611 389 556 333 611 556 778 556 556 500 389 280 389 584',
);
/** Signs that are no letter with a mark, and not as wide as a figure. */
const SIGNS = new Map(
  Object.entries({
    222: '‘’‚',
    278: '\u00A0\u202F·',
    333: '“”„‹›',
    350: '•',
    400: '°',
    549: '±',
    584: '×',
    611: 'øß',
    737: '©®',
    778: 'Ø',
    889: 'æ',
    944: 'œ',
    1000: '…—™ÆŒ',
  }).flatMap(([width, letters]) => [...letters].map((letter) => [letter, Number(width)] as const)),
);
/** What stands between 128 and 159. */
const MORE = '€ ‚ƒ„…†‡ˆ‰Š‹Œ Ž  ‘’“”•–—˜™š›œ žŸ';

function widths(all: string): number[] {
  return all.split(' ').map(Number);
}

/** The letter's number in these typefaces, or -1. */
function codeOf(letter: string): number {
  const code = letter.codePointAt(0)!;
  if ((code >= 32 && code < 127) || (code >= 160 && code < 256)) return code;
  if (/\s/.test(letter)) return 32;
  const place = MORE.indexOf(letter);
  return place < 0 ? -1 : 128 + place;
}

const isPlain = (text: string): boolean => /^[ -~]*$/.test(text);

/** True when these typefaces can write all of it. */
export const isWestern = (text: string): boolean => isPlain(text) || [...text.normalize()].every((letter) => codeOf(letter) >= 0);

/** How wide a text is at a size. */
export function lettersWidth(text: string, size: number, isBold = false): number {
  const known = isBold ? BOLD : REGULAR;
  let sum = 0;
  if (isPlain(text)) for (let place = 0; place < text.length; place += 1) sum += known[text.charCodeAt(place) - 32]!;
  else for (const letter of text.normalize()) sum += SIGNS.get(letter) ?? known[letter.normalize('NFD').charCodeAt(0) - 32] ?? 556;
  return (sum * size) / 1000;
}

const escaped = (letter: string): string => letter.replace(/[\\()]/g, '\\$&');

function said(letter: string): string {
  const code = codeOf(letter);
  if (code >= 0) return code < 127 ? escaped(String.fromCharCode(code)) : `\\${code.toString(8)}`;
  const plain = letter.normalize('NFD')[0]!;
  return plain === letter ? '?' : said(plain);
}

/** A text as a PDF says it. Letters that the typefaces lack stand without their marks, others as a question mark. */
export const pdfText = (text: string): string => `(${isPlain(text) ? escaped(text) : Array.from(text.normalize(), said).join('')})`;
