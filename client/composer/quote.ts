// The message that a reply or a forwarded one quotes.
import { resolveInlineImageReferences } from '#mail/rules/inline-pictures.ts';
import { withOutsideIds } from '#mail/rules/outside-ids.ts';
import {
  FORWARDED_IMAGE_SRC_PATTERN,
  FORWARDED_MAX_BODY_CHARACTERS,
  FORWARDED_MAX_HTML_CHARACTERS,
  plainTextToRichHtml,
  sanitizeRichText,
} from '#mail/rules/sanitise.ts';
import type { MailMessage } from '#mail/services.ts';
import { addressLine, formatDate } from '#page/format.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import type { ComposeMessage } from './message.ts';
import { quoteHead, quoteLabel } from './rules/answering.ts';
import type { ComposeMode, ComposePayload } from './rules/records.ts';

const BODY = 'compose-forwarded-body';
/** What the server fills from the message that the quote names. */
const PLACE = `<div class="${BODY}" data-zunt-quote="1"></div>`;

const LIMITS = {
  allowEmpty: true,
  maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
  maxBodyCharacters: FORWARDED_MAX_BODY_CHARACTERS,
  imageSrcPattern: FORWARDED_IMAGE_SRC_PATTERN,
};

/** A message's text as it may stand in a page of ours. */
export function forwardedMessageHtml(message: MailMessage): string {
  const plain = services.mail?.plainBody(message) ?? message.preview;
  try {
    const isHtml = message.body?.contentType?.toLowerCase() === 'html';
    const html = isHtml ? resolveInlineImageReferences(message.body.content, message.inlineImages) : '';
    return withOutsideIds(sanitizeRichText(html, plain, LIMITS).html);
  } catch {
    return plainTextToRichHtml(plain);
  }
}

/** Puts a quote below the message. */
export function quoteMessage(message: ComposeMessage, quoted: MailMessage, mode: ComposeMode): void {
  const head = quoteHead(quoted, { people: addressLine, date: (date) => formatDate(date, true) });
  const body = h('div', { class: BODY });
  body.innerHTML = forwardedMessageHtml(quoted);
  const lines = head.flatMap((line, index) => (index ? [h('br'), line] : [line]));
  $('#composeForwarded').replaceChildren(h('p', {}, quoteLabel(mode)), h('p', {}, ...lines), body);
  $('#composeForwarded').hidden = false;
  message.quote = { id: quoted.id, profile: quoted.profile ?? message.profile, html: body.innerHTML };
}

/** Shows a quote that was kept; without one there is none. */
export function showQuote(content: DocumentFragment = document.createDocumentFragment()): void {
  const block = $('#composeForwarded');
  block.replaceChildren(content);
  block.hidden = !block.hasChildNodes();
}

/** The quote of a message in both forms: whole, and short when the server can fill it in by itself. */
export interface WrittenQuote {
  whole: string;
  short?: Pick<ComposePayload, 'forwardedHtml' | 'quote'>;
}

export function writtenQuote({ profile, quote }: ComposeMessage): WrittenQuote {
  const block = $('#composeForwarded');
  const body = block.querySelector(`:scope > .${BODY}`);
  const whole = block.innerHTML;
  if (!quote || quote.profile !== profile || body?.innerHTML !== quote.html) return { whole };
  return { whole, short: { forwardedHtml: whole.replace(body.outerHTML, () => PLACE), quote: quote.id } };
}
