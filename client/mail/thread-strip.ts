// The other messages of the open message's thread.

import { api } from '#page/asking/api.ts';
import { formatDate } from '#page/drawing/format.ts';
import { avatar } from '#page/people/avatar.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { messageTime } from './rules/merge.ts';
import type { MailListAnswer, MailSummary } from './rules/records.ts';
import { state } from './state.ts';

/** Never rejects: a thread that cannot be had is not shown. It waits for what stands above it, so that it need not move. */
export async function renderThreadStrip(
  { id, conversationId }: MailSummary,
  profile: string,
  open: (message: MailSummary) => unknown,
  above?: Promise<unknown>,
): Promise<void> {
  const strip = $('#threadStrip');
  strip.hidden = true;
  strip.replaceChildren();
  state.threadRequest += 1;
  if (!conversationId) return;
  const request = state.threadRequest;
  const answer = await api<MailListAnswer>(
    `/api/mail/thread/${encodeURIComponent(conversationId)}?${new URLSearchParams({ profile })}`,
  ).catch(() => undefined);
  await above?.catch(() => {});
  if (request !== state.threadRequest || state.selected?.id !== id) return;
  const others = (answer?.messages ?? [])
    .filter((message) => message.id !== id)
    .sort((one, other) => messageTime(other) - messageTime(one));
  if (others.length === 0) return;
  const rows = others.map((message) => {
    const sender = message.from?.name || message.from?.address;
    const date = message.receivedAt || message.sentAt;
    return h(
      'button',
      { class: 'thread-row', type: 'button', onclick: () => open(message) },
      avatar({ name: message.from?.name, address: message.from?.address }),
      h('span', {}, sender || 'Unknown sender'),
      h('time', { class: 'quiet', datetime: date }, formatDate(date)),
    );
  });
  strip.append(h('h3', {}, `Thread · ${others.length + 1} messages`), ...rows);
  strip.hidden = false;
}
