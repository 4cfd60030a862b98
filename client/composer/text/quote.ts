// The message that a reply or a forwarded one quotes.
import type { MailMessage } from '#mail/services.ts';
import { addressLine, formatMoment } from '#page/drawing/format.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import type { ComposeMessage } from '../message.ts';
import { quoteHead, quoteLabel } from '../rules/answering.ts';
import { QUOTE_BODY, QUOTE_PLACE, quotedHtml } from '../rules/quoted-html.ts';
import type { ComposeMode, ComposePayload } from '../rules/records.ts';

/** A message's text as it may stand in a page of ours. */
const forwardedMessageHtml = (message: MailMessage): string => quotedHtml(message, services.mail?.plainBody(message) ?? message.preview);

/** Puts a quote below the message. */
export function quoteMessage(message: ComposeMessage, quoted: MailMessage, mode: ComposeMode): void {
  const head = quoteHead(quoted, { people: addressLine, date: formatMoment });
  const body = h('div', { class: QUOTE_BODY });
  body.innerHTML = forwardedMessageHtml(quoted);
  const lines = head.flatMap((line, index) => (index ? [h('br'), line] : [line]));
  $('#composeForwarded').replaceChildren(h('p', {}, quoteLabel(mode)), h('p', {}, ...lines), body);
  $('#composeForwarded').hidden = false;
  message.answers = quoted.id;
  message.quote = { id: quoted.id, profile: quoted.profile ?? message.profile, html: body.innerHTML };
}

/** Shows a quote that was kept; without one there is none. */
export function showQuote(content: DocumentFragment = document.createDocumentFragment()): void {
  const block = $('#composeForwarded');
  block.replaceChildren(content);
  block.classList.remove('is-laid-out');
  block.hidden = !block.hasChildNodes();
}

/** The quote of a message in both forms: whole, and short when the server can fill it in by itself. */
export interface WrittenQuote {
  whole: string;
  short?: Pick<ComposePayload, 'forwardedHtml' | 'quote'>;
}

export function writtenQuote({ profile, quote }: ComposeMessage): WrittenQuote {
  const block = $('#composeForwarded');
  const body = block.querySelector(`:scope > .${QUOTE_BODY}`);
  const whole = block.innerHTML;
  if (!quote || quote.profile !== profile || body?.innerHTML !== quote.html) return { whole };
  return { whole, short: { forwardedHtml: whole.replace(body.outerHTML, () => QUOTE_PLACE), quote: quote.id } };
}
