// The line that says who is in the call, and what changes with the second participant.
import { type ConferenceParticipant, MOST_PARTICIPANTS } from '../rules/room.ts';
import { call, inputs } from './call.ts';
import { endCalling, othersAre } from './calling.ts';
import { $ } from './dom.ts';
import { ringOff } from './ringback.ts';
import { nameTiles } from './tiles.ts';

/** Their picture may take so long to come. */
const CALLING_MS = 4500;

export function showRoster(participants: readonly ConferenceParticipant[], note: string): void {
  nameTiles(participants);
  othersAre(participants.filter(({ id }) => id !== call.mesh?.participantId).map(({ name }) => name));
  const isAlone = participants.length < 2;
  const waits = inputs.isPrivateChat && isAlone;
  say(waits ? 'Waiting for someone to join' : `${participants.length} / ${MOST_PARTICIPANTS} participants${note}`);
  if (inputs.isPrivateChat) {
    $('#chatSend').disabled = isAlone;
    $('#chatText').placeholder = isAlone ? 'Waiting for someone to join…' : 'Write a message';
  }
  if (isAlone) return;
  if (!call.hasMet) setTimeout(endCalling, CALLING_MS);
  call.hasMet = true;
  ringOff();
}

export const showInterrupted = (): void => say('Connection interrupted — reconnecting…');

function say(words: string): void {
  const line = $('#count');
  if (line.textContent !== words) line.textContent = words;
}
