// The chat inside a window of an office room: its calls open in that room. The room hears them on a channel with its own key.

import { newId } from '#page/rules/new-id.ts';
import { canTalk, openChannel } from '#windows/channel.ts';

const ANSWERS_MS = 1200;

export function startChatRoomBridge(): void {
  const key = new URLSearchParams(location.search).get('chatRoom') ?? '';
  if (!/^[0-9a-f-]{36}$/.test(key) || !canTalk) return;
  const channel = openChannel<object, { type?: unknown; request?: unknown; accepted?: unknown }>(`zunt-chat-room:${key}`);
  window.zuntChatRoomCall = (url, name) =>
    new Promise((resolve) => {
      const request = newId();
      const waiting = new AbortController();
      const end = (accepted: boolean): void => {
        clearTimeout(timer);
        waiting.abort();
        resolve(accepted);
      };
      const timer = setTimeout(end, ANSWERS_MS, false);
      channel.hear((data) => data?.type === 'opened' && data.request === request && end(data.accepted === true), waiting);
      // Only the call's own address: how this chat would have opened it does not matter there.
      channel.tell({ type: 'open', request, url: String(url).split('?')[0], name });
    });
  addEventListener('pagehide', () => channel.close(), { once: true });
}
