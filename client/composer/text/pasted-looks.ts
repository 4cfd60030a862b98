// Other programs write looks in ways that few mail programs read. A text is sent with those that it shows.
import { distance, sixDigits } from './tables.ts';

/** Any but those of red, green and blue: newer websites write colours in ways of their own. */
const NEWER_COLOUR = /^(?!rgb).+\(/;
const BLOCK = 'p, div, h1, h2, h3, h4, h5, h6, ul, ol, blockquote';
/** Those that mails may have, in shares of the letters' size. */
const LINE_HEIGHTS = [1, 1.15, 1.2, 1.35, 1.5, 1.75, 2];

/** What stood in the text before something was pasted. */
let own: ReadonlySet<Element> = new Set();
export function noteOwnElements(text: HTMLElement): void {
  own = new Set(text.querySelectorAll('*'));
}

/**
 * Firefox pastes the other program's sheet beside the words: it would change the whole page, and not travel. So what it says is written
 * to the words themselves, as the other browsers do.
 */
function writeOutSheet(element: HTMLStyleElement, text: HTMLElement): void {
  const pasted = [...text.querySelectorAll<HTMLElement>('*')].filter((part) => !own.has(part));
  // The last rule counts, and what stands at the words themselves before all.
  for (const rule of [...(element.sheet?.cssRules ?? [])].reverse()) {
    if (!(rule instanceof CSSStyleRule)) continue;
    for (const { style } of pasted.filter((part) => part.matches(rule.selectorText))) {
      for (const name of rule.style) if (!style.getPropertyValue(name)) style.setProperty(name, rule.style.getPropertyValue(name));
    }
  }
  element.remove();
}

/** What was just pasted into a text looks as it will arrive. */
export function tidyPastedLooks(text: HTMLElement): void {
  for (const element of text.querySelectorAll('style')) writeOutSheet(element, text);
  // A signature has finer ones.
  const parts = [...text.querySelectorAll<HTMLElement>('[style*="line-height"]:not([data-zunt-signature] *)')];
  const heights = parts.map((part) => {
    const { lineHeight, fontSize } = getComputedStyle(part);
    return Number.parseFloat(lineHeight) / Number.parseFloat(fontSize) || 1.2;
  });
  for (const [index, { style }] of parts.entries()) {
    const height = heights[index]!;
    // Chromium makes a single pixel of some, and all lines lie on each other.
    style.lineHeight = height < 0.5 ? '' : String(LINE_HEIGHTS.find((one) => one > height - 0.04) ?? 2);
  }
}

/** Writes the looks of a text's pasted words into its copy. */
export function sendPastedLooks(shown: HTMLElement, sent: HTMLElement): void {
  const parts = shown.querySelectorAll('[style]');
  for (const [index, copy] of sent.querySelectorAll<HTMLElement>('[style]').entries()) {
    const { style } = copy;
    const part = parts[index]!;
    if (NEWER_COLOUR.test(style.color)) style.color = sixDigits(getComputedStyle(part).color);
    if (style.cssText.includes('background') && !copy.matches('td, th')) {
      const { backgroundColor } = getComputedStyle(part);
      style.removeProperty('background');
      if (backgroundColor !== 'rgba(0, 0, 0, 0)') style.backgroundColor = sixDigits(backgroundColor);
    }
    if (style.cssText.includes('margin') && copy.matches(BLOCK) && style.marginLeft !== 'auto') style.margin = distance(part, 'margin');
  }
}
