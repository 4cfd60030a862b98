// Writes one element's opening tag with the attributes that may stay.
import { decodeEntities, escapeAttribute } from './escape.ts';
import { parseAttributes } from './html-tokens.ts';
import { safeColor, safeFontFamily, safeStyle } from './safe-style.ts';

/** A frame that an article may show. Its words and rights come from here, never from the markup. */
interface IframeSrcEntry {
  pattern: RegExp;
  title?: string;
  allow?: string;
  allowFullscreen?: boolean;
}

export interface TagOptions {
  /** Which pictures, films and sounds may stand in the text; without one, those of the mail service itself. */
  imageSrcPattern?: RegExp;
  imageClasses?: ReadonlySet<string>;
  blockClasses?: ReadonlySet<string>;
  iframeSrcPatterns?: readonly IframeSrcEntry[];
  preserveOversizedWidth?: boolean;
  signatureStyleMode?: boolean;
}

/** A setting: where the mail service serves its pictures under `/assets/`, today's host first, then earlier ones that stored mail still names. */
const MAIL_ASSET_HOSTS = ['zunt.example'];

const INLINE_PICTURE = 'data:image\\/(?:png|gif|jpe?g|webp);base64,[a-z\\d+/=]+$';
const DEFAULT_IMAGE_SRC_PATTERN = new RegExp(
  `^(?:cid:quorlen-signature-artwork$|(?:https://(?:${MAIL_ASSET_HOSTS.join('|').replaceAll('.', '\\.')}))?/assets/|${INLINE_PICTURE})`,
  'i',
);
/** A quoted mail keeps the pictures of any site. */
export const FORWARDED_IMAGE_SRC_PATTERN: RegExp = new RegExp(`^(?:https?://|${INLINE_PICTURE})`, 'i');

/** Whether a picture that somebody pastes can go with a mail. Of another site's only the address could, and nobody would see it. */
export const canTravel = (source: string): boolean => DEFAULT_IMAGE_SRC_PATTERN.test(source);

const SOURCED_TAGS = new Set(['audio', 'iframe', 'img', 'video']);
const BLOCK_TAGS = new Set(['blockquote', 'div', 'h1', 'h2', 'h3', 'li', 'ol', 'p', 'ul']);

const oneOf =
  (...words: string[]) =>
  (value = ''): string | undefined => {
    const word = value.toLowerCase();
    return words.includes(word) ? word : undefined;
  };
const safeDirection = oneOf('auto', 'ltr', 'rtl');
const safeAlign = oneOf('left', 'center', 'right', 'justify');
const safeVerticalAlign = oneOf('top', 'middle', 'bottom', 'baseline');

/** A whole number of one to three digits between two bounds, as it came. */
const safeNumber = (value = '', least: number, most: number): string | undefined =>
  /^\d{1,3}$/.test(value) && Number(value) >= least && Number(value) <= most ? value : undefined;

const safeId = (value: string): string | undefined => (/^[a-z][\w:.-]*$/i.test(value) ? value : undefined);
const safeHref = (value: string): string | undefined => (/^(?:https?:|mailto:|tel:|#)/i.test(value) ? value : undefined);

function safeSource(source: string, { imageSrcPattern }: TagOptions): string | undefined {
  if (!(imageSrcPattern ?? DEFAULT_IMAGE_SRC_PATTERN).test(source)) return undefined;
  return !imageSrcPattern && source.startsWith('/') ? `https://${MAIL_ASSET_HOSTS[0]}${source}` : source;
}

/** The tag, or undefined when the element may not show what it names as its source. */
export function openingTag(name: string, attributes: string, options: TagOptions): string | undefined {
  if (!attributes && !SOURCED_TAGS.has(name)) return `<${name}>`;
  const given = parseAttributes(attributes);
  // References are read before a value is judged, so that a scheme written in them does not get past.
  const read = (attribute: string): string => decodeEntities(given.get(attribute) ?? '');
  const classAmong = (accepted: ReadonlySet<string> | undefined): string | undefined => {
    const value = given.get('class')?.trim();
    return value && accepted?.has(value) ? value : undefined;
  };

  let tag = `<${name}`;
  const write = (attribute: string, value: string | undefined): void => {
    if (value) tag += ` ${attribute}="${escapeAttribute(value)}"`;
  };

  if (name !== 'iframe') {
    const anyWidth = options.preserveOversizedWidth && SOURCED_TAGS.has(name);
    write('style', safeStyle(given.get('style') ?? '', { signatureStyleMode: options.signatureStyleMode, anyWidth }));
  }
  write('dir', safeDirection(given.get('dir')));
  write('id', safeId(read('id')));

  switch (name) {
    case 'div':
    case 'p':
      write('class', classAmong(options.blockClasses));
      break;
    case 'a': {
      const href = safeHref(read('href').trim());
      write('href', href);
      if (href) tag += ' target="_blank" rel="noopener noreferrer"';
      break;
    }
    case 'img': {
      const source = safeSource(read('src').trim(), options);
      if (!source) return undefined;
      write('src', source);
      // A letter's page is described by all its words.
      write('alt', read('alt').slice(0, 10_000));
      write('data-zunt-attachment', read('data-zunt-attachment').slice(0, 180));
      write('class', classAmong(options.imageClasses));
      break;
    }
    case 'video':
    case 'audio': {
      const source = safeSource(read('src').trim(), options);
      if (!source) return undefined;
      write('class', classAmong(options.imageClasses));
      write('src', source);
      tag += name === 'video' ? ' controls playsinline' : ' controls';
      break;
    }
    case 'iframe': {
      const source = read('src').trim();
      const entry = options.iframeSrcPatterns?.find(({ pattern }) => pattern.test(source));
      if (!entry) return undefined;
      write('src', source);
      write('title', entry.title ?? 'Embedded content');
      tag += ' loading="lazy" referrerpolicy="strict-origin-when-cross-origin"';
      write('allow', entry.allow);
      if (entry.allowFullscreen) tag += ' allowfullscreen';
      break;
    }
    case 'font':
      write('face', safeFontFamily(given.get('face') ?? ''));
      write('size', safeNumber(given.get('size'), 1, 7));
      write('color', safeColor(given.get('color') ?? ''));
      break;
  }
  if (BLOCK_TAGS.has(name)) write('align', safeAlign(given.get('align')));
  if (name === 'table' || name === 'td') write('width', safeNumber(given.get('width'), 0, 600));
  if (name === 'td') {
    write('valign', safeVerticalAlign(given.get('valign')));
    write('colspan', safeNumber(given.get('colspan'), 2, 100));
    write('rowspan', safeNumber(given.get('rowspan'), 2, 999));
  }
  if (name === 'ol') write('start', safeNumber(given.get('start'), 1, 999));
  return `${tag}>`;
}
