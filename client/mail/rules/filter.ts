import { addressLine } from '#page/drawing/format.ts';
import { searchable } from '#page/rules/searchable.ts';
import type { MailSummary } from './records.ts';

/** Prepared once a message, since every letter typed looks at all of them. */
const prepared = new WeakMap<MailSummary, string>();

function searchText(message: MailSummary): string {
  let text = prepared.get(message);
  if (text === undefined) {
    const { subject, preview, from, to } = message;
    text = searchable([subject, preview, from?.name, from?.address, addressLine(to)].filter(Boolean).join(' '));
    prepared.set(message, text);
  }
  return text;
}

export const filterText = (typed: string): string => searchable(typed.trim());

const SHORT = 3;
/** Beside other words, one or two letters are the beginning of one. */
const holds = (word: string): ((text: string) => boolean) =>
  word.length >= SHORT
    ? (text) => text.includes(word)
    : (text) => text.startsWith(word) || [' ', '<', '(', '"', '-'].some((before) => text.includes(before + word));

/** The messages that hold every word, as the search of the whole mailbox finds them; all of them without any. */
export function filterMessages(messages: readonly MailSummary[], typed: string): readonly MailSummary[] {
  const words = filterText(typed).split(/\s+/).filter(Boolean);
  if (words.length < 2) return words[0] ? messages.filter((message) => searchText(message).includes(words[0]!)) : messages;
  const wanted = words.map(holds);
  return messages.filter((message) => wanted.every((isIn) => isIn(searchText(message))));
}
