// The quoted message. A client that left it unchanged only names it, and it is filled in here.
import { QUOTE_BODY, QUOTE_PLACE } from '#composer/rules/quoted-html.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readMail, textOf } from '../mail/store.ts';
import { cleanedQuote } from './clean-text.ts';
import type { WrittenMessage } from './message.ts';

export async function wholeQuote(platform: Platform, mailbox: { id: string; address: string }, message: WrittenMessage): Promise<string> {
  const { forwardedHtml, quote } = message;
  if (quote === undefined) return forwardedHtml;
  const quoted = await readMail(platform, mailbox, quote).catch(() => undefined);
  if (!quoted || !forwardedHtml.includes(QUOTE_PLACE)) refuse(422, 'The quoted message is no longer here.', { code: 'QUOTE_UNAVAILABLE' });
  const { contentType, content } = quoted.body;
  const html = await cleanedQuote(quoted, contentType === 'html' ? textOf(content).trim() : content);
  return forwardedHtml.replace(QUOTE_PLACE, () => `<div class="${QUOTE_BODY}">${html}</div>`);
}
