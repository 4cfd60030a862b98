import type { MailMessage, MailSummary } from './rules/records.ts';
import { othersInMessage as othersAmong } from './rules/reply-addresses.ts';
import { state } from './state.ts';

export const isHtml = ({ body }: MailMessage): boolean => body?.contentType?.toLowerCase() === 'html';

/** What a message says, as plain text. */
export function plainBody(message: MailMessage): string {
  const content = message.body?.content;
  if (!content) return message.preview ?? '';
  if (!isHtml(message)) return content;
  const { documentElement } = new DOMParser().parseFromString(content, 'text/html');
  for (const element of documentElement.querySelectorAll('style, script, template, title')) element.remove();
  return documentElement.textContent.trim();
}

/** The other recipients, whom an answer to all goes to as well. */
export const othersInMessage = (message: MailSummary, answered?: readonly string[]): string[] =>
  othersAmong(message, state.mailboxes, answered);
