// Who is in the conference.
import { avatar } from '#page/people/avatar.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { type ConferenceParticipant, MOST_PARTICIPANTS } from '../rules/room.ts';
import { state } from '../state.ts';
import { stopConferenceRingback } from './ringback.ts';
import { nameTiles } from './tiles.ts';

export function showRoster(participants: readonly ConferenceParticipant[], note: string): void {
  say(`${participants.length} / ${MOST_PARTICIPANTS} members${note}`);
  renderConferenceParticipants(participants);
  nameTiles(participants);
  if (participants.length > 1) stopConferenceRingback();
}

export const showInterrupted = (): void => say('Connection interrupted — reconnecting…');

function say(words: string): void {
  const line = $('#conferenceCount');
  if (line.textContent !== words) line.textContent = words;
}

const MARKS: Partial<Record<RTCPeerConnectionState, string>> = {
  new: 'connecting',
  connecting: 'connecting',
  failed: 'failed',
  disconnected: 'failed',
};

export function renderConferenceParticipants(participants: readonly ConferenceParticipant[]): void {
  const { participantId, mesh } = state.conference;
  const markOf = (id: string): string => (id === participantId ? '' : (MARKS[mesh?.peers.get(id)?.connectionState ?? 'new'] ?? ''));
  drawList($('#conferenceParticipants'), participants, {
    key: ({ id }) => id,
    mark: ({ id, name }) => JSON.stringify([name, markOf(id)]),
    draw: ({ id, name }) =>
      h(
        'span',
        { class: `chip ${markOf(id)}` },
        avatar({ name: name || '?' }),
        id === participantId ? `${name || 'You'} (you)` : name || 'Team member',
      ),
  });
}
