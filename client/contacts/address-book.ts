// The active mailbox's contacts: reading them, and every change that the server keeps.

import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { newest } from '#ui/newest.ts';
import { loadCrossedData } from './crossed-data.ts';
import type { ContactsAnswer } from './rules/answers.ts';
import type { StoredContact } from './rules/contact.ts';
import { isMailboxContact } from './rules/contact-list.ts';
import { contactsOf } from './search.ts';
import { state } from './state.ts';

const reads = newest();
let latest: Promise<void> = Promise.resolve();
const followers: ((failed: boolean) => unknown)[] = [];
const newCards = requestIds();

/** Calls back whenever another list of contacts is there, or could not be had. */
export function followContacts(follower: (failed: boolean) => unknown): void {
  followers.push(follower);
}

export function showContacts(contacts: StoredContact[]): void {
  state.contacts = contacts;
  contactsOf.take(state.profile, contacts);
  tell(false);
  services.messenger?.renderChatContacts?.();
}

const tell = (failed: boolean): void => {
  for (const follower of followers) follower(failed);
};

/** Loads the list afresh; a failure is shown, and thrown on when the caller goes on with the list. */
export function loadContacts({ propagate = false } = {}): Promise<void> {
  latest = load(propagate);
  return latest;
}

async function load(propagate: boolean): Promise<void> {
  const { profile } = state;
  if (!profile) return;
  void loadCrossedData();
  const wanted = reads();
  try {
    const { contacts = [] } = await api<ContactsAnswer>(`/api/contacts?${new URLSearchParams({ profile })}`);
    if (!wanted()) return latest;
    if (state.profile === profile) showContacts(contacts);
  } catch (failure) {
    if (state.profile === profile && wanted()) {
      toast((failure as Error).message, 'error');
      tell(true);
    }
    if (propagate) throw failure;
  }
}

/** A short wait is not worth a word; after that the person hears of it and has what they typed. */
const WAITS = [700, 2000];
const send = (method: string, path: string, body: object): Promise<unknown> =>
  busy(() => retry(() => api(path, { method, body: JSON.stringify(body) }), { waits: WAITS }));

const addressOf = (id: string): string => `/api/contacts/${encodeURIComponent(id)}`;

/** Saves new cards, also where one of the same person is there. Sent again, they are taken once. */
export async function addContacts(profile: string, contacts: readonly object[]): Promise<void> {
  const body = { profile, contacts, allowConsent: true, asNew: true };
  await send('POST', '/api/contacts/import', { ...body, requestId: newCards.of(body) });
  newCards.taken(body);
}

/** Saves what a person typed of somebody who is in the book. */
export async function changeContact(profile: string, id: string, contact: object): Promise<void> {
  if (isMailboxContact({ id })) await send('POST', '/api/contacts/import', { profile, contacts: [contact], allowConsent: true });
  else await send('PUT', addressOf(id), { profile, contact });
}

/** Somebody who is there no more has been deleted, perhaps by the request whose answer was lost. */
export async function deleteContact(profile: string, id: string): Promise<void> {
  await send('DELETE', addressOf(id), { profile }).catch((failure: { status?: number }) => {
    if (failure.status !== 404) throw failure;
  });
}
