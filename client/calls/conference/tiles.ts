// The pictures of everybody in the conference, one's own among them.
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from '../dom.ts';
import { showInitialsBehind } from '../link/initials-picture.ts';
import { tileColumns } from '../rules/conference.ts';
import type { ConferenceParticipant } from '../rules/room.ts';
import { state } from '../state.ts';
import { cameraStream, sentStream } from './sent.ts';

const tileId = (participant: string): string => `video-${participant}`;
const tileOf = (participant: string): HTMLVideoElement | null => document.getElementById(tileId(participant)) as HTMLVideoElement | null;

export const tiles = (): HTMLVideoElement[] => [...$('#videoGrid').querySelectorAll('video')];

/** Shows somebody's stream. Sound that the browser refuses comes back with a press on the picture. */
export function conferenceVideo(participant: string, stream: MediaStream, muted = false): HTMLVideoElement {
  const tile = tileOf(participant) ?? newTile(participant, muted);
  if (muted || !tile.dataset.silenced) tile.muted = muted;
  if (tile.srcObject !== stream) tile.srcObject = stream;
  void play(tile);
  return tile;
}

function newTile(participant: string, muted: boolean): HTMLVideoElement {
  const tile = h('video', { id: tileId(participant), autoplay: true, playsinline: true });
  if (!muted) tile.addEventListener('click', () => restoreSound(tile));
  const own = tileOf(state.conference.participantId);
  if (own) own.before(tile);
  else $('#videoGrid').append(tile);
  arrange();
  return tile;
}

async function play(tile: HTMLVideoElement): Promise<void> {
  try {
    await tile.play();
  } catch (failure) {
    // Another stream took its place meanwhile.
    if ((failure as Error).name === 'AbortError' || tile.muted) return;
    tile.muted = true;
    tile.dataset.silenced = '';
    tile.title = 'Tap to restore sound';
    tile.play().catch(() => {});
  }
}

function restoreSound(tile: HTMLVideoElement): void {
  if (tile.dataset.silenced === undefined) return;
  delete tile.dataset.silenced;
  tile.muted = false;
  tile.title = '';
  tile.play().catch(() => {});
}

export function removeTile(participant: string): void {
  const tile = tileOf(participant);
  if (!tile) return;
  tile.srcObject = null;
  tile.remove();
  arrange();
}

export function removeTiles(): void {
  for (const tile of tiles()) {
    tile.srcObject = null;
    tile.remove();
  }
}

/** Shows what the others see of oneself. */
export function showOwnPicture(): void {
  const { participantId, display } = state.conference;
  if (!participantId) return;
  const tile = conferenceVideo(participantId, display ?? sentStream(), true);
  // One knows oneself from the mirror; a screen is read.
  tile.classList.toggle('is-mirrored', !display);
  showOwnCamera();
}

/** A camera that is off shows no black picture, but who it is. */
export function showOwnCamera(): void {
  const isOn =
    !!state.conference.display ||
    !!cameraStream()
      ?.getVideoTracks()
      .some(({ enabled }) => enabled);
  tileOf(state.conference.participantId)?.classList.toggle('is-off', !isOn);
}

export function nameTiles(participants: readonly ConferenceParticipant[]): void {
  for (const { id, name } of participants) {
    const tile = tileOf(id);
    if (tile) showInitialsBehind(tile, name || 'Team member');
  }
}

const arrange = onceAFrame(() => {
  const grid = $('#videoGrid');
  const count = grid.childElementCount;
  const columns = tileColumns(count, grid.clientWidth > grid.clientHeight);
  grid.style.setProperty('--columns', String(columns));
  grid.style.setProperty('--rows', String(Math.max(1, Math.ceil(count / columns))));
});
new ResizeObserver(arrange).observe($('#videoGrid'));
