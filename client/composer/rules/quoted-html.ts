// What a quoted message looks like in the one that answers it. The server fills in a quote that the page left unchanged, so both
// make it here.
import { resolveInlineImageReferences } from '#mail/rules/inline-pictures.ts';
import { withKeptMeaning } from '#mail/rules/kept-meaning.ts';
import { withOutsideIds } from '#mail/rules/outside-ids.ts';
import type { MailMessage } from '#mail/rules/records.ts';
import {
  FORWARDED_IMAGE_SRC_PATTERN,
  FORWARDED_MAX_BODY_CHARACTERS,
  FORWARDED_MAX_HTML_CHARACTERS,
  plainTextToRichHtml,
  sanitizeRichText,
} from '#mail/rules/sanitise.ts';

export const QUOTE_BODY = 'compose-forwarded-body';
/** What the server fills from the message that the quote names. */
export const QUOTE_PLACE = `<div class="${QUOTE_BODY}" data-zunt-quote="1"></div>`;

export const QUOTE_LIMITS = {
  allowEmpty: true,
  maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
  maxBodyCharacters: FORWARDED_MAX_BODY_CHARACTERS,
  imageSrcPattern: FORWARDED_IMAGE_SRC_PATTERN,
};

/** A message's text as it may stand in a page of ours; `plain` stands for it where it has no HTML or none that can be cleaned. */
export function quotedHtml({ body, inlineImages }: Pick<MailMessage, 'body' | 'inlineImages'>, plain: string): string {
  try {
    const html = body?.contentType?.toLowerCase() === 'html' ? resolveInlineImageReferences(body.content, inlineImages) : '';
    return withOutsideIds(sanitizeRichText(withKeptMeaning(html), plain, QUOTE_LIMITS).html);
  } catch {
    return plainTextToRichHtml(plain);
  }
}
