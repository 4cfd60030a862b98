// Whom this device remembers for a mailbox, and where the first of them come from.
import { type ContactsAnswer, wholeContacts } from '#contacts/rules/answers.ts';
import type { StoredContact } from '#contacts/rules/contact.ts';
import type { MailAddress, MailListAnswer, MailSummary } from '#mail/rules/records.ts';
import { api } from '#page/asking/api.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { state } from '#page/state.ts';
import { peopleOf, type RecipientHistoryEntry, readHistory, withPeople } from '../rules/recipient-history.ts';

/** Nobody is remembered while nobody is signed in, or for no mailbox. */
export const recipientHistoryKey = (profile: string = state.profile): string =>
  state.identity?.id && profile ? ownKey('zunt-recipients:') + profile : '';

export const readRecipientHistory = (key: string): RecipientHistoryEntry[] => (key ? readHistory(recall(key)) : []);

export function rememberRecipients(people: Iterable<MailAddress>, key: string = recipientHistoryKey()): void {
  if (key) remember(key, JSON.stringify(withPeople(readRecipientHistory(key), people, Date.now())));
}

/** Remembers whom a list names, each for the mailbox that the message belongs to. */
export function rememberMessageRecipients(messages: readonly MailSummary[]): void {
  for (const mailbox of new Set(messages.map(({ profile }) => profile))) {
    const own = messages.filter(({ profile }) => profile === mailbox);
    rememberRecipients(peopleOf(own), recipientHistoryKey(mailbox));
  }
}

/** The address books of other mailboxes than the page's active one. */
const books = new Map<string, readonly StoredContact[]>();

export const contactsOf = (profile: string): readonly StoredContact[] =>
  profile === state.profile && state.contacts.length > 0 ? state.contacts : (books.get(profile) ?? []);

const awaited = new Set<string>();
/** Until its address book is there, a mailbox knows only some of those who have a name. */
export const isBookAwaited = (profile: string): boolean => awaited.has(profile);

async function loadContacts(profile: string): Promise<void> {
  if (contactsOf(profile).length > 0) return;
  awaited.add(profile);
  try {
    const { contacts } = await api<ContactsAnswer>(`/api/contacts?${new URLSearchParams({ profile })}`);
    books.set(profile, wholeContacts(contacts));
  } finally {
    awaited.delete(profile);
  }
}

const LATEST = 100;
const loaded = new Set<string>();

/** Learns from a mailbox's latest mail and its address book, once while the page is open. True when there may be somebody new. */
export async function loadRecipientHistory(profile: string): Promise<boolean> {
  const key = recipientHistoryKey(profile);
  if (!key || loaded.has(key)) return false;
  loaded.add(key);
  const ask = (folder: string) => api<MailListAnswer>(`/api/mail?${new URLSearchParams({ profile, folder, top: String(LATEST) })}`);
  const [book, ...answers] = await Promise.allSettled([loadContacts(profile), ask('inbox'), ask('sent')]);
  rememberRecipients(
    answers.flatMap((answer) => (answer.status === 'fulfilled' ? peopleOf(answer.value.messages ?? []) : [])),
    key,
  );
  if ([book, ...answers].some(({ status }) => status === 'rejected')) loaded.delete(key);
  return true;
}
