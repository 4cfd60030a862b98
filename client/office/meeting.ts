// A meeting that the chat starts runs in a window on the desk, and the chat can end it.
import { noteAnsweredCall } from '#page/device/answered-calls.ts';
import type { Panel } from '#windows/bridges.ts';
import { tellOnce } from '#windows/channel.ts';
import { hearColumn, tellColumn } from './column-messages.ts';

/** A call that is told to end says goodbye, and saves what it has recorded. */
const ENDS_WITHIN_MS = 4000;

let meeting: { panel: Panel; code: string } | undefined;

export function installMeeting(): void {
  hearColumn('hang-up', () => {
    if (!meeting) return;
    const { panel, code } = meeting;
    tellOnce(`zunt-call-${code}`, { source: 'zunt-messages', type: 'leave' });
    setTimeout(() => panel.isConnected && window.zuntWindows?.relay(panel, { source: 'zunt-window', type: 'done' }), ENDS_WITHIN_MS);
  });
  // Also one that somebody accepts here, and not in the chat.
  window.zuntChatRoomCall = async (url, name) => openMeeting(url, name);
}

/** False where the desk can't show it. */
export function openMeeting(url: string, name: string): boolean {
  const desk = window.zuntWindows;
  const code = /^\/c\/([\w-]+)$/.exec(url)?.[1];
  if (!desk || !code) return false;
  // The call was taken in the chat, so its page joins at once.
  noteAnsweredCall(code);
  const query = new URLSearchParams({ answered: '1', ...(name && { name }), messages: '1', window: '1' });
  const opened = desk.open(`zunt-call-${code}`, `${url}?${query}`, { title: 'Video conference', width: 1100, height: 820 });
  if (!(opened instanceof HTMLElement)) return !!opened;
  meeting = { panel: opened, code };
  tellColumn('call', { key: code });
  const watch = new MutationObserver(() => {
    if (opened.isConnected) return;
    watch.disconnect();
    if (meeting?.panel !== opened) return;
    meeting = undefined;
    tellColumn('call', { key: '' });
  });
  watch.observe(desk.layer, { childList: true });
  return true;
}
