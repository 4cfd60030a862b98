// Where a meeting of the chat opens: in the office room around it, on the desk, in a window of its own, else in this window.

import { noteAnsweredCall } from '#page/device/answered-calls.ts';
import { toast } from '#page/drawing/toast.ts';
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { APP_OWN_FRAME, CHAT_FLOATING, CHAT_MEETING_IN_PAGE, CHAT_WINDOW, launchQuery } from '#page/page-flags.ts';
import { readAddress } from '#page/rules/read-address.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { chatEntries } from '../chat-list/entries.ts';
import { callCode, chatOfCall } from '../rules/office-calls.ts';
import { state } from '../state.ts';
import { watchCallWindow } from './call-window.ts';

declare global {
  interface Window {
    /** Of an office room that holds this page: opens a call there, and tells whether it did. */
    zuntChatRoomCall?(url: string, name: string): Promise<boolean>;
  }
}

/** This page is a call itself, in the window of the chats, which come back after the next one. */
const IN_CHATS_PLACE = launchQuery.get('returnToChat') === '1';
const LONGEST_NAME = 80;
const TELL_MS = 400;

/** In the chat window: opens the chat with this key, when there is one. */
export const beside: { openChat(key: string): void } = { openChat() {} };

/**
 * Tells whether the person goes there: where this window itself would show the meeting, they may stay with what they have in hand.
 * `conversation` is that of a call that came in; its chat opens beside the meeting. `leaving` is called where this window goes there.
 */
export async function openChatMeeting(
  joinUrl: string,
  conversation = '',
  entering = (): void => {},
  leaving = (): void => {},
): Promise<boolean> {
  const link = readAddress(joinUrl, location.origin);
  if (link?.origin !== location.origin) return false;
  const name = (state.identity?.name ?? '').slice(0, LONGEST_NAME);
  const isElsewhere = (await opensInRoom(joinUrl, name)) || opensBeside(link, name, conversation);
  if (!isElsewhere && !(await mayLeaveChat())) return false;
  // Whatever is told to the server then outlives this page.
  entering();
  if (!isElsewhere) {
    // The question whether they leave may have stood for long.
    noteAnsweredCall(callCode(link.href, location.origin));
    location.assign(link);
    leaving();
  }
  return true;
}

/** Opens the meeting outside this window, if there is a place; else `link` is what this window is to show. */
function opensBeside(link: URL, name: string, conversation: string): boolean {
  const code = callCode(link.href, location.origin);
  const meeting = { url: `/c/${code}`, name };
  if (CHAT_MEETING_IN_PAGE && !window.zuntDesktopWindow) {
    tellEmbeddingPage('open-meeting', meeting);
    return true;
  }
  link.searchParams.set('answered', '1');
  if (name) link.searchParams.set('name', name);
  link.searchParams.set('messages', '1');
  const chat = chatOfCall(conversation, state.profile);
  const face = conversation && chatEntries().find(({ key }) => key === chat)?.face;
  if (face) link.searchParams.set('face', face);

  const app = window.zuntNativeDesktop?.() ?? window.zuntDesktop;
  if ((CHAT_WINDOW || IN_CHATS_PLACE) && window === window.top && !app?.openWindow) {
    link.searchParams.set('returnToChat', '1');
    return false;
  }
  if (window.zuntDesktopWindow) {
    if (CHAT_WINDOW && code) watchCallWindow(code);
    noteAnsweredCall(code);
    const look = { name: `zunt-call-${code || 'meeting'}`, title: 'Video conference', width: 1100, height: 820 };
    if (window.zuntDesktopWindow(link.pathname + link.search, look)) {
      if (CHAT_WINDOW && conversation) beside.openChat(chat);
      return true;
    }
  }
  if (window !== window.parent && (APP_OWN_FRAME || CHAT_FLOATING)) {
    parent.postMessage({ source: 'zunt-window', type: 'open-meeting', ...meeting }, location.origin);
    return true;
  }
  return false;
}

/** What is written comes back after the call. A file on its way goes first. */
async function mayLeaveChat(): Promise<boolean> {
  const telling = setTimeout(() => toast('One moment, something is still on its way…'), TELL_MS);
  try {
    return await mayLeave();
  } finally {
    clearTimeout(telling);
  }
}

async function opensInRoom(link: string, name: string): Promise<boolean> {
  try {
    return (await window.zuntChatRoomCall?.(link, name)) === true;
  } catch {
    return false;
  }
}
