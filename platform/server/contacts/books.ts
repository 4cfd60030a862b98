// Address books as they are sent. A large one takes a while to put together, so it is kept ready until somebody changes it.
import { type ContactsAnswer, type SentContact, sentContact } from '#contacts/rules/answers.ts';
import type { Platform } from '../base/platform.ts';
import { bookVersion, contactsOf } from './store.ts';

interface SentBook {
  version: string;
  contacts: readonly SentContact[];
  /** The whole as JSON. */
  answer: string;
}

const KEPT = 50;
/** By mailbox; the longest unasked comes first and goes first. */
const books = new Map<string, SentBook>();

function putTogether(platform: Platform, mailbox: string, version: string): SentBook {
  const contacts = contactsOf(platform, mailbox).map(sentContact);
  return { version, contacts, answer: JSON.stringify({ version, contacts } satisfies ContactsAnswer) };
}

/** The same one while nobody changes it. */
export function sentBook(platform: Platform, mailbox: string): SentBook {
  const version = bookVersion(platform, mailbox);
  const kept = books.get(mailbox);
  const book = kept?.version === version ? kept : putTogether(platform, mailbox, version);
  books.delete(mailbox);
  books.set(mailbox, book);
  if (books.size > KEPT) books.delete(books.keys().next().value!);
  return book;
}
