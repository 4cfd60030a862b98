import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { announce } from '#page/drawing/announce.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import type { LatestAnswer } from '../rules/records.ts';
import { state } from '../state.ts';
import { renderChatContacts } from '../the-view.ts';
import { followArranged } from './arranged.ts';
import { loadMessageDirectory } from './directory.ts';
import { chatEntries } from './entries.ts';

const order = answerOrder();

/** Reads each conversation's latest message for the chat list. Fails in silence: the next poll reads it again. */
export async function loadMessageLatest(): Promise<void> {
  const { profile, identity } = state;
  if (!CHAT_WINDOW || !profile) return;
  const isWanted = order.read();
  try {
    // Without the directory there is nobody to list.
    if (state.chatsRead === false) await loadMessageDirectory();
    const { latest = {}, arranged } = await api<LatestAnswer>(`/api/messages/latest?${new URLSearchParams({ profile })}`);
    if (state.profile !== profile || state.identity?.id !== identity?.id || !isWanted()) return;
    const before = state.chatsRead ? state.messageLatest : undefined;
    state.messageLatest = latest;
    followArranged(profile, arranged);
    state.chatsRead = true;
    await meetNewcomers(profile, Object.keys(latest));
    if (before) announceNew(before);
  } catch {
    // What the list shows stays.
    state.chatsRead ??= false;
  }
  renderChatContacts();
  void services.contacts?.mountLatestFaces?.();
}

/** The open chat reads its messages out itself. */
function announceNew(before: typeof state.messageLatest): void {
  const unread = (latest: typeof before, key: string): number => latest[key]?.unread ?? 0;
  const from = chatEntries().filter(({ key }) => key !== state.messageTarget && unread(state.messageLatest, key) > unread(before, key));
  if (from.length > 0) announce(`New message from ${from.map(({ name }) => name).join(', ')}`);
}

/** Whom no directory names; it is not read again for them. */
const strangers = new Set<string>();

/** Somebody may have made a group, or joined the platform, since the directory was read: without it, what they write would show nowhere. */
async function meetNewcomers(profile: string, keys: readonly string[]): Promise<void> {
  const unknown = (): string[] => {
    const known = new Set(chatEntries().map(({ key }) => key));
    return keys.filter((key) => !known.has(key)).map((key) => `${profile} ${key}`);
  };
  if (unknown().every((stranger) => strangers.has(stranger))) return;
  await loadMessageDirectory();
  if (state.profile === profile) for (const stranger of unknown()) strangers.add(stranger);
}
