// Coming into the room of a call, from the set-up or as somebody who has accepted or begun it.
import { askServer } from '#page/asking/ask-server.ts';
import { tellOnce } from '#windows/channel.ts';
import { joinMesh } from '../link/mesh.ts';
import { whereabouts } from '../link/whereabouts.ts';
import { shownName } from '../rules/call-inputs.ts';
import { CANNOT_CALL, canCall } from '../rules/can-call.ts';
import type { ConferenceConfig, ConferenceJoinAnswer } from '../rules/room.ts';
import { transmit } from '../rules/transmit.ts';
import { call, earlierStay, inputs, isAnsweredAgain, onCallScreen } from './call.ts';
import { hideCalling } from './calling.ts';
import { hearLine, sendWhatWaits } from './chat-lines.ts';
import { addLateDevices, offerFlip, standardConferenceStream, stopMedia, updateDeviceButtons, wantDevices } from './devices.ts';
import { $ } from './dom.ts';
import { cameIn, leave, refused, sayGoodbye } from './leave.ts';
import { notice, noticeSays } from './notice.ts';
import { openPanel } from './panels.ts';
import { ask, clientId, tell } from './requests.ts';
import { answered, bindSoundChoice } from './ringing.ts';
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
  // A camera that waits for a picture gives way: many phones open one at a time.
  tellOnce('zunt-call-entered', {});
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
  cameIn();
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
