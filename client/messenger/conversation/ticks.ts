// The ticks of one's own messages: sent, delivered, read.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { type Tick, tickOf } from '../rules/message-text.ts';
import type { ChatMessage, ChatReceipts } from '../rules/records.ts';

const TICK_LABEL: Record<Tick, string> = { sent: 'Sent', delivered: 'Delivered', read: 'Read' };

/** How far the others have received and read the open conversation. */
let receipts: ChatReceipts = {};
const sentAts = new WeakMap<Element, Pick<ChatMessage, 'sentAt'>>();

export function ticks(message: ChatMessage): HTMLElement {
  const tick = tickOf(message, receipts);
  const label = TICK_LABEL[tick];
  const node = h(
    'span',
    { class: `chat-ticks is-${tick}`, role: 'img', 'aria-label': label, title: label },
    icon(tick === 'sent' ? 'i-check' : 'i-check-check'),
  );
  sentAts.set(node, message);
  return node;
}

/** Takes newer receipts; ticks that they change are drawn anew. */
export function takeReceipts(newer: ChatReceipts): void {
  if (newer.delivered === receipts.delivered && newer.read === receipts.read) return;
  receipts = newer;
  for (const node of $('#teamMessageList').querySelectorAll('.chat-ticks')) {
    const message = sentAts.get(node) as ChatMessage | undefined;
    if (message && !node.classList.contains(`is-${tickOf(message, receipts)}`)) node.replaceWith(ticks(message));
  }
}
