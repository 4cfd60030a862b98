// Joining the room, and the two ways out: back to the set-up, or with the whole window.

import { askServer } from '#page/ask-server.ts';
import { letBackUndo, stepsInPage } from '#windows/back-steps.ts';
import { closeWindowOr } from '#windows/close-window.ts';
import { joinMesh } from '../link/mesh.ts';
import { whereabouts } from '../link/whereabouts.ts';
import { shownName } from '../rules/call-inputs.ts';
import { CANNOT_CALL, canCall } from '../rules/can-call.ts';
import type { ConferenceConfig, ConferenceJoinAnswer } from '../rules/room.ts';
import { transmit } from '../rules/transmit.ts';
import { rememberArrival } from './arrival.ts';
import { call, earlierStay, inputs, isAnsweredAgain, onCallScreen } from './call.ts';
import { forgetTime, hideCalling, stopCalling } from './calling.ts';
import { tellChat } from './channel.ts';
import { hearLine, sendWhatWaits } from './chat-lines.ts';
import { addLateDevices, offerFlip, standardConferenceStream, stopMedia, updateDeviceButtons, wantDevices } from './devices.ts';
import { $ } from './dom.ts';
import { notice, noticeNext, noticeSays, SHOWN_MS } from './notice.ts';
import { openPanel } from './panels.ts';
import { saveRecording } from './recording.ts';
import { ask, clientId, tell } from './requests.ts';
import { rememberStay } from './resume.ts';
import { hangUpRinging, isStillRinging } from './ringback.ts';
import { answered, bindSoundChoice, stopIncoming } from './ringing.ts';
import { showInterrupted, showRoster } from './roster.ts';
import { removeTile, showOther, showOwn } from './tiles.ts';

/** The names and passwords of these servers end after half a day, and a page can stand open for longer. */
const FRESH_MS = 60 * 60_000;
/** Whoever is back has the camera that they had. */
let isKindKnown = !!earlierStay;
let preparedAt = 0;
let isPrepared = Promise.resolve();

/** Asked for early, because a voice call begins without the camera. */
async function readConfig(): Promise<void> {
  // Somebody may be waiting, and it rings for less than a minute.
  const { audio, iceServers } = await ask<ConferenceConfig>('config', { goesAgain: true });
  if (iceServers) call.iceServers = iceServers;
  if (audio && !isKindKnown) wantDevices({ video: false });
  isKindKnown = true;
}
export function prepareJoin(): void {
  preparedAt = Date.now();
  isPrepared = readConfig();
  isPrepared.catch(() => {});
}

/** The other one waits, and there is a name that suits everybody. */
const NAMED_MS = 5000;
const PREPARING = 'Preparing private video…';

export async function join(): Promise<void> {
  const name = $('#guestName').value.trim();
  if (name.length < 2) {
    notice('Enter your name');
    $('#guestName').focus();
    return;
  }
  if (!canCall()) {
    showSetup();
    notice(CANNOT_CALL, { stays: true });
    return;
  }
  answered();
  call.isLeaving = false;
  const button = $('#join');
  button.disabled = true;
  button.setAttribute('aria-label', PREPARING);
  if (!onCallScreen()) notice(PREPARING, { stays: true });
  await new Promise((resolve) => setTimeout(resolve));
  try {
    await enter(name);
  } catch (failure) {
    await failedToJoin(failure as Error);
  } finally {
    button.setAttribute('aria-label', 'Join');
  }
}

let hasEntered = false;

/** Who has declined or left meanwhile enters nowhere, and is told nothing more. */
function goOnUnlessLeaving(): void {
  if (call.isLeaving) throw new Error('');
}

