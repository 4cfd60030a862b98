import { addressLine } from '#page/format.ts';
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

/** The messages that hold the text; all of them without one. */
export function filterMessages(messages: readonly MailSummary[], typed: string): readonly MailSummary[] {
  const filter = filterText(typed);
  return filter ? messages.filter((message) => searchText(message).includes(filter)) : messages;
}
