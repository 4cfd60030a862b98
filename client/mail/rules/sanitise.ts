// Turns HTML of any origin into a small safe subset, with its plain text beside it. Everything that comes out was written here,
// from the tables of these modules; what they do not name is gone. The server runs the same module on all that it stores or sends.
import { escapeHtml, withoutControls } from './escape.ts';
import { countNames, htmlTokens } from './html-tokens.ts';
import { openingTag, type TagOptions } from './opening-tag.ts';
import { plainTextToRichHtml, richHtmlToPlain, withPlainLineEnds } from './plain-text.ts';

export { FORWARDED_IMAGE_SRC_PATTERN } from './opening-tag.ts';
export { plainTextToRichHtml, richHtmlToMailPlain } from './plain-text.ts';

const MAX_HTML_CHARACTERS = 150_000;
const MAX_BODY_CHARACTERS = 30_000;
/** A quoted mail carries a thread and its pictures inlined. */
export const FORWARDED_MAX_HTML_CHARACTERS = 4_000_000;
export const FORWARDED_MAX_BODY_CHARACTERS = 200_000;
/** A signature carries its artwork. */
export const SIGNATURE_MAX_HTML_CHARACTERS = 500_000;

const ALLOWED_TAGS = new Set(
  'a audio b blockquote br div em font h1 h2 h3 i iframe img li ol p s span strong table tbody td tr u ul video'.split(' '),
);
/** Dropped with all that they hold. Of any other element only the tags go. */
const BLOCKED_CONTENT_TAGS = new Set(['canvas', 'embed', 'math', 'object', 'script', 'style', 'svg']);

export interface SanitizeOptions extends TagOptions {
  /** Text may be missing altogether. */
  allowEmpty?: boolean;
  maxHtmlCharacters?: number;
  maxBodyCharacters?: number;
}

interface SanitizedRichText {
  html: string;
  plain: string;
}

/** Fails with words for the person who wrote the text. `fallbackPlain` stands in when the HTML holds no words. */
export function sanitizeRichText(
  rawHtml: string | null | undefined,
  fallbackPlain: string | null | undefined = '',
  options: SanitizeOptions = {},
): SanitizedRichText {
  const { allowEmpty = false, maxHtmlCharacters = MAX_HTML_CHARACTERS, maxBodyCharacters = MAX_BODY_CHARACTERS } = options;
  const raw = rawHtml ?? '';
  if (raw.length > maxHtmlCharacters) throw new Error('Formatted message is too large');

  let html = safeMarkup(raw, options);
  let plain = richHtmlToPlain(html);
  const fallback = withPlainLineEnds(fallbackPlain ?? '');
  if (!plain && fallback) {
    html = plainTextToRichHtml(fallback);
    plain = fallback;
  }
  if ((!plain && !allowEmpty) || plain.length > maxBodyCharacters) {
    throw new Error(`Message must contain 1-${maxBodyCharacters.toLocaleString('en-US')} characters`);
  }
  return { html, plain };
}

function safeMarkup(raw: string, options: TagOptions): string {
  const written: string[] = [];
  const open: string[] = [];
  const openNames = countNames();
  const blocked = countNames();
  const closeInnermost = (): string => {
    const name = open.pop()!;
    openNames.remove(name);
    written.push(`</${name}>`);
    return name;
  };

  for (const token of htmlTokens(raw)) {
    if (typeof token === 'string') {
      if (blocked.total() === 0) written.push(escapeHtml(withoutControls(token)));
      continue;
    }
    const { name, closing, selfClosing } = token;
    if (BLOCKED_CONTENT_TAGS.has(name)) {
      if (closing) blocked.remove(name);
      else if (!selfClosing) blocked.add(name);
    } else if (blocked.total() > 0 || !ALLOWED_TAGS.has(name)) {
      // The tag goes; what follows it is judged by itself.
    } else if (closing) {
      if (openNames.has(name)) while (closeInnermost() !== name);
    } else {
      const tag = openingTag(name, token.attributes, options);
      if (tag === undefined) continue;
      written.push(tag);
      if (name === 'br' || selfClosing) continue;
      open.push(name);
      openNames.add(name);
    }
  }
  while (open.length > 0) closeInnermost();
  return written.join('');
}
