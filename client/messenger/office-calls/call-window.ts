// The chat's side of what it and the window of a call tell each other.

import { CHAT_WINDOW } from '#page/page-flags.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { type Channel, openChannel } from '#windows/channel.ts';
import { tellCockpit } from '../column/tell.ts';

const RETURNS_MS = 8000;
let ending: ReturnType<typeof setTimeout> | undefined;

type ToCall = 'ringback' | 'gone' | 'leave' | 'answered';

let watched: { code: string; channel: Channel<object, { source?: string; type?: string }> } | undefined;
/** The office desk around this column shows the call in a window of its own. */
let isOnDesk = false;

/** Where it does not arrive, the call's page learns it from the server. */
const tell = (type: ToCall): void => watched?.channel.tell({ source: 'zunt-messages', type });

/** What the outgoing call of this window does when its call window speaks. */
export const outgoing: {
  /** The code of the call that still rings; empty while there is none. */
  code(): string;
  hangUp(): void;
} = { code: () => '', hangUp() {} };

/** A call of this window rings or is talked in. */
export const isCalling = (): boolean => isOnDesk || !!watched || outgoing.code() !== '';

export function showsOnDesk(on: boolean): void {
  isOnDesk = on;
  document.body.classList.toggle('has-desk-call', on);
}

let heedsPageHide = false;

export function watchCallWindow(code: string): void {
  if (watched?.code === code) return;
  if (watched) closeCallWindow(watched.code);
  if (!heedsPageHide) addEventListener('pagehide', () => tell('gone'));
  heedsPageHide = true;
  const channel = openChannel<object, { source?: string; type?: string }>(`zunt-call-${code}`);
  watched = { code, channel };
  document.body.dataset.callWindow = code;
  channel.hear((data) => {
    if (data?.source !== 'zunt-call') return;
    const isRinging = outgoing.code() === code;
    if (data.type === 'ringing' && isRinging) tell('ringback');
    clearTimeout(ending);
    // A page that is loaded again says so in a moment.
    if (data.type === 'gone') ending = setTimeout(closeCallWindow, RETURNS_MS, code);
    if (data.type !== 'left') return;
    if (isRinging) outgoing.hangUp();
    closeCallWindow(code);
  });
}

// The chats also end a call that was accepted on the page around them, or before they were opened.
if (CHAT_WINDOW) {
  const follow = ({ code }: { code: string }): unknown => code && !watched && watchCallWindow(code);
  hearOtherWindows('call-answered', follow);
  hearOtherWindows('call-goes-on', follow);
  tellOtherWindows('chats-opened');
}

function closeCallWindow(code: string): void {
  if (watched?.code !== code) return;
  watched.channel.close();
  watched = undefined;
  delete document.body.dataset.callWindow;
}

/** Somebody has accepted, and is on their way there. */
export const tellCallAnswered = (): void => tell('answered');

/** Has the call window leave its call, here and on the desk. */
export function leaveCallWindow(): void {
  if (isOnDesk) tellCockpit('hang-up');
  if (!watched) return;
  tell('leave');
  closeCallWindow(watched.code);
}
