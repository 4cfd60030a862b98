// A message as pages of plain text, to be kept as a PDF. Measured in pixels on a page twice as large as A4 in points.
import { readsRightToLeft } from '#letter/rules/direction.ts';
import { type Address, addressLine } from '#page/drawing/format.ts';

export const PAGE = { width: 1190, height: 1684, margin: 90 };
const ROOM = PAGE.width - 2 * PAGE.margin;

const SUBJECT = { font: 'bold 40px Arial, sans-serif', lineHeight: 54 };
const HEAD = { font: '26px Arial, sans-serif', lineHeight: 34 };
const BODY = { font: '28px Arial, sans-serif', lineHeight: 38 };

interface PrintedMessage {
  subject?: string;
  from?: Address;
  to?: readonly Address[];
  cc?: readonly Address[];
  /** As the reader's device writes it. */
  date: string;
  text: string;
}
/** How wide a text is in a font. */
type Measure = (text: string, font: string) => number;

export type Mark = { y: number; text: string; font: string; isRight?: boolean } | { y: number; rule: true };

/** What stands on each page. */
export function messagePages({ subject, from, to, cc, date, text }: PrintedMessage, measure: Measure): Mark[][] {
  const pages: Mark[][] = [[]];
  let y = PAGE.margin;
  const write = (words: string, { font, lineHeight }: typeof BODY): void => {
    for (const paragraph of words.split('\n')) {
      const isRight = readsRightToLeft(paragraph) && { isRight: true };
      for (const line of brokenLines(paragraph, (part) => measure(part, font))) {
        if (y > PAGE.height - PAGE.margin) {
          pages.push([]);
          y = PAGE.margin;
        }
        if (line) pages.at(-1)!.push({ y, text: line, font, ...isRight });
        y += lineHeight;
      }
    }
  };
  write(subject || '(No subject)', SUBJECT);
  y += 10;
  for (const [label, people] of [
    ['From', from ? [from] : []],
    ['To', to],
    ['Cc', cc],
  ] as const) {
    const line = addressLine(people);
    if (line) write(`${label}: ${line}`, HEAD);
  }
  if (date) write(`Date: ${date}`, HEAD);
  y += 20;
  pages.at(-1)!.push({ y, rule: true });
  y += 40;
  write(text.trim() ? text : '(No content)', BODY);
  return pages;
}

/** Breaks a text between words; a word that is too long for any line goes on in the next one. */
export function brokenLines(text: string, measure: (text: string) => number): string[] {
  return text.split('\n').flatMap((paragraph) => {
    const lines: string[] = [];
    let line = '';
    for (const word of paragraph.split(/\s+/).filter(Boolean)) {
      const longer = line ? `${line} ${word}` : word;
      if (measure(longer) <= ROOM) {
        line = longer;
        continue;
      }
      if (line) lines.push(line);
      line = word;
      while (measure(line) > ROOM) {
        const letters = [...line];
        const fits = Math.max(1, mostThatFit(letters, measure));
        if (fits === letters.length) break;
        lines.push(letters.slice(0, fits).join(''));
        line = letters.slice(fits).join('');
      }
    }
    return [...lines, line];
  });
}

function mostThatFit(letters: readonly string[], measure: (text: string) => number): number {
  let fits = 0;
  let tooMany = letters.length;
  while (tooMany - fits > 1) {
    const middle = (fits + tooMany) >> 1;
    if (measure(letters.slice(0, middle).join('')) <= ROOM) fits = middle;
    else tooMany = middle;
  }
  return fits;
}

export const pdfName = (subject: string | undefined): string =>
  `${[...(subject || 'email').replace(/[^\p{L}\p{M}\p{N}._ -]/gu, '_')].slice(0, 120).join('')}.pdf`;
