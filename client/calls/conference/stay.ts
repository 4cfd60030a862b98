// One stay of a member in a conference: from the press on the button until nothing of the camera and microphone runs any more.
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { $ } from '../dom.ts';
import { joinMesh } from '../link/mesh.ts';
import { whereabouts } from '../link/whereabouts.ts';
import { CANNOT_CALL, canCall } from '../rules/can-call.ts';
import type { ConferenceConfig, ConferenceJoinAnswer } from '../rules/room.ts';
import { transmit } from '../rules/transmit.ts';
import { state } from '../state.ts';
import { conferenceChatLine } from './chat.ts';
import { endPreparing, openDevices, release, updateConferenceMediaButtons } from './devices.ts';
import { showConferenceDialog } from './dialog.ts';
import { setConferenceBackgroundGalleryDisabled } from './gallery.ts';
import { endSharing, saveRecording } from './media.ts';
import { ask, tell } from './requests.ts';
import { startConferenceRingback, stopConferenceRingback } from './ringback.ts';
import { renderConferenceParticipants, showInterrupted, showRoster } from './roster.ts';
import { sentStream } from './sent.ts';
import { conferenceVideo, nameTiles, removeTile, removeTiles, showOwnPicture } from './tiles.ts';

const { conference } = state;

/** The join under way. One that was given up ends whatever it still gets. */
let joining: object | undefined;

export async function joinConference(): Promise<void> {
  if (conference.participantId || joining) return;
  if (!$('#conferenceRoom').value.trim()) {
    sayAtField($('#conferenceRoom'), 'Enter a name for the room');
    return;
  }
  if (!canCall()) {
    toast(CANNOT_CALL, 'error');
    return;
  }
  const attempt = {};
  joining = attempt;
  const isGivenUp = (): boolean => joining !== attempt;
  const button = $('#conferenceJoin');
  setLoading(button, true, 'Preparing private video…');
  showConferenceDialog();
  goOnAt(() => $('#conferenceMicrophone'));
  $('#conferenceTitle').textContent = 'Preparing camera and privacy…';
  try {
    await new Promise((resolve) => setTimeout(resolve));
    await enter(isGivenUp);
  } catch (failure) {
    if (isGivenUp()) return;
    // Nobody stays in a room where they hear and see no one.
    leaveConference();
    toast(`Video conference could not start: ${(failure as Error).message || 'the camera is not available'}`, 'error');
  } finally {
    if (!isGivenUp()) joining = undefined;
    setLoading(button, false);
    button.disabled = !!conference.participantId;
  }
}

async function enter(isGivenUp: () => boolean): Promise<void> {
  const camera = await openDevices();
  const room = $('#conferenceRoom').value.trim().toUpperCase();
  let answer: ConferenceJoinAnswer;
  let config: ConferenceConfig;
  try {
    if (isGivenUp()) throw new Error('');
    const entered = transmit(
      () => tell<ConferenceJoinAnswer>(room, 'join', {}),
      () => !isGivenUp(),
    );
    try {
      [answer, config] = await Promise.all([entered, api<ConferenceConfig>('/api/conference-config')]);
      if (isGivenUp()) throw new Error('');
    } catch (failure) {
      entered.then(({ participantId }) => sayGoodbye(room, participantId)).catch(() => {});
      throw failure;
    }
  } catch (failure) {
    release(camera);
    throw failure;
  }
  const { participantId, participants } = answer;
  Object.assign(conference, { room, participantId, ...camera }, config.iceServers && { iceServers: config.iceServers });
  const mesh = joinMesh(participantId, {
    iceServers: conference.iceServers,
    sent: sentStream,
    poll: (receipts, signal) => ask(room, `signals?${new URLSearchParams({ participantId })}${receipts}`, { signal }),
    send: (body, signal) => tell(room, 'signal', body, { signal }),
    show: (id, stream) => void conferenceVideo(id, stream),
    remove: removeTile,
    chat: (line) => conferenceChatLine(line),
    showRoster,
    interrupted: showInterrupted,
    refused(failure) {
      toast(failure.message);
      leaveConference();
    },
  });
  conference.mesh = mesh;
  showJoined();
  const everybody = [{ id: participantId, name: state.identity?.name ?? '' }, ...participants];
  renderConferenceParticipants(everybody);
  nameTiles(everybody);
  void logLocation(room);
  if (participants.length === 0) void startConferenceRingback();
  await mesh.start(participants);
}

function showJoined(): void {
  $('#conferenceDialog').classList.add('in-conference');
  $('#conferenceTitle').textContent = conference.room;
  for (const id of ['#conferenceCamera', '#conferenceMicrophone', '#conferenceRecord', '#conferenceLeave'] as const) $(id).disabled = false;
  $('#conferenceShare').disabled = !navigator.mediaDevices.getDisplayMedia;
  $('#conferenceChatText').disabled = false;
  setConferenceBackgroundGalleryDisabled(false);
  updateConferenceMediaButtons();
  showOwnPicture();
}

const sayGoodbye = (room: string, participantId: string): void =>
  void tell(room, 'leave', { participantId }, { keepalive: true }).catch(() => {});

/** Ends the conference at once, also while the page closes. */
export function leaveConference(): void {
  joining = undefined;
  stopConferenceRingback();
  const { room, participantId, mesh } = conference;
  if (participantId) sayGoodbye(room, participantId);
  mesh?.end();
  void saveRecording();
  endPreparing();
  release(conference);
  endSharing();
  Object.assign(conference, {
    ...{ room: '', participantId: '', mesh: undefined },
    ...{ stream: undefined, rawStream: undefined, wakeRenderer: undefined, stopRenderer: undefined },
  });
  removeTiles();
  renderConferenceParticipants([]);
  $('#conferenceChatLog').replaceChildren();
  $('#conferenceChatText').disabled = true;
  $('#conferenceCount').textContent = '';
  $('#conferenceTitle').textContent = 'Video conference';
  $('#conferenceDialog').classList.remove('in-conference');
  for (const id of ['#conferenceCamera', '#conferenceMicrophone', '#conferenceRecord', '#conferenceShare', '#conferenceLeave'] as const)
    $(id).disabled = true;
  $('#conferenceJoin').disabled = false;
  setConferenceBackgroundGalleryDisabled(true);
  updateConferenceMediaButtons();
}

async function logLocation(room: string): Promise<void> {
  await tell(room, 'log', { event: 'joined', ...(await whereabouts()) }).catch(() => {});
}
