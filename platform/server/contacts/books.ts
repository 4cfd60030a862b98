// Address books as they are sent. A large one takes a while to put together, so it is kept ready until somebody changes it.
import { type ContactsAnswer, sentContact } from '#contacts/rules/answers.ts';
import type { Platform } from '../base/platform.ts';
import { bookVersion, contactsOf } from './store.ts';

const KEPT = 50;
/** By mailbox; the longest unasked comes first and goes first. */
const books = new Map<string, { version: string; answer: string }>();

/** The whole book as JSON, the same text while it stays as it is. */
export function bookAnswer(platform: Platform, mailbox: string): { version: string; answer: string } {
  const version = bookVersion(platform, mailbox);
  const kept = books.get(mailbox);
  const isCurrent = kept?.version === version;
  const answer = (): ContactsAnswer => ({ version, contacts: contactsOf(platform, mailbox).map(sentContact) });
  const book = isCurrent ? kept : { version, answer: JSON.stringify(answer()) };
  books.delete(mailbox);
  books.set(mailbox, book);
  if (books.size > KEPT) books.delete(books.keys().next().value!);
  return book;
}
