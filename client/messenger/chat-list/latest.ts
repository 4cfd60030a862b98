import { api } from '#page/api.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import type { LatestAnswer } from '../rules/records.ts';
import { state } from '../state.ts';
import { renderChatContacts } from '../the-view.ts';
import { loadMessageDirectory } from './directory.ts';

export const POLL_TIMEOUT = 10_000;

/** Reads each conversation's latest message for the chat list. Fails in silence: the next poll reads it again. */
export async function loadMessageLatest(): Promise<void> {
  const { profile, identity } = state;
  if (!CHAT_WINDOW || !profile) return;
  try {
    // Without the directory there is nobody to list.
    if (state.chatsRead === false) await loadMessageDirectory();
    const signal = AbortSignal.timeout(POLL_TIMEOUT);
    const { latest = {} } = await api<LatestAnswer>(`/api/messages/latest?${new URLSearchParams({ profile })}`, { signal });
    if (state.profile !== profile || state.identity?.id !== identity?.id) return;
    state.messageLatest = latest;
    state.chatsRead = true;
  } catch {
    // What the list shows stays.
    state.chatsRead ??= false;
  }
  renderChatContacts();
  void services.contacts?.mountLatestFaces?.();
}
