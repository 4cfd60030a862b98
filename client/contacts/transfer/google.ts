// The Google account that a mailbox is connected with. The server reads its contacts.
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { $ } from '../dom.ts';
import type { CloudContacts, ContactSyncStatus } from '../rules/address-books.ts';
import { state } from '../state.ts';
import { syncContacts } from './sync.ts';

const addressOf = (profile: string): string => `/api/mailboxes/${encodeURIComponent(profile)}/contact-sync`;

function renderContactSyncStatus({ google }: ContactSyncStatus): void {
  const last = google?.lastSyncedAt ? `last synced ${new Date(google.lastSyncedAt).toLocaleString()}` : 'never synced yet';
  $('#contactSyncGoogleStatus').textContent = google ? `Connected as ${google.email} - ${last}` : 'Not connected';
  $('#contactSyncGoogleConnect').hidden = !!google;
  $('#contactSyncGoogleRun').hidden = !google;
  $('#contactSyncGoogleDisconnect').hidden = !google;
}

/** Without an answer the buttons stay as they are, and still work. */
export async function loadContactSyncStatus(): Promise<void> {
  const { profile } = state;
  const status = await api<ContactSyncStatus>(addressOf(profile)).catch(() => undefined);
  if (status && state.profile === profile) renderContactSyncStatus(status);
}

/** Google shows its question in no frame, so it takes the whole page's place. */
export async function connectGoogleContacts(): Promise<void> {
  if (await mayLeave())
    (window.top ?? window).location.assign(`/auth/contacts/google/start?${new URLSearchParams({ profile: state.profile })}`);
}

export async function runGoogleContactSync(): Promise<void> {
  const { profile } = state;
  const button = $('#contactSyncGoogleRun');
  setLoading(button, true, 'Syncing…');
  try {
    const { contacts } = await api<CloudContacts>(`${addressOf(profile)}/google/run`, { method: 'POST', body: '{}' });
    if (contacts.length > 0) await syncContacts(contacts, profile);
    else toast('No Google contacts found');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
    await loadContactSyncStatus();
  }
}

export async function disconnectGoogleContactSync(): Promise<void> {
  if (!confirm('Disconnect Google Contacts? You can reconnect any time.')) return;
  try {
    await api(`${addressOf(state.profile)}/google`, { method: 'DELETE' });
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  await loadContactSyncStatus();
}
