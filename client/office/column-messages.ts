// The desk and the chat column in its frame talk by window messages.
import { $ } from './dom.ts';

interface ColumnMessage {
  source?: string;
  type?: string;
  key?: unknown;
  value?: unknown;
}

export function tellColumn(type: string, detail: Omit<ColumnMessage, 'source' | 'type'>): void {
  $('#columnFrame').contentWindow?.postMessage({ source: 'zunt-cockpit', type, ...detail }, location.origin);
}

export function hearColumn(wanted: string, heard: (message: ColumnMessage) => void): void {
  addEventListener('message', ({ origin, source, data }: MessageEvent<ColumnMessage | null>) => {
    if (origin !== location.origin || source !== $('#columnFrame').contentWindow) return;
    if (data?.source === 'zunt-cockpit' && data.type === wanted) heard(data);
  });
}