async function enter(name: string): Promise<void> {
  if (Date.now() - preparedAt > FRESH_MS) prepareJoin();
  // Until it is known whether this is a voice call, nobody is seen.
  await isPrepared.catch(() => {
    prepareJoin();
    return isPrepared;
  });
  goOnUnlessLeaving();
  call.stream = await standardConferenceStream();
  goOnUnlessLeaving();
  // Whose answer was lost is in the room already, where the others wait for their picture.
  const { participantId, room, participants } = await transmit(
    () => tell<ConferenceJoinAnswer>('join', { name }),
    () => !call.isLeaving,
  );
  call.room = room;
  call.awaitsOthers = participants.length > 0;
  const mesh = joinMesh(participantId, {
    iceServers: call.iceServers,
    // Who comes while a screen is shared sees it too.
    sent: () => (call.display ? new MediaStream([...call.stream.getAudioTracks(), ...call.display.getVideoTracks()]) : call.stream),
    poll: (receipts, signal) => ask(`signals?${new URLSearchParams({ clientId, participantId })}${receipts}`, { signal }),
    send: (body, signal) => tell('signal', body, { signal }),
    show: showOther,
    remove: removeTile,
    chat: hearLine,
    showRoster,
    interrupted: showInterrupted,
    refused: ({ message }) => void refused(message),
    // The others of a messenger's call have hung up.
    isOver: (present) => inputs.isFromChat && call.hasMet && present.length === 1,
    over: () => void leave(),
  });
  call.mesh = mesh;
  hasEntered = true;
  askBeforeBack();
  goOnUnlessLeaving();
  $('#welcome').hidden = true;
  $('#room').hidden = false;
  // What was said meanwhile, such as of a missing camera, is still to be read.
  if (noticeSays === PREPARING) notice('', { stays: true });
  void offerFlip();
  showOwn(call.stream);
  updateDeviceButtons();
  showRoster([{ id: participantId, name }, ...participants], '');
  if (inputs.isPrivateChat) openPanel('#callChat', true);
  else void logLocation(name);
  sendWhatWaits();
  await mesh.start(participants);
  await addLateDevices();
}

/** The server has ended this stay, and what it says is read before the window goes. */
async function refused(words: string): Promise<void> {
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

async function failedToJoin(failure: Error): Promise<void> {
  const { mesh, isLeaving } = call;
  const wasInRoom = !!mesh;
  sayGoodbye();
  stopMedia();
  $('#join').disabled = false;
  if (isLeaving) return;
  if (!wasInRoom && onCallScreen()) {
    retryAnswered(failure.message);
    return;
  }
  showSetup();
  notice(failure.message);
}

function showSetup(): void {
  document.documentElement.classList.remove('answered-call');
  hideCalling();
  $('#room').hidden = true;
  bindSoundChoice();
  $('#welcome').hidden = false;
}

/** An accepted call never falls back to the set-up of an invitation: one tap tries again. */
function retryAnswered(reason: string): void {
  call.isLeaving = false;
  const line = $('#notice');
  notice(`${reason} - tap to try again`, { stays: true });
  line.classList.add('is-retry');
  line.addEventListener(
    'click',
    () => {
      line.classList.remove('is-retry');
      notice('Connecting to your call…');
      void join();
    },
    { once: true },
  );
}

let forgetStep = (): void => {};
/** The device's Back hangs up only when that is meant. */
function askBeforeBack(): void {
  forgetStep = letBackUndo(() => {
    if (!confirm('Leave this call?')) askBeforeBack();
    else if (inputs.isOwnWindow) void endOwnCall();
    else void leave();
  });
}

/** Ends the stay for the others, at once unless the page may be there again in a moment. The request outlives the page. */
function sayGoodbye(mayReturn = false): void {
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
  if (inputs.isAnswered && !hasEntered) tell('leave', { participantId: '', mayReturn }, { keepalive: true }).catch(() => {});
  hasEntered = true;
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
  giveUpEntering();
  sayGoodbye();
  const saved = saveRecording();
  stopMedia();
  stopIncoming();
  hangUpRinging();
  tellChat('left');
  await saved;
  goAway();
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
  else if (inputs.isFromChat && inputs.returnToChat && window === window.top) location.replace('/chatixo/messages?embed=messages');
  else closeWindowOr(() => (history.length > 1 ? history.go(-1 - stepsInPage()) : location.replace('/')), 300);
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

/** Joins a call that was accepted or begun elsewhere. */
export async function startAnswered(): Promise<void> {
  if (!inputs.isAnswered) {
    if (onCallScreen()) showSetup();
    return;
  }
  // The browser may ask for the camera again, and its person takes their time.
  if (isAnsweredAgain)
    transmit(
      () => tell('back', {}),
      () => !call.mesh && !call.isLeaving,
    ).catch(() => {});
  let { name } = inputs;
  if (name.length < 2) {
    const signal = AbortSignal.timeout(NAMED_MS);
    const { firstName } = await askServer<{ firstName?: string }>('/auth/first-name', { signal }).catch(() => ({ firstName: '' }));
    name = shownName(firstName);
  }
  if (call.mesh) return;
  $('#guestName').value = name.length < 2 ? 'ZUNT member' : name;
  await join();
}

async function logLocation(name: string): Promise<void> {
  await tell('log', { name, ...(await whereabouts()) }).catch(() => {});
}
