// The chat inside a window of an office room: its calls open in that room. The room hears them on a channel with its own key.

import { newId } from '#page/rules/new-id.ts';

const ANSWERS_MS = 1200;

export function startChatRoomBridge(): void {
  const key = new URLSearchParams(location.search).get('chatRoom') ?? '';
  if (!/^[0-9a-f-]{36}$/.test(key) || typeof BroadcastChannel !== 'function') return;
  const channel = new BroadcastChannel(`zunt-chat-room:${key}`);
  window.zuntChatRoomCall = (url, name) =>
    new Promise((resolve) => {
      const request = newId();
      const end = (accepted: boolean): void => {
        clearTimeout(timer);
        channel.removeEventListener('message', hear);
        resolve(accepted);
      };
      const hear = ({ data }: MessageEvent<{ type?: unknown; request?: unknown; accepted?: unknown } | null>): void => {
        if (data?.type === 'opened' && data.request === request) end(data.accepted === true);
      };
      const timer = setTimeout(end, ANSWERS_MS, false);
      channel.addEventListener('message', hear);
      // Only the call's own address: how this chat would have opened it does not matter there.
      channel.postMessage({ type: 'open', request, url: String(url).split('?')[0], name });
    });
  addEventListener('pagehide', () => channel.close(), { once: true });
}
