// Rich text as plain text, and plain text as rich text.
import { decodeEntities, escapeHtml } from './escape.ts';
import { parseAttributes, replaceTags } from './html-tokens.ts';

const LINE_BREAK = /^<br\s*\/?>$/i;
const ITEM = /^<li\b/i;
const BLOCK_END = /^<\/(?:blockquote|div|h[123]|li|ol|p|ul)\s*>$/i;

function inPlaceOf(tag: string): string {
  if (LINE_BREAK.test(tag) || BLOCK_END.test(tag)) return '\n';
  return ITEM.test(tag) ? '• ' : '';
}

/** What sanitised HTML says, without its looks. */
export function richHtmlToPlain(html: string): string {
  return (
    decodeEntities(replaceTags(html, inPlaceOf))
      .replaceAll('\u00a0', ' ')
      // Looking back keeps a long run of blanks from being tried at each of its blanks.
      .replace(/(?<![ \t])[ \t]+\n/g, '\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim()
  );
}

/** The plain text that goes with a mail: pictures are named and links keep their address. */
export function richHtmlToMailPlain(html: string): string {
  const named = replaceTags(html, (tag) => (/^<img\b/i.test(tag) ? ` [${attributeOf(tag, 'alt').trim() || 'Picture'}] ` : tag));
  const pieces: string[] = [];
  let at = 0;
  const opening = /<a(?=[\s>])[^<>]*>/gi;
  for (let link = opening.exec(named); link; link = opening.exec(named)) {
    const start = opening.lastIndex;
    const end = named.indexOf('</a>', start);
    if (end < 0) break;
    const content = named.slice(start, end);
    pieces.push(named.slice(at, link.index), content, addressBeside(content, attributeOf(link[0], 'href')));
    at = end + '</a>'.length;
    opening.lastIndex = at;
  }
  pieces.push(named.slice(at));
  return richHtmlToPlain(pieces.join(''));
}

const attributeOf = (tag: string, name: string): string => parseAttributes(tag.slice(1, -1)).get(name) ?? '';
const withoutLastSlashes = (text: string): string => text.replace(/(?<!\/)\/+$/, '');

/** The address of a link in parentheses; nothing when it is no address to write down, or the words already say it. */
function addressBeside(content: string, href: string): string {
  if (!/^(?:https?:|mailto:)/i.test(href)) return '';
  const address = href.replace(/^mailto:/i, '');
  if (withoutLastSlashes(richHtmlToPlain(content)) === withoutLastSlashes(decodeEntities(address))) return '';
  return ` (${address})`;
}

export const withPlainLineEnds = (text: string): string => text.replace(/\r\n?/g, '\n').trim();

export function plainTextToRichHtml(text: string): string {
  return withPlainLineEnds(text)
    .split(/\n\s*\n/)
    .filter(Boolean)
    .map((paragraph) => `<p>${escapeHtml(paragraph).replaceAll('\n', '<br>')}</p>`)
    .join('');
}
