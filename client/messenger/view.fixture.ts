// For tests of what is drawn: the chat window with both halves of the messenger, and a server that answers as it is told.
import { $ } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { server, showChats } from './messenger.fixture.ts';
import type { ChatMessage, ChatPage, LatestMessage } from './rules/records.ts';
import '#ui/look.css';
import './messages.css';

/** What the server keeps of each conversation, oldest first; a read gives the last of them. */
export const kept: Record<string, ChatMessage[]> = {};
const PAGE = 100;

/** Once for each file: the view is installed on this page. Sizes are those of a window of 1200 × 700. */
export function showChatWindow(): void {
  showChats();
  state.chatsRead = true;
  state.contactsRead = true;
  document.body.className = 'embed-messages chat-open';
  document.body.replaceChildren($('#messagesView'), $('#toastRegion'));
  Object.assign($('#messagesView').style, { height: '700px' });
  $('#chatContacts').hidden = false;
  $('#chatHead').hidden = false;
  server.answer = ({ path, query }) => {
    if (path !== '/api/messages') return {};
    const all = kept[query.target!] ?? [];
    const end = query.before ? all.findIndex(({ id }) => id === query.before) : all.length;
    const messages = all.slice(Math.max(0, end - PAGE), end);
    return { messages, more: end > PAGE, stamp: String(all.length), receipts: {} } satisfies ChatPage;
  };
}

export const list = (): HTMLElement => $('#teamMessageList');
export const shownIds = (): string[] =>
  [...list().querySelectorAll('article')].map(({ dataset }) => dataset.messageIds ?? dataset.messageId!);
export const aFrame = (): Promise<unknown> => new Promise(requestAnimationFrame);

export const latest = (more: Partial<LatestMessage> = {}): LatestMessage => ({
  sentAt: '2026-05-04T10:00:00Z',
  kind: 'message',
  own: false,
  sender: 'jonas@zunt.example',
  senderProfileId: 'jonas',
  text: 'Hello',
  unread: 0,
  online: false,
  often: 0,
  ...more,
});

export { state };
