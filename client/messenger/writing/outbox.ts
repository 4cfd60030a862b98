// The texts that are on their way.

import { api } from '#page/asking/api.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { drawnConversation, showSent } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { chatPlace, outboxOwner } from '../place.ts';
import { quotedWords } from '../rules/message-text.ts';
import { OUTBOX_KEYS } from '../rules/outbox-keys.ts';
import type { ChatDraft, ChatPost, SentAnswer } from '../rules/records.ts';
import { isPast, type OutboxRow, type TextOutbox, textOutbox } from '../rules/text-outbox.ts';
import { state } from '../state.ts';
import { addPendingLines, type PendingLine, QUIET_MS, showPendingChat } from './pending-lines.ts';
import { returnWords } from './writing-box.ts';

let outbox: TextOutbox<ChatPost> | undefined;

export function chatOutbox(): TextOutbox<ChatPost> {
  if (!outbox) {
    outbox = textOutbox<ChatPost>({
      storage: deviceStorage(),
      owner: outboxOwner,
      online: () => navigator.onLine,
      changed: showPendingChat,
      send: sendText,
      alone: oneAtATime,
    });
    addEventListener('online', () => void outbox!.flush());
    // Another page has sent or taken back what it shares with this one.
    addEventListener('storage', ({ key }) => key?.startsWith(OUTBOX_KEYS) && showPendingChat());
    addPendingLines(linesOf);
  }
  return outbox;
}

function deviceStorage(): Storage | undefined {
  try {
    return localStorage;
  } catch {
    return undefined;
  }
}

/** A page that the device has put to sleep in the midst of it holds the others up no longer than this. */
const LONGEST_TURN = 15_000;

async function oneAtATime(work: () => Promise<void>): Promise<void> {
  if (!navigator.locks) return work();
  let isMine = false;
  try {
    await navigator.locks.request(OUTBOX_KEYS + outboxOwner(), { signal: AbortSignal.timeout(LONGEST_TURN) }, () => {
      isMine = true;
      return work();
    });
  } catch (failure) {
    if (isMine) throw failure;
    // The server takes each text once, whoever sends it.
    await work();
  }
}

async function sendText(post: ChatPost, clientMessageId: string): Promise<SentAnswer> {
  const message = await postChatMessage(api, { ...post, clientMessageId }, { isKept: true });
  if (message?.id) {
    // Another mailbox may be at work by now, with a chat of the same person.
    if (post.profile === state.profile) showSent(chatPlace(post.target), message);
    void loadMessageLatest();
  }
  return { message };
}

let later: ReturnType<typeof setTimeout> | undefined;

function linesOf(target: string): PendingLine[] {
  clearTimeout(later);
  const waiting = outbox!.items().filter(({ message }) => message.target === target);
  const isQuiet = ({ error, order }: OutboxRow<ChatPost>): boolean => !error && navigator.onLine && Math.abs(Date.now() - order) < QUIET_MS;
  const shown = waiting.filter((row) => !isQuiet(row));
  if (shown.length < waiting.length) later = setTimeout(showPendingChat, QUIET_MS);
  return shown.map((row) => {
    const { id, order, error, message } = row;
    const news = error ?? (isPast(order) ? 'Not sent' : 'Waiting to send');
    const choices: PendingLine['choices'] = [
      ['Retry', () => outbox!.retry(row)],
      ['Edit', () => writeAgain(row)],
      ['Discard', () => outbox!.remove(row)],
    ];
    return { id, news, words: message.body ?? '', choices: error || isPast(order) ? choices : undefined };
  });
}

/** Puts a text that doesn't go back into the box, in front of what stands there. */
function writeAgain(row: OutboxRow<ChatPost>): void {
  const { target, body = '', replyTo } = row.message;
  outbox!.remove(row);
  returnWords(chatPlace(target).key, { text: body, draft: replyTo ? replyAgain(replyTo) : undefined });
  $('#teamMessageBody').focus();
}

function replyAgain(replyTo: string): ChatDraft {
  const message = drawnConversation().messages.find(({ id }) => id === replyTo);
  return { replyTo, who: message?.sender ?? '', what: message ? quotedWords(message, state.meetingInvitations) : 'Reply', picture: '' };
}
