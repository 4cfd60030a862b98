// The ways out of a call: back to the set-up, with the whole window, or with the page. Each says goodbye to the others and lets go of camera
// and microphone.
import { stepsInPage } from '#windows/back/back-entries.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { closeWindowOr } from '#windows/back/close-window.ts';
import { isSmallScreen } from '#windows/rules/device.ts';
import { rememberArrival } from './arrival.ts';
import { call, inputs } from './call.ts';
import { forgetTime, stopCalling } from './calling.ts';
import { tellChat } from './channel.ts';
import { stopMedia } from './devices.ts';
import { notice, noticeNext, SHOWN_MS } from './notice.ts';
import { saveRecording } from './recording.ts';
import { tell } from './requests.ts';
import { rememberStay } from './resume.ts';
import { hangUpRinging, isStillRinging } from './ringback.ts';
import { stopIncoming } from './ringing.ts';

/** Its person has accepted the call and is not in the room yet. */
let isAwaited = inputs.isAnswered;
let forgetStep = (): void => {};

export function cameIn(): void {
  isAwaited = false;
  askBeforeBack();
}

/** The device's Back hangs up only when that is meant. */
function askBeforeBack(): void {
  forgetStep = letBackUndo(() => {
    if (!confirm('Leave this call?')) askBeforeBack();
    else if (inputs.isOwnWindow) void endOwnCall();
    else void leave();
  });
}

/** Ends the stay for the others, at once unless the page may be there again in a moment. The request outlives the page. */
export function sayGoodbye(mayReturn = false): void {
  const { mesh } = call;
  call.mesh = undefined;
  if (!mesh) return;
  forgetStep();
  if (!mayReturn) forgetTime();
  mesh.end();
  tell('leave', { participantId: mesh.participantId, mayReturn }, { keepalive: true }).catch(() => {});
}

/** Whoever accepted and goes before they are in is awaited no longer, unless their page may be there again in a moment. */
function giveUpEntering(mayReturn = false): void {
  if (isAwaited) tell('leave', { participantId: '', mayReturn }, { keepalive: true }).catch(() => {});
  isAwaited = false;
}

export async function leave(): Promise<void> {
  giveUpEntering();
  sayGoodbye();
  const saved = saveRecording();
  stopMedia();
  await saved;
  if (inputs.isFromChat) await endOwnCall();
  else startAnew();
}

/** Its person has accepted another call, and this window goes there. */
export function leaveForAnother(): void {
  giveUpEntering();
  sayGoodbye();
  stopMedia();
}

/** The server has ended this stay, and what it says is read before the window goes. */
export async function refused(words: string): Promise<void> {
  notice(words, { stays: true });
  stopCalling();
  if (inputs.isFromChat) {
    sayGoodbye();
    const saved = saveRecording();
    stopMedia();
    await Promise.all([saved, new Promise((resolve) => setTimeout(resolve, SHOWN_MS))]);
  } else noticeNext(words);
  await leave();
}

/** Loads the page again, without what would join at once. */
function startAnew(): void {
  const address = new URL(location.href);
  if (!address.searchParams.has('answered')) {
    location.reload();
    return;
  }
  address.searchParams.delete('answered');
  location.replace(address);
}

/** Ends the call together with its window. */
export async function endOwnCall(): Promise<void> {
  await hangUp();
  goAway();
}

/** Ends the call in a window that goes afterwards, or is being closed from outside. */
export async function hangUp(): Promise<void> {
  giveUpEntering();
  sayGoodbye();
  const saved = saveRecording();
  stopMedia();
  stopIncoming();
  hangUpRinging();
  tellChat('left');
  await saved;
}

function goAway(): void {
  const isFramed = window !== window.parent;
  const tellDesk = (): void => parent.postMessage({ source: 'zunt-window', type: 'done' }, location.origin);
  if (inputs.isPrivateChat) {
    const toStart = (): void => location.replace('/chatixo/open');
    if (isFramed) tellDesk();
    else if (window.opener) closeWindowOr(toStart, 0);
    else toStart();
  } else if (inputs.isFromChat && inputs.inDeskWindow && isFramed) tellDesk();
  else if (inputs.isFromChat && inputs.returnToChat && window === window.top) returnToChats();
  else closeWindowOr(() => (history.length > 1 ? history.go(-1 - stepsInPage()) : location.replace('/')), 300);
}

/** Its steps have gone from the history by then. */
const STEPS_GO_MS = 300;

/** On a phone it goes back to the chats before it: their next Back would lead to the ended call, which would ask its person to join. */
function returnToChats(): void {
  const toChats = (): void => location.replace('/chatixo/messages?embed=messages');
  const { navigation } = window;
  if (!isSmallScreen(screen) || !navigation) {
    toChats();
    return;
  }
  setTimeout(() => {
    const earlier = navigation.entries().slice(0, navigation.currentEntry?.index ?? 0);
    const chats = earlier.findLast(({ url }) => url && !new URL(url).pathname.startsWith('/c/'));
    if (chats) navigation.traverseTo(chats.key).finished?.catch(toChats);
    else toChats();
  }, STEPS_GO_MS);
}

/** The page goes, whoever closes it: nobody keeps a frozen picture of this person, and no light stays on. */
export function leaveWithPage(): void {
  // Nobody waits for a call that still rings, unless its page is this whole tab, which is more often loaded again than closed.
  const mayReturn = !!call.mesh && (!isStillRinging() || inputs.returnToChat);
  if (mayReturn) rememberStay();
  else if (inputs.isAnswered && !call.isLeaving) rememberArrival(inputs.token);
  giveUpEntering(true);
  sayGoodbye(mayReturn);
  stopMedia();
  if (!inputs.isFromChat) return;
  if (!mayReturn) hangUpRinging();
  tellChat(mayReturn ? 'gone' : 'left');
}
