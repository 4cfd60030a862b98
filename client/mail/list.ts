import { $ } from '../core/dom.ts';
import { state } from '../core/state.ts';
import { api } from '../page/api.ts';
import { formatDate, initials } from '../page/format.ts';
import { drawList } from '../ui/draw-list.ts';
import { h } from '../ui/h.ts';
import { newest } from '../ui/newest.ts';
import type { Mailbox, MailSummary } from './services.ts';

const loads = newest();

export async function loadMessages(): Promise<void> {
  const wanted = loads();
  const { mailboxes } = await api<{ mailboxes: Mailbox[] }>('/api/mailboxes');
  state.mailboxes = mailboxes;
  state.profile = mailboxes[0]!.id;
  const { messages } = await api<{ messages: MailSummary[] }>(
    `/api/mail?${new URLSearchParams({ profile: state.profile, folder: state.folder, top: '60' })}`,
  );
  if (!wanted()) return;
  state.messages = messages;
  $('#messageTotal').textContent = `${messages.length} messages`;
  drawList($('#messageList'), messages, {
    key: (message) => message.id,
    mark: (message) => JSON.stringify(message),
    draw: (message) =>
      h(
        'button',
        { class: message.isRead ? 'row' : 'row unread', role: 'listitem' },
        h('span', { class: 'avatar' }, initials(message.from?.name)),
        h('span', { class: 'title' }, message.from?.name || message.from?.address),
        h('span', { class: 'time' }, formatDate(message.receivedAt)),
        h('span', { class: 'detail' }, message.subject),
      ),
  });
}
