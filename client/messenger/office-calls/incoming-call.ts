// Somebody calls: every window that watches rings, and all fall silent together.
import { CANNOT_CALL, canCall } from '#calls/rules/can-call.ts';
import { api } from '#page/asking/api.ts';
import { announce } from '#page/drawing/announce.ts';
import { toast } from '#page/drawing/toast.ts';
import { APP_EMBED, CHAT_WINDOW } from '#page/page-flags.ts';
import { nameSpokenIn, speakingAs } from '#page/people/person.ts';
import { AGAIN_AFTER, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { retry } from '#page/waiting/retry.ts';
import { steadyPause } from '#page/waiting/steady-pause.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { $ } from '../dom.ts';
import { callCode, type IncomingCall, type IncomingCallsAnswer, incomingLine, type OfficeCallAnswer } from '../rules/office-calls.ts';
import { state } from '../state.ts';
import { bringForward, bringKeyboard, leaveFullScreen, letQuestionsWait } from './call-focus.ts';
import { openChatMeeting } from './open-meeting.ts';
import './incoming-call.css';

const EVERY_MS = 5000;
/** Whoever asks for a mailbox's calls is heard of every 5 s. */
const OTHERS_RING_MS = 12_000;
/** The next question comes soon after, and a call doesn't ring for long. */
const ANSWERED_WITHIN_MS = 10_000;
/** The server holds the question for up to 15 s. */
const HELD_WITHIN_MS = 25_000;

let shown: { call: IncomingCall; isAnswered: boolean } | undefined;
let stopTone: (() => void) | undefined;
let giveKeyboardBack = (): void => {};
let putBack = (): void => {};
/** When another window, which comes first, last rang for this one's mailbox. */
let otherRangAt = Number.NEGATIVE_INFINITY;

let isWatching = false;

export function watchIncomingCalls(): void {
  if (isWatching || window !== window.top || (APP_EMBED && !CHAT_WINDOW)) return;
  isWatching = true;
  void keepWatching();
}

async function keepWatching(): Promise<void> {
  for (;;) {
    await watch();
    await steadyPause(EVERY_MS);
  }
}

async function watch(): Promise<void> {
  const profile = speakingAs();
  // A chat window that is seen comes before every page, and a page before a chat window behind others.
  const isSeenChat = CHAT_WINDOW && !document.hidden;
  const takesPart = isSeenChat || performance.now() - otherRangAt > OTHERS_RING_MS;
  if (isSeenChat) tellOtherWindows('messages-rings', { profile });
  else if (takesPart && !CHAT_WINDOW) tellOtherWindows('page-rings', { profile });
  try {
    const calls = profile && takesPart ? (await askCalls(profile)).calls : [];
    // A call's own page is where somebody comes into it.
    if (profile === speakingAs()) show(calls.find(({ joinUrl }) => joinUrl !== location.pathname));
  } catch {
    // What is shown stays until the server says otherwise.
  }
}

/** It also tells the server that somebody is here, while they look at the page. */
const askCalls = (profile: string): Promise<IncomingCallsAnswer> =>
  api(`/api/office-calls/incoming?${new URLSearchParams({ profile, ...(!document.hidden && { here: '1' }) })}`, {
    signal: AbortSignal.timeout(ANSWERED_WITHIN_MS),
  });

function show(call: IncomingCall | undefined): void {
  if (!call) {
    forget();
    return;
  }
  if (shown?.call.id === call.id) return;
  silence();
  const mine = { call, isAnswered: false };
  shown = mine;
  const panel = $('#incomingCall');
  const line = incomingLine(call, nameSpokenIn(call.profileId));
  $('#incomingCallName').textContent = line;
  panel.dataset.kind = call.audio ? 'voice' : 'video';
  panel.hidden = false;
  putBack();
  putBack = bringForward(panel);
  giveKeyboardBack = bringKeyboard(panel);
  // Whoever writes keeps the focus, and hears who calls.
  if (!panel.contains(document.activeElement)) announce(line);
  void services
    .loadCallTones?.()
    .then(({ ring }) => {
      if (shown !== mine || mine.isAnswered) return;
      silence();
      // As long as the panel shows, whatever this device's clock says.
      stopTone = ring(null, { owner: call.profileId, callId: call.id });
    })
    .catch(() => {});
  void untilItEnds(mine);
  void fetchAhead(call.joinUrl).catch(() => {});
}

/** While it rings, the files of the call's page come to this device, so that accepting shows it at once. */
async function fetchAhead(joinUrl: string): Promise<void> {
  const markup = await (await fetch(joinUrl)).text();
  for (const [, file] of markup.matchAll(/(?:src|href)="(\/assets\/[^"]+)"/g)) void fetch(file!).catch(() => {});
}

/** The server answers once it rings no longer: the caller gave up, or another device took it. */
async function untilItEnds(mine: NonNullable<typeof shown>): Promise<void> {
  while (shown === mine && !mine.isAnswered) {
    try {
      const { call } = await api<OfficeCallAnswer>(`/api/office-calls/${mine.call.id}?hold=1`, {
        signal: AbortSignal.timeout(HELD_WITHIN_MS),
      });
      if (!call.ringing && shown === mine) hush(mine);
    } catch {
      // The watch finds out.
      return;
    }
  }
}

/** The shown call is over or taken. It stays known, so that it does not ring again here. */
function hush(mine: NonNullable<typeof shown>): void {
  mine.isAnswered = true;
  hidePanel();
  silence();
}

function forget(): void {
  shown = undefined;
  hidePanel();
  silence();
}

function hidePanel(): void {
  giveKeyboardBack();
  giveKeyboardBack = () => {};
  putBack();
  $('#incomingCall').hidden = true;
}

function silence(): void {
  stopTone?.();
  stopTone = undefined;
}

export function answerIncomingCall(answer: 'accept' | 'decline', leaving = (): void => {}): void {
  if (!shown || shown.isAnswered) return;
  const mine = shown;
  const { call } = mine;
  hush(mine);
  const word = answer === 'accept' && !canCall() ? 'unable' : answer;
  const tell = (): void => {
    const code = word === 'accept' ? callCode(call.joinUrl, location.origin) : '';
    tellOtherWindows('call-answered', { id: call.id, code });
    // Accepting may leave this page: the answer outlives it.
    const body = JSON.stringify({ profile: call.profileId, answer: word });
    const say = () => api(`/api/office-calls/${call.id}/answer`, { method: 'POST', body, keepalive: true, signal: soonHeard() });
    // Unheard, it would ring on for the caller, and on this person's other devices.
    retry(say, { waits: AGAIN_AFTER }).catch(() => {});
  };
  if (word === 'unable') toast(CANNOT_CALL, 'error');
  if (word !== 'accept') {
    tell();
    return;
  }
  letQuestionsWait();
  leaveFullScreen();
  // In somebody else's mailbox there is no chat with who calls oneself.
  void openChatMeeting(call.joinUrl, call.profileId === state.profile ? call.conversationKey : '', tell, leaving).then((isTaken) => {
    // The person stays with what they have in hand: it rings on.
    if (!isTaken && shown === mine) shown = undefined;
  });
}

hearOtherWindows('call-answered', ({ id }) => shown?.call.id === id && hush(shown));

function giveWay({ profile }: { profile: string }): void {
  if (profile !== speakingAs() || (CHAT_WINDOW && !document.hidden)) return;
  otherRangAt = performance.now();
  if (shown) forget();
}
hearOtherWindows('messages-rings', giveWay);
if (CHAT_WINDOW) hearOtherWindows('page-rings', giveWay);
