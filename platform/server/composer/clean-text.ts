// What people write is cleaned before it goes to anybody.
import { quotedHtml } from '#composer/rules/quoted-html.ts';
import { FORWARDED_MAX_HTML_CHARACTERS, type SanitizeOptions, sanitizeRichText } from '#mail/rules/sanitise.ts';
import { inThread } from '../base/heavy-work/in-thread.ts';
import { refuse } from '../base/refusal.ts';

/** Cleaned at once. Anything longer could hold up everybody else. */
const SHORT = 50_000;
const TOO_LARGE = 'Formatted message is too large';

/** Pictures make a text long, and are soon passed over. */
export function lengthOfMarkup(html: string): number {
  let length = html.length;
  for (const [picture] of html.matchAll(/"data:[^"]*"/g)) length -= picture.length;
  return length;
}

// A thread finds here what it is to run.
export { quotedHtml };

/** What the cleaning says against a text is meant for the person who wrote it. */
export function cleanText(html: string, plain: string, options: SanitizeOptions): { html: string } | { refusal: string } {
  try {
    return { html: sanitizeRichText(html, plain, options).html };
  } catch (failure) {
    return { refusal: (failure as Error).message };
  }
}

export async function cleaned(html: string, plain: string, options: SanitizeOptions): Promise<string> {
  const length = lengthOfMarkup(html);
  if (length > FORWARDED_MAX_HTML_CHARACTERS) refuse(413, TOO_LARGE);
  const clean =
    length <= SHORT
      ? cleanText(html, plain, options)
      : await inThread<typeof cleanText>(new URL(import.meta.url), 'cleanText', html, plain, options);
  if (!clean) refuse(413, TOO_LARGE);
  return 'html' in clean ? clean.html : refuse(413, clean.refusal);
}

export async function cleanedQuote(...quoted: Parameters<typeof quotedHtml>): Promise<string> {
  const [{ body }, plain] = quoted;
  if (lengthOfMarkup(body?.content ?? '') + plain.length <= SHORT) return quotedHtml(...quoted);
  return (await inThread<typeof quotedHtml>(new URL(import.meta.url), 'quotedHtml', ...quoted)) ?? refuse(413, TOO_LARGE);
}
