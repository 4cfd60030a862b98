// Keeps the open conversation and the chat list of the chat window current: one question at a time, 5 s after the last answer.
import { api } from '#page/asking/api.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showGuestConversation } from '../invitations/guest-conversation.ts';
import { invitationAnswers, loadMeetingInvitations } from '../invitations/invitations.ts';
import { chatPlace, outboxOwner, placeQuery } from '../place.ts';
import { messageMarks } from '../rules/message-marks.ts';
import type { ChatMessage, ChatPage } from '../rules/records.ts';
import { state } from '../state.ts';
import { messagesWindow } from '../the-view.ts';
import { chatOutbox } from '../writing/outbox.ts';
import { showPendingChat } from '../writing/pending-lines.ts';
import { beginRead, drawnConversation, renderTeamMessages, takeMembers } from './read.ts';

const EVERY = 5000;
/** The line can swallow a question, and the next one comes soon. */
const ANSWERED_WITHIN = 10_000;
/** The chat list changes less often than the conversation. */
const LATEST_EVERY = 3;

/** The conversation that was asked for last. While it stays as it is, the server need not send it again. */
let snapshot: { key: string; messages: readonly ChatMessage[]; stamp: string } | undefined;
let isPolling = false;
let timer: ReturnType<typeof setTimeout> | undefined;
let count = 0;

export async function pollChat(): Promise<void> {
  if (isPolling) return;
  clearTimeout(timer);
  isPolling = true;
  try {
    await refreshChat();
  } finally {
    isPolling = false;
    timer = setTimeout(pollChat, EVERY);
  }
}

export function startPolling(): void {
  const wakeUp = (): void => {
    if (document.hidden) return;
    count = LATEST_EVERY - 1;
    void pollChat();
  };
  document.addEventListener('visibilitychange', wakeUp);
  addEventListener('pageshow', ({ persisted }) => persisted && wakeUp());
  void pollChat();
}

async function refreshChat(): Promise<void> {
  if (outboxOwner()) {
    showPendingChat();
    if (!chatOutbox().isWaiting()) void chatOutbox().flush();
  }
  if (!CHAT_WINDOW || document.hidden) return;
  // A poll that found nobody is followed by the next one.
  if (state.chatEntry) await readOpenChat().catch(() => {});
  count += 1;
  if (count % LATEST_EVERY === 0) void loadMessageLatest();
}

async function readOpenChat(): Promise<void> {
  const place = chatPlace();
  if (!place.target) {
    await readGuestAnswers();
    return;
  }
  const read = beginRead(place);
  const key = JSON.stringify([outboxOwner(), place.target]);
  const before = snapshot?.key === key ? snapshot : undefined;
  const signal = AbortSignal.timeout(ANSWERED_WITHIN);
  const query = `${placeQuery(place)}&known=${encodeURIComponent(before?.stamp ?? '')}`;
  const page = await api<ChatPage>(`/api/messages?${query}`, { signal });
  if (!read.isWanted()) return;
  takeMembers(place, page);
  const messages = (page.unchanged ? before?.messages : page.messages) ?? [];
  if (page.stamp) snapshot = { key, messages, stamp: page.stamp };

  const answers = invitationAnswers();
  if (messages.some(({ invitation }) => invitation)) await loadMeetingInvitations();
  if (!read.isWanted()) return;
  const { lastId, marks } = drawnConversation();
  if (messageMarks(messages) === marks && invitationAnswers() === answers) {
    (await messagesWindow()).showStatus(page);
    return;
  }
  const last = messages.at(-1);
  if (last && lastId && last.id !== lastId && last.senderId !== place.identity) void ringForMessage();
  // The chat list says the same as the conversation beside it.
  if (last?.id !== lastId) void loadMessageLatest();
  read.accept();
  await renderTeamMessages(messages, page);
}

/** A guest's chat shows nothing but the invitations that they got. */
async function readGuestAnswers(): Promise<void> {
  const { chatEntry: guest } = state;
  const answers = invitationAnswers();
  await loadMeetingInvitations();
  if (guest && state.chatEntry?.key === guest.key && invitationAnswers() !== answers) await showGuestConversation(guest);
}

async function ringForMessage(): Promise<void> {
  try {
    (await services.loadCallTones?.())?.messageTone();
  } catch {
    // The message is there all the same.
  }
}
