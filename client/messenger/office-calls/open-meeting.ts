// Where a meeting of the chat opens: in the office room around it, on the desk, in a window of its own, else in this window.
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { APP_OWN_FRAME, CHAT_FLOATING, CHAT_MEETING_IN_PAGE, CHAT_WINDOW } from '#page/page-flags.ts';
import { callCode, chatOfCall } from '../rules/office-calls.ts';
import { state } from '../state.ts';
import { watchCallWindow } from './call-window.ts';

declare global {
  interface Window {
    /** Of an office room that holds this page: opens a call there, and tells whether it did. */
    zuntChatRoomCall?(url: string, name: string): Promise<boolean>;
  }
}

const LONGEST_NAME = 80;

/** In the chat window: opens the chat with this key, when there is one. */
export const beside: { openChat(key: string): void } = { openChat() {} };

/** `conversation` is that of a call that came in; its chat opens beside the meeting. */
export async function openChatMeeting(joinUrl: string, conversation = ''): Promise<void> {
  const link = URL.parse(joinUrl, location.origin);
  if (link?.origin !== location.origin) return;
  const name = (state.identity?.name ?? '').slice(0, LONGEST_NAME);
  if (await opensInRoom(joinUrl, name)) return;

  const code = callCode(joinUrl, location.origin);
  const meeting = { url: `/c/${code}`, name };
  if (CHAT_MEETING_IN_PAGE && !window.zuntDesktopWindow) {
    tellEmbeddingPage('open-meeting', meeting);
    return;
  }
  link.searchParams.set('answered', '1');
  if (name) link.searchParams.set('name', name);
  link.searchParams.set('messages', '1');

  const app = window.zuntNativeDesktop?.() ?? window.zuntDesktop;
  if (CHAT_WINDOW && window === window.top && !app?.openWindow) {
    link.searchParams.set('returnToChat', '1');
    location.assign(link);
    return;
  }
  if (window.zuntDesktopWindow) {
    if (CHAT_WINDOW && code) watchCallWindow(code);
    const look = { name: `zunt-call-${code || 'meeting'}`, title: 'Video conference', width: 1100, height: 820 };
    if (window.zuntDesktopWindow(link.pathname + link.search, look)) {
      if (CHAT_WINDOW && conversation) beside.openChat(chatOfCall(conversation, state.profile));
      return;
    }
  }
  if (window !== window.parent && (APP_OWN_FRAME || CHAT_FLOATING)) {
    parent.postMessage({ source: 'zunt-window', type: 'open-meeting', ...meeting }, location.origin);
    return;
  }
  location.assign(link);
}

async function opensInRoom(link: string, name: string): Promise<boolean> {
  try {
    return (await window.zuntChatRoomCall?.(link, name)) === true;
  } catch {
    return false;
  }
}
