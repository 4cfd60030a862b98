import { withKeptMeaning } from './rules/kept-meaning.ts';
import type { MailMessage, MailSummary } from './rules/records.ts';
import { othersInMessage as othersAmong } from './rules/reply-addresses.ts';
import { state } from './state.ts';

export const isHtml = ({ body }: MailMessage): boolean => body?.contentType?.toLowerCase() === 'html';

/** What a message says, as plain text. */
export function plainBody(message: MailMessage): string {
  const content = message.body?.content;
  if (!content) return message.preview ?? '';
  if (!isHtml(message)) return content;
  return wordsOf(new DOMParser().parseFromString(withKeptMeaning(content), 'text/html').body);
}

const BLOCKS = 'p, div, li, tr, h1, h2, h3, h4, h5, h6, blockquote, dt, dd, pre, section, strong[style*="display:block"]';

/** The words of a text with an empty line between paragraphs. The cells of a table's row stay apart. */
function wordsOf(body: HTMLElement): string {
  for (const element of body.querySelectorAll('style, script, template, title')) element.remove();
  // Lines of the source are none of the text.
  const texts = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!text.parentElement?.closest('pre')) text.data = text.data.replace(/[ \t\r\n]+/g, ' ');
  }
  for (const row of body.querySelectorAll('tr')) partCells(row);
  for (const element of body.querySelectorAll('br')) element.replaceWith('\n');
  for (const element of body.querySelectorAll(BLOCKS)) element.append('\n\n');
  return body.textContent
    .replace(/ *\n */g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

/** A cell of paragraphs, or with a table of its own, ends as they do. */
function partCells(row: HTMLTableRowElement): void {
  let isBehindWords = false;
  for (const cell of row.cells) {
    if (!cell.textContent.trim()) continue;
    const isBlock = !!cell.querySelector(`${BLOCKS}, table`);
    if (isBlock) cell.append('\n\n');
    else if (isBehindWords) cell.prepend(' | ');
    isBehindWords = !isBlock;
  }
}

/** The other recipients, whom an answer to all goes to as well. */
export const othersInMessage = (message: MailSummary, answered?: readonly string[]): string[] =>
  othersAmong(message, state.mailboxes, answered);
