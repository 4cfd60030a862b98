// The chat window that began a call and the page that shows it tell each other how it stands.
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { canTalk, openChannel } from '#windows/channel.ts';
import { call, inputs } from './call.ts';

/** A page that has `gone` may be loaded again, and is `back` then. */
type ToChat = 'ringing' | 'left' | 'gone' | 'back';
type FromChat = 'ringback' | 'gone' | 'leave' | 'answered';

export const hasChannel = inputs.isFromChat && canTalk;
const channel = hasChannel ? openChannel<object, { source?: string; type?: FromChat }>(`zunt-call-${inputs.token}`) : undefined;

export const tellChat = (type: ToChat): void => channel?.tell({ source: 'zunt-call', type });

export function hearChat(heard: Partial<Record<FromChat, () => void>>): void {
  channel?.hear((data) => data?.source === 'zunt-messages' && data.type && heard[data.type]?.());
}

if (hasChannel)
  hearOtherWindows('chats-opened', () => (inputs.isAnswered || call.mesh) && tellOtherWindows('call-goes-on', { code: inputs.token }));
