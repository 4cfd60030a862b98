// A meeting that the chat starts runs in a window on the desk, and the chat can end it.
import { noteAnsweredCall } from '#page/answered-calls.ts';
import type { Panel } from '#windows/bridges.ts';
import { hearColumn, tellColumn } from './column-messages.ts';

let meeting: Panel | undefined;

export function installMeeting(): void {
  hearColumn('hang-up', () => meeting && window.zuntWindows?.relay(meeting, { source: 'zunt-window', type: 'done' }));
}

export function openMeeting(url: string, name: string): void {
  const desk = window.zuntWindows;
  const code = /^\/c\/([\w-]+)$/.exec(url)?.[1];
  if (!desk || !code) return;
  // The call was taken in the chat, so its page joins at once.
  noteAnsweredCall(code);
  const query = new URLSearchParams({ answered: '1', ...(name && { name }), messages: '1', window: '1' });
  const opened = desk.open(`zunt-call-${code}`, `${url}?${query}`, { title: 'Video conference', floating: true, width: 1100, height: 820 });
  if (!(opened instanceof HTMLElement)) return;
  meeting = opened;
  tellColumn('call', { key: code });
  const watch = new MutationObserver(() => {
    if (opened.isConnected) return;
    watch.disconnect();
    if (meeting !== opened) return;
    meeting = undefined;
    tellColumn('call', { key: '' });
  });
  watch.observe(desk.layer, { childList: true });
}
