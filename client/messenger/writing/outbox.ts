// The texts that are on their way, and the lines above the writing box that tell of them.

import { api } from '#page/api.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { loadMessageLatest, POLL_TIMEOUT } from '../chat-list/latest.ts';
import { showSent } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { chatPlace, openTarget } from '../place.ts';
import type { ChatPost, SentAnswer } from '../rules/records.ts';
import { type OutboxRow, type TextOutbox, textOutbox } from '../rules/text-outbox.ts';
import { state } from '../state.ts';

/** Nothing is said of a text that arrives at once. */
const QUIET_MS = 700;
const SHOWN_TEXT = 60;

let outbox: TextOutbox<ChatPost> | undefined;

/** Person and mailbox together: nobody's texts go out under another name. Empty while either is missing. */
export const outboxOwner = (): string => (state.identity?.id && state.profile ? JSON.stringify([state.identity.id, state.profile]) : '');

export function chatOutbox(): TextOutbox<ChatPost> {
  if (!outbox) {
    outbox = textOutbox<ChatPost>({
      storage: tabStorage(),
      owner: outboxOwner,
      online: () => navigator.onLine,
      changed: showPendingChat,
      send: sendText,
    });
    addEventListener('online', () => void outbox!.flush());
  }
  return outbox;
}

function tabStorage(): Storage | undefined {
  try {
    return sessionStorage;
  } catch {
    return undefined;
  }
}

async function sendText(post: ChatPost, clientMessageId: string): Promise<SentAnswer> {
  const signal = AbortSignal.timeout(POLL_TIMEOUT);
  const answer = await api<SentAnswer>('/api/messages', { method: 'POST', body: JSON.stringify({ ...post, clientMessageId }), signal });
  if (answer.message?.id) {
    // Another mailbox may be at work by now, with a chat of the same person.
    if (post.profile === state.profile) showSent(chatPlace(post.target), answer.message);
    void loadMessageLatest();
  }
  return answer;
}

let later: ReturnType<typeof setTimeout> | undefined;

/** Draws a line for each text of the open conversation that waits, or that the server refused. */
export function showPendingChat(): void {
  clearTimeout(later);
  if (!outbox) return;
  const form = $('#teamMessageForm');
  const target = openTarget();
  const waiting = target ? outbox.items().filter(({ message }) => message.target === target) : [];
  const isQuiet = ({ error, order }: OutboxRow<ChatPost>): boolean => !error && navigator.onLine && Date.now() - order < QUIET_MS;
  const shown = waiting.filter((row) => !isQuiet(row));
  if (shown.length < waiting.length) later = setTimeout(showPendingChat, QUIET_MS);
  let panel = form.querySelector('[data-chat-outbox]');
  if (shown.length === 0) {
    panel?.remove();
    return;
  }
  if (!panel) {
    panel = h('div', { class: 'chat-outbox', role: 'status', 'data-chat-outbox': true });
    form.prepend(panel);
  }
  drawList(panel, shown, { key: ({ id }) => id, mark: ({ error = '' }) => error, draw: pendingLine });
}

function pendingLine(row: OutboxRow<ChatPost>): HTMLElement {
  const text = `${row.error ?? 'Waiting to send'} · ${[...(row.message.body ?? '')].slice(0, SHOWN_TEXT).join('')}`;
  return h(
    'p',
    { class: row.error ? 'is-refused' : '' },
    h('span', {}, text),
    row.error !== undefined && [
      h('button', { class: 'text-button', type: 'button', onclick: () => outbox!.retry(row) }, 'Retry'),
      h('button', { class: 'text-button', type: 'button', onclick: () => outbox!.remove(row) }, 'Discard'),
    ],
  );
}
