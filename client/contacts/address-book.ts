// The active mailbox's contacts: reading them, and every change that the server keeps.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { saveChanges } from '#page/forms/save-changes.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { newest } from '#ui/newest.ts';
import { loadCrossedData } from './crossed-data.ts';
import { type ContactsAnswer, wholeContacts } from './rules/answers.ts';
import { CARD_WORDS, cardRecord } from './rules/card-changes.ts';
import { type Contact, type ContactEmail, mergeContacts, type StoredContact } from './rules/contact.ts';
import { isMailboxContact, mailboxContactId } from './rules/contact-list.ts';
import { bookOf, contactsOf } from './search.ts';
import { state } from './state.ts';

const FIRST_PIECE = 200;

/** The state of the book that is shown, so that it is only sent again when it has changed. */
let shown: { contacts: readonly StoredContact[]; version?: string } | undefined;

const reads = newest();
let latest: Promise<void> = Promise.resolve();
const followers: ((news: BookNews) => unknown)[] = [];
const newCards = requestIds();

interface BookNews {
  failed?: true;
}

/** Calls back whenever another list of contacts is there, or could not be had. */
export function followContacts(follower: (news: BookNews) => unknown): void {
  followers.push(follower);
}

export function showContacts(contacts: StoredContact[], version?: string): void {
  shown = { contacts, version };
  state.contacts = contacts;
  contactsOf.take(state.profile, contacts);
  tell({});
  services.messenger?.renderChatContacts?.();
}

const tell = (news: BookNews): void => {
  for (const follower of followers) follower(news);
};

/** Loads the list afresh; a failure is shown, unless nobody asked, and thrown on when the caller goes on with the list. */
export function loadContacts({ propagate = false, quietly = false } = {}): Promise<void> {
  latest = load(propagate, quietly);
  return latest;
}

async function load(propagate: boolean, quietly: boolean): Promise<void> {
  const { profile } = state;
  if (!profile) return;
  if (!quietly) void loadCrossedData();
  const wanted = reads();
  state.contactsRead ||= undefined;
  const known = shown?.contacts === state.contacts ? shown.version : undefined;
  try {
    const isFirst = state.contacts.length === 0;
    const ask = (more: Record<string, string> = {}): Promise<ContactsAnswer> =>
      api<ContactsAnswer>(`/api/contacts?${new URLSearchParams({ profile, ...more })}`);
    let { contacts, version, more } = await ask({ ...(known && { known }), ...(isFirst && { first: String(FIRST_PIECE) }) });
    if (more && wanted() && state.profile === profile) {
      // A book of thousands shows its beginning while the rest is on its way.
      showContacts(wholeContacts(contacts));
      ({ contacts, version, more } = await ask());
    }
    if (!wanted()) return latest;
    if (state.profile !== profile) return;
    state.contactsRead = true;
    if (!known || version !== known) showContacts(wholeContacts(contacts), version);
    else if (!quietly) tell({});
  } catch (failure) {
    if (state.profile === profile && wanted()) {
      state.contactsRead ??= false;
      services.messenger?.renderChatContacts?.();
      if (!quietly) {
        toast((failure as Error).message, 'error');
        tell({ failed: true });
      }
    }
    if (propagate) throw failure;
  }
}

/** Of a large book only the beginning may be there yet. */
export const isWholeBook = (): boolean => shown?.contacts === state.contacts && !!shown.version;

/** A short wait is not worth a word; after that the person hears of it and has what they typed. */
const WAITS = [700, 2000];
const send = (method: string, path: string, body: object): Promise<unknown> =>
  busy(() => {
    const text = JSON.stringify(body);
    return retry(() => api(path, { method, body: text, signal: soonHeard(text.length) }), { waits: WAITS });
  });

const addressOf = (id: string): string => `/api/contacts/${encodeURIComponent(id)}`;

const tellSaved = (profile: string): void => tellOtherWindows('record-saved', { record: bookOf(profile) });

/** Saves new cards, also where one of the same person is there. Sent again, they are taken once. */
export async function addContacts(profile: string, contacts: readonly object[]): Promise<void> {
  const body = { profile, contacts, allowConsent: true, asNew: true };
  await send('POST', '/api/contacts/import', { ...body, requestId: newCards.of(body) });
  newCards.taken(body);
  tellSaved(profile);
}

/** Takes contacts from elsewhere. One that is there already takes what they say. */
export async function bringContacts(profile: string, contacts: readonly object[]): Promise<void> {
  const body = { profile, contacts };
  await send('POST', '/api/contacts/import', { ...body, requestId: newCards.of(body) });
  newCards.taken(body);
  tellSaved(profile);
}

/** A contact got a mailbox of the house, whose entry in the book is their card from now on. Their own address stays behind it. */
export async function moveToMailbox(profile: string, contact: Partial<Contact>, mailbox: { id: string; address: string }): Promise<void> {
  const isOther = ({ value }: ContactEmail): boolean => value.toLowerCase() !== mailbox.address.toLowerCase();
  const card = { ...contact, emails: [{ label: 'work' as const, value: mailbox.address }, ...(contact.emails ?? []).filter(isOther)] };
  const entry = mailboxContactId(mailbox.id);
  // The mailbox may have been there before, with notes of its own.
  const there = state.profile === profile && state.contacts.find(({ id }) => id === entry);
  const joined = there ? mergeContacts(card, { ...there, emails: there.emails.filter(isOther) }) : card;
  const body = { profile, contacts: [joined], allowConsent: true };
  await send('POST', '/api/contacts/import', { ...body, requestId: newCards.of(body) });
  newCards.taken(body);
  tellSaved(profile);
}

/**
 * Saves what a person changed on a card: `contact` is what this window knew of it. False when somebody else had changed the same, and the
 * person went back to look.
 */
export async function changeContact(profile: string, contact: StoredContact, edited: object, seen: object = contact): Promise<boolean> {
  const edit = { before: cardRecord(seen), after: cardRecord(edited), record: `contact/${contact.id}` };
  const answer = await saveChanges(
    edit,
    (changes) =>
      isMailboxContact(contact)
        ? send('POST', '/api/contacts/import', { profile, contacts: [edited], allowConsent: true, changes })
        : send('PUT', addressOf(contact.id), { profile, contact: edited, changes }),
    CARD_WORDS,
  );
  if (answer) tellSaved(profile);
  return !!answer;
}

/**
 * Somebody who is there no more has been deleted, perhaps by the request whose answer was lost. Another card that took in what this one
 * said takes its face as well; where it took in `merged`, the card only goes as long as it says no more than that.
 */
export async function deleteContact(
  profile: string,
  id: string,
  { into = '', merged }: { into?: string; merged?: object } = {},
): Promise<void> {
  await send('DELETE', addressOf(id), { profile, mergedInto: into, ...(merged && { merged: cardRecord(merged) }) }).catch(
    (failure: { status?: number }) => {
      if (failure.status !== 404) throw failure;
    },
  );
  tellSaved(profile);
}

hearOtherWindows('record-saved', ({ record }) => {
  if (record === bookOf(state.profile)) void loadContacts({ quietly: true });
});

const LOOK_AGAIN_MS = 15_000;

/** Somebody else may keep the same book elsewhere: while it is open, it shows what they save. Called once. */
export function followOthers(isOpen: () => boolean): void {
  const look = (): void => {
    if (!document.hidden && isOpen()) void loadContacts({ quietly: true });
  };
  document.addEventListener('visibilitychange', look);
  setInterval(look, LOOK_AGAIN_MS);
}
