// Other programs write marks and distances in ways that few mail programs read. A text is sent with those that it shows.
import { distance, sixDigits } from './tables.ts';

const COLOURED = '[style*="color"]';
/** Any but those of red, green and blue: newer websites write colours in ways of their own. */
const NEWER_COLOUR = /^(?!rgb).+\(/;
const MARKED = '[style*="background"]:not(td, th)';
const SPACED = ':is(p, div, h1, h2, h3, h4, h5, h6, ul, ol, blockquote)[style*="margin"]';

/** Writes the looks of a text's pasted words into its copy. */
export function sendPastedLooks(shown: HTMLElement, sent: HTMLElement): void {
  const coloured = shown.querySelectorAll(COLOURED);
  for (const [index, { style }] of [...sent.querySelectorAll<HTMLElement>(COLOURED)].entries()) {
    if (NEWER_COLOUR.test(style.color)) style.color = sixDigits(getComputedStyle(coloured[index]!).color);
  }
  const marked = shown.querySelectorAll(MARKED);
  for (const [index, { style }] of [...sent.querySelectorAll<HTMLElement>(MARKED)].entries()) {
    const { backgroundColor } = getComputedStyle(marked[index]!);
    style.removeProperty('background');
    if (backgroundColor !== 'rgba(0, 0, 0, 0)') style.backgroundColor = sixDigits(backgroundColor);
  }
  const spaced = shown.querySelectorAll(SPACED);
  for (const [index, { style }] of [...sent.querySelectorAll<HTMLElement>(SPACED)].entries()) {
    if (style.marginLeft !== 'auto') style.margin = distance(spaced[index]!, 'margin');
  }
}
