// What pages in frames ask of the desk: a window, a meeting, a notice.
import type { DeskMessage } from '#windows/bridges.ts';
import { toast } from './dom.ts';
import { openMeeting } from './meeting.ts';

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

export function installWindowRequests(): void {
  window.zuntShowsNotices = true;
  addEventListener('message', ({ origin, data }: MessageEvent<DeskMessage | null>) => {
    if (origin !== location.origin || data?.source !== 'zunt-window') return;
    const { type, key, title, url, bare, name, message, error, duration } = data;
    if (type === 'open-window') window.zuntWindows?.open(text(key), text(url), { title: text(title), bare: bare === true });
    if (type === 'open-meeting') openMeeting(text(url), text(name));
    if (type === 'notice') toast(text(message), error ? 'error' : '', typeof duration === 'number' ? duration : undefined);
  });
}
