// What a letter says, in a form that is the same wherever its pages end: it is only fingerprinted, never shown.
import { letterPageBodies, letterPages, placedOnPage } from '../pages/pages.ts';
import { letterFontFamilies, letterFontSizes } from '../rules/formats.ts';
import { isSafePicture } from '../rules/placement.ts';

const ALLOWED = new Set(['P', 'BR', 'DIV', 'SPAN', 'B', 'STRONG', 'I', 'EM', 'U', 'UL', 'OL', 'LI', 'IMG']);
const COLOUR = /^(?:#[\da-f]{3,8}|rgb\(\s*\d+\s*,\s*\d+\s*,\s*\d+\s*\))$/i;
const ALIGNMENTS = ['left', 'center', 'right', 'justify'];

const held = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));
const whole = (value: string, otherwise: number): number => {
  const number = Number.parseInt(value, 10);
  return Number.isNaN(number) ? otherwise : number;
};
const widthOf = (element: HTMLElement): number => held(whole(element.style.width, 0) || 120, 48, 720);

export function sanitizedLetterHtml(): string {
  // Nothing is loaded or run in it.
  const paper = document.implementation.createHTMLDocument();
  const written = paper.createElement('div');

  const children = (from: Node): Node[] => [...from.childNodes].flatMap(clean);

  function picture(image: HTMLImageElement): Node[] {
    const source = image.getAttribute('src') ?? '';
    if (!isSafePicture(source)) return [];
    const copy = paper.createElement('img');
    copy.setAttribute('src', source);
    copy.setAttribute('alt', image.alt.slice(0, 120));
    const width = widthOf(image.closest<HTMLElement>('.letter-placed-asset') ?? image);
    Object.assign(copy.style, { width: `${width}px`, height: 'auto', display: 'inline-block' });
    return [copy];
  }

  function placed(block: HTMLElement): Node[] {
    const image = block.querySelector('img');
    const [inside] = image ? picture(image) : [];
    if (!inside) return [];
    const isOnPage = block.parentElement!.matches('.letter-page');
    const { left, top, marginLeft, marginTop } = block.style;
    const across = held(whole(isOnPage ? left : marginLeft, 0), 0, 700);
    const down = held(whole(isOnPage ? top : marginTop, 16), 0, 900);
    const copy = paper.createElement('div');
    copy.className = 'letter-placed-asset';
    Object.assign(copy.style, { width: `${widthOf(block)}px`, margin: `${down}px 0px 0px ${across}px` });
    copy.append(inside);
    return [copy];
  }

  function clean(node: Node): Node[] {
    if (node instanceof Text) return [paper.createTextNode(node.data)];
    if (!(node instanceof HTMLElement)) return [];
    const tag = node.tagName === 'FONT' ? 'SPAN' : node.tagName;
    if (!ALLOWED.has(tag)) return children(node);
    if (node instanceof HTMLImageElement) return picture(node);
    if (tag === 'DIV' && node.matches('.letter-placed-asset')) return placed(node);
    const copy = paper.createElement(tag);
    const { fontFamily, fontSize, color, textAlign } = node.style;
    const family = (node.getAttribute('face') || fontFamily).split(',')[0]!.replace(/["']/g, '').trim();
    if (letterFontFamilies.includes(family)) copy.style.fontFamily = `"${family}"`;
    const size = Number.parseFloat(fontSize);
    if (letterFontSizes.includes(size)) copy.style.fontSize = `${size}pt`;
    const ink = node.getAttribute('color') || color;
    if (COLOUR.test(ink)) copy.style.color = ink;
    if (ALIGNMENTS.includes(textAlign)) copy.style.textAlign = textAlign;
    copy.append(...children(node));
    return [copy];
  }

  // A paragraph that goes on overleaf is one.
  let open = '';
  for (const node of letterPageBodies().flatMap((body) => [...body.childNodes])) {
    const { letterContinued = '', letterContinues = '' } = node instanceof HTMLElement ? node.dataset : {};
    for (const copy of clean(node)) {
      const { lastChild } = written;
      if (open && letterContinued === open && lastChild?.nodeName === copy.nodeName) (lastChild as Element).append(...copy.childNodes);
      else written.append(copy);
    }
    open = letterContinues;
  }
  written.append(...letterPages().flatMap(placedOnPage).flatMap(clean));
  return written.innerHTML;
}
