// The quoted message. A client that left it unchanged only names it, and it is filled in here.
import { resolveInlineImageReferences } from '#mail/rules/inline-pictures.ts';
import { withOutsideIds } from '#mail/rules/outside-ids.ts';
import {
  FORWARDED_IMAGE_SRC_PATTERN,
  FORWARDED_MAX_BODY_CHARACTERS,
  FORWARDED_MAX_HTML_CHARACTERS,
  plainTextToRichHtml,
  sanitizeRichText,
} from '#mail/rules/sanitise.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readMail, textOf } from '../mail/store.ts';
import type { WrittenMessage } from './message.ts';

const PLACE = '<div class="compose-forwarded-body" data-zunt-quote="1"></div>';

/** As the client makes it: what stands in the quote does not depend on who filled it in. */
export const quoteOptions = {
  allowEmpty: true,
  maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
  maxBodyCharacters: FORWARDED_MAX_BODY_CHARACTERS,
  imageSrcPattern: FORWARDED_IMAGE_SRC_PATTERN,
};

export async function wholeQuote(platform: Platform, mailbox: { id: string; address: string }, message: WrittenMessage): Promise<string> {
  const { forwardedHtml, quote } = message;
  if (quote === undefined) return forwardedHtml;
  const quoted = await readMail(platform, mailbox, quote).catch(() => undefined);
  if (!quoted || !forwardedHtml.includes(PLACE)) refuse(422, 'The quoted message is no longer here.', { code: 'QUOTE_UNAVAILABLE' });
  const { contentType, content } = quoted.body;
  const isHtml = contentType === 'html';
  const plain = isHtml ? textOf(content).trim() : content;
  let html: string;
  try {
    html = sanitizeRichText(isHtml ? resolveInlineImageReferences(content, quoted.inlineImages) : '', plain, quoteOptions).html;
  } catch {
    html = plainTextToRichHtml(plain);
  }
  return forwardedHtml.replace(PLACE, () => `<div class="compose-forwarded-body">${withOutsideIds(html)}</div>`);
}
