// What the one who calls hears until somebody answers. The chat window plays it and watches the call; where it is gone, this page does.

import { type OfficeCallAnswer, whyNobodyCame } from '#messenger/rules/office-calls.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { inputs, call as present } from './call.ts';
import { stopCalling } from './calling.ts';
import { hasChannel, hearChat, tellChat } from './channel.ts';
import { notice } from './notice.ts';
import { tones } from './sound.ts';

const CHAT_ANSWERS_MS = 800;
const WATCH_MS = 3000;
const READ_MS = 2500;
/** The server holds the question for up to 15 s. */
const HELD_WITHIN_MS = 25_000;

const address = `/api/office-calls/${inputs.ringId}`;
let isRinging = inputs.ringId !== '';
let chatRingsBack = false;
let stopTone: (() => void) | undefined;
let watching: ReturnType<typeof setTimeout> | undefined;

export function startRingback(endCall: () => unknown): void {
  hearChat({
    leave: endCall,
    answered: ringOff,
    ringback() {
      chatRingsBack = true;
    },
    gone() {
      chatRingsBack = false;
      ringHere(endCall);
    },
  });
  if (!isRinging) return;
  tellChat('ringing');
  setTimeout(() => ringHere(endCall), hasChannel ? CHAT_ANSWERS_MS : 0);
}

function ringHere(endCall: () => unknown): void {
  if (!isRinging || chatRingsBack || watching) return;
  void tones()
    .then(({ ring }) => {
      if (isRinging && !chatRingsBack) stopTone ??= ring(null, { ringback: true });
    })
    .catch(() => {});
  const watch = async (): Promise<void> => {
    try {
      const { call } = await askServer<OfficeCallAnswer>(`${address}?hold=1`, { signal: AbortSignal.timeout(HELD_WITHIN_MS) });
      if (!isRinging) return;
      if (call.accepted) ringOff();
      else if (call.declined || !call.ringing) {
        ringOff();
        notice(whyNobodyCame(inputs.called!.name, call));
        // Who declined by mistake may have come in since.
        setTimeout(() => present.hasMet || endCall(), READ_MS);
      }
    } catch {
      // The next watch asks again.
    }
    if (isRinging) watching = setTimeout(watch, WATCH_MS);
  };
  watching = setTimeout(watch, WATCH_MS);
}

export const isStillRinging = (): boolean => isRinging;

/** Somebody came, or nobody will. */
export function ringOff(): void {
  isRinging = false;
  clearTimeout(watching);
  stopTone?.();
  stopTone = undefined;
  stopCalling();
}

/** The one who calls gives up; whoever has accepted already would wait for them. */
export function hangUpRinging(): void {
  if (inputs.ringId && !present.hasMet) {
    const options = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: '{}', keepalive: true };
    fetchAsOwner(`${address}/hang-up`, options).catch(() => {});
  }
  ringOff();
}
