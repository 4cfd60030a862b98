// An HTML mail as a document for a frame of its own: as its sender made it, and unable to load or run anything but pictures,
// fonts and its own styles.
import { resolveInlineImageReferences } from './inline-pictures.ts';

const POLICY = [
  "default-src 'none'",
  'img-src https: data:',
  "style-src 'unsafe-inline'",
  'font-src https: data:',
  "base-uri 'none'",
  "form-action 'none'",
  'upgrade-insecure-requests',
].join('; ');

/**
 * For letters that bring no looks of their own. Any rule of the mail is stronger. Long words may break, but not those that stand
 * for a missing picture: browsers take minutes over a very long one.
 */
const PLAIN_LOOKS = [
  ':where(html){font:15px/1.55 "Inter Variable",system-ui,"Segoe UI",Arial,sans-serif;color:#201e20;overflow-wrap:break-word}',
  ':where(body){margin:0}',
  ':where(img){overflow-wrap:normal}',
  // Each paragraph reads as its letters do, unless the mail says how.
  ':where(body,p,div,li,td,th,h1,h2,h3,h4,h5,h6,blockquote,pre):where(:not([dir],[dir] *)){unicode-bidi:plaintext}',
].join('');

const HEAD = `<head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${POLICY}"><style>${PLAIN_LOOKS}</style>`;

/**
 * The head is begun before the mail's first word. The browser then puts what the mail has in its own head into this one, so that
 * nothing in the mail, however it is written, can stand before the policy.
 */
export function safeMessageDocument(content: string, inlineImages?: Readonly<Record<string, string>>): string {
  const mail = withoutOrders(resolveInlineImageReferences(content, inlineImages));
  const doctype = /^\s*<!doctype[^>]*>/i.exec(mail)?.[0] ?? '';
  return `${doctype.trim() || '<!doctype html>'}${HEAD}${mail.slice(doctype.length)}`;
}

/**
 * What else a mail could say about itself: a base gives its links another meaning, a link element loads things ahead past the
 * policy, and a meta element or a picture can have our page's address told to whoever serves its pictures. A shadow root would keep
 * its links from the page around, and a few lines of a drawing can repeat each other until no browser gets to their end. Cutting
 * such tags out could join what stood around them to new ones, so they become others that mean nothing.
 */
const withoutOrders = (html: string): string =>
  html
    .replace(/<(?:base|link|meta)(?=[\s/>])/gi, '<basefont')
    .replace(/<(\/?)svg(?=[\s/>])/gi, '<$1drawing')
    .replace(/\b(data:image\/)svg/gi, '$1none')
    .replace(/\b(?=(?:referrerpolicy|shadowrootmode)\s*=)/gi, 'data-');
