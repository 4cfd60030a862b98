// The chat window that began a call and the page that shows it tell each other how it stands.
import { inputs } from './call.ts';

/** A page that has `gone` may be loaded again, and is `back` then. */
type ToChat = 'ringing' | 'left' | 'gone' | 'back';
type FromChat = 'ringback' | 'gone' | 'leave';

const channel = inputs.isFromChat && typeof BroadcastChannel === 'function' ? new BroadcastChannel(`zunt-call-${inputs.token}`) : undefined;

export const hasChannel = !!channel;

export function tellChat(type: ToChat): void {
  try {
    channel?.postMessage({ source: 'zunt-call', type });
  } catch {
    // The chat learns it from the server.
  }
}

export function hearChat(heard: Partial<Record<FromChat, () => void>>): void {
  channel?.addEventListener('message', ({ data }: MessageEvent<{ source?: string; type?: FromChat } | null>) => {
    if (data?.source === 'zunt-messages' && data.type) heard[data.type]?.();
  });
}
