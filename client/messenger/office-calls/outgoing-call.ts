// Ringing the open chat. This window plays what the caller hears and watches the call until somebody answers or nobody will.

import { CANNOT_CALL, canCall } from '#calls/rules/can-call.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { AGAIN_AFTER, requestIds, sendOnce, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { loadTeamMessages } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { callCode, type OfficeCallAnswer, type StartedCallAnswer, whyNobodyCame } from '../rules/office-calls.ts';
import { state } from '../state.ts';
import { leaveCallWindow, outgoing, tellCallAnswered } from './call-window.ts';
import { openChatMeeting } from './open-meeting.ts';

interface OutgoingCall {
  id: string;
  joinUrl: string;
  name: string;
  stopTone?(): void;
  timer?: ReturnType<typeof setTimeout>;
}

const WATCH_MS = 3000;
const OUTCOME_MS = 6000;
/** The server holds the question for up to 15 s. */
const HELD_WITHIN_MS = 25_000;

/** A call whose answer was lost rings at the other end all the same: who presses again by then is in that one. */
const begun = requestIds();
const RINGS_MS = 45_000;

let chatCall: OutgoingCall | undefined;
/** Until the server has answered, a call may ring at the other end already, and can be taken back. */
interface Beginning {
  takeBack?(): void;
}
let starting: Beginning | undefined;
addEventListener('pagehide', () => starting?.takeBack?.());
outgoing.code = () => (chatCall ? callCode(chatCall.joinUrl, location.origin) : '');
outgoing.hangUp = () => void hangUpChatCall();

export async function startChatCall(audio = false): Promise<void> {
  const { chatEntry: entry, profile } = state;
  if (!entry || entry.kind === 'contact' || starting) return;
  if (!canCall()) {
    toast(CANNOT_CALL, 'error');
    return;
  }
  const name = entry.nickname || entry.name;
  const wish = { profile, target: entry.key };
  const ask = (requestId: string, isGivenUp = false) => {
    const body = JSON.stringify({ ...wish, audio, requestId, isGivenUp });
    return api<StartedCallAnswer>('/api/office-calls', { method: 'POST', body, keepalive: isGivenUp, signal: soonHeard() });
  };
  const requestId = begun.of(wish);
  const beginning: Beginning = {
    takeBack() {
      starting = undefined;
      begun.taken(wish, requestId);
      retry(() => ask(requestId, true), { waits: AGAIN_AFTER }).catch(() => {});
    },
  };
  starting = beginning;
  showChatCallBar(`Calling ${name}…`, { join: false, end: true });
  try {
    const { call, joinUrl } = await sendOnce(begun, wish, ask).catch((failure: unknown) => {
      setTimeout(() => begun.taken(wish, requestId), RINGS_MS);
      throw failure;
    });
    if (starting !== beginning) return;
    beginning.takeBack = undefined;
    endChatCall();
    const mine: OutgoingCall = { id: call.id, joinUrl, name };
    chatCall = mine;
    const face = entry.face ?? '';
    const ringing = new URLSearchParams(call.accepted ? { face } : { calling: name, face, ring: call.id });
    if (!(await openChatMeeting(`${joinUrl}?${ringing}`))) {
      await hangUpChatCall();
      return;
    }
    if (call.accepted) endChatCall(`${name} answered`);
    else {
      showRinging();
      void ringBack(mine);
      mine.timer = setTimeout(watchChatCall, WATCH_MS);
    }
    await loadTeamMessages();
  } catch (failure) {
    if (starting !== beginning) return;
    showRinging();
    toast((failure as Error).message, 'error');
  } finally {
    if (starting === beginning) starting = undefined;
  }
}

async function ringBack(mine: OutgoingCall): Promise<void> {
  try {
    const tones = await services.loadCallTones?.();
    if (chatCall === mine) mine.stopTone = tones?.ring(null, { ringback: true });
  } catch {
    // It rings at the other end all the same.
  }
}

/** The server answers as soon as the call rings no longer. */
async function watchChatCall(): Promise<void> {
  const mine = chatCall;
  if (!mine) return;
  try {
    const { call } = await api<OfficeCallAnswer>(`/api/office-calls/${mine.id}?hold=1`, { signal: AbortSignal.timeout(HELD_WITHIN_MS) });
    if (chatCall !== mine) return;
    if (call.accepted) {
      tellCallAnswered();
      endChatCall(`${mine.name} answered`);
    } else if (call.declined || !call.ringing) {
      leaveCallWindow();
      endChatCall(whyNobodyCame(mine.name, call));
    }
  } catch {
    // The next watch asks again.
  }
  if (chatCall === mine) mine.timer = setTimeout(watchChatCall, WATCH_MS);
}

const showRinging = (): void => showChatCallBar(chatCall ? `Calling ${chatCall.name}…` : '', { join: !!chatCall });

function showChatCallBar(words: string, { join, end = join }: { join: boolean; end?: boolean }): void {
  $('#chatCallBar').hidden = words === '';
  $('#chatCallStatus').textContent = words;
  $('#chatCallJoin').hidden = !join;
  $('#chatCallEnd').hidden = !end;
}

function endChatCall(outcome = ''): void {
  chatCall?.stopTone?.();
  clearTimeout(chatCall?.timer);
  chatCall = undefined;
  showChatCallBar(outcome, { join: false });
  if (outcome) setTimeout(() => chatCall || showChatCallBar('', { join: false }), OUTCOME_MS);
}

async function hangUpChatCall(): Promise<void> {
  starting?.takeBack?.();
  const ended = chatCall;
  endChatCall();
  if (!ended) return;
  const say = () => api(`/api/office-calls/${ended.id}/hang-up`, { method: 'POST', body: '{}', keepalive: true, signal: soonHeard() });
  await retry(say, { waits: AGAIN_AFTER }).catch(() => {});
}

export const joinChatCall = (): unknown => chatCall && openChatMeeting(chatCall.joinUrl);

export function endFromBar(): void {
  void hangUpChatCall();
  leaveCallWindow();
}
