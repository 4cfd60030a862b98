// The pictures on the screen: the others' share it, one's own stands small in a corner while somebody else is there.
import { onceAFrame } from '#ui/once-a-frame.ts';
import { showInitialsBehind } from '../link/initials-picture.ts';
import { isScreen, mayFill, pictureGrid } from '../rules/picture-grid.ts';
import type { ConferenceParticipant } from '../rules/room.ts';
import { call, inputs } from './call.ts';
import { endCalling, picturesAreSeen } from './calling.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';

declare global {
  interface Window {
    /** Of an office room: takes one's own picture, and answers true when it shows it in a place of its own. */
    zuntOwnCamera?(stream: MediaStream): boolean;
  }
}

type Tile = HTMLVideoElement;

const SETTLED_MS = 250;
const LONGEST_WAIT = 4000;
const OWN = 'self';

const tileId = (participant: string): string => `peer-${participant}`;
const tileOf = (participant: string): Tile | null => document.getElementById(tileId(participant)) as Tile | null;
export const ownTile = (): Tile | null => tileOf(OWN);
export const othersTiles = (): Tile[] => [...$('#videos').querySelectorAll<Tile>('video:not(.self)')];

export function showOther(participant: string, stream: MediaStream): void {
  const tile = tileOf(participant) ?? otherTile(participant, stream);
  if (tile.srcObject !== stream) tile.srcObject = stream;
  void playWithSound(tile);
}

/** Shows what the others see of oneself. */
export function showOwn(stream: MediaStream): void {
  // An office room may show it in a place of its own, apart from the others.
  if (inputs.isWall && isShownByRoom(stream)) return;
  const tile = ownTile() ?? newTile(OWN);
  tile.classList.add('self');
  tile.muted = true;
  tile.srcObject = stream;
  if (!tile.isConnected) $('#videos').append(tile);
  arrangeVideos();
  tile.play().catch(() => {});
}

function isShownByRoom(stream: MediaStream): boolean {
  try {
    return window.parent.zuntOwnCamera?.(stream) === true;
  } catch {
    return false;
  }
}

export function nameTiles(participants: readonly ConferenceParticipant[]): void {
  for (const { id, name } of participants) {
    const tile = tileOf(id);
    if (tile) showInitialsBehind(tile, name);
  }
}

export function removeTile(participant: string): void {
  const tile = tileOf(participant);
  if (!tile) return;
  tile.srcObject = null;
  tile.remove();
  arrangeVideos();
}

function newTile(participant: string): Tile {
  const tile = document.createElement('video');
  tile.id = tileId(participant);
  tile.autoplay = true;
  tile.playsInline = true;
  return tile;
}

function otherTile(participant: string, stream: MediaStream): Tile {
  const tile = newTile(participant);
  tile.setAttribute('autopictureinpicture', '');
  const measure = async (): Promise<void> => {
    if (!tile.videoWidth) return;
    tile.style.aspectRatio = `${tile.videoWidth} / ${tile.videoHeight}`;
    // Chromium marks a shared screen, also one that is small or was made so for a weak line.
    const statistics = [...((await call.mesh?.peers.get(participant)?.getStats())?.values() ?? [])];
    const isMarked = statistics.some(({ type, contentType }) => type === 'inbound-rtp' && contentType === 'screenshare');
    tile.classList.toggle('screen', isMarked);
    arrangeVideos();
  };
  tile.addEventListener('loadedmetadata', measure);
  tile.addEventListener('resize', measure);
  if (!inputs.isWall) showWhenSettled(tile, stream);
  $('#videos').append(tile);
  arrangeVideos();
  return tile;
}

/** A picture takes its place once it moves and keeps its size; until then what was there before stays. */
function showWhenSettled(tile: Tile, stream: MediaStream): void {
  const isVoiceCall = stream.getVideoTracks().length === 0 && call.stream.getVideoTracks().length === 0;
  if (isVoiceCall) return;
  tile.classList.add('waiting');
  let settling: ReturnType<typeof setTimeout> | undefined;
  const settled = (): void => {
    if (!tile.classList.contains('waiting')) return;
    clearTimeout(settling);
    clearTimeout(latest);
    tile.classList.remove('waiting');
    arrangeVideos();
  };
  const latest = setTimeout(settled, LONGEST_WAIT);
  const moved = (): void => {
    if (!tile.classList.contains('waiting')) return;
    clearTimeout(settling);
    settling = setTimeout(settled, SETTLED_MS);
  };
  if (tile.requestVideoFrameCallback) tile.requestVideoFrameCallback(moved);
  else tile.addEventListener('loadeddata', moved);
  tile.addEventListener('resize', () => tile.videoWidth > 0 && moved());
}

async function playWithSound(tile: Tile): Promise<void> {
  try {
    await tile.play();
  } catch (failure) {
    // Another stream took its place meanwhile.
    if ((failure as Error).name === 'AbortError' || tile.muted) return;
    tile.muted = true;
    tile.title = 'Tap for sound';
    notice('Tap the video to hear the sound');
    tile.addEventListener(
      'click',
      () => {
        tile.muted = false;
        tile.title = '';
        tile.play().catch(() => {});
      },
      { once: true },
    );
    tile.play().catch(() => {});
  }
}

export function arrangeVideos(): void {
  const area = $('#videos');
  const seen = othersTiles().filter((tile) => !tile.classList.contains('waiting'));
  picturesAreSeen(seen.some(({ videoWidth }) => videoWidth > 0));
  if (seen.length > 0) {
    call.awaitsOthers = false;
    endCalling();
  }
  area.dataset.others = String(Math.min(seen.length, 5));
  const isAwaiting = call.awaitsOthers && !!call.mesh?.peers.size;
  $('#room').classList.toggle('alone', seen.length === 0 && !isAwaiting);
  if (inputs.isWall) return;
  const { columns, rows, firstSpan } = pictureGrid(seen.length, area.clientWidth > area.clientHeight);
  area.style.setProperty('--call-columns', String(columns));
  area.style.setProperty('--call-rows', String(rows));
  seen.forEach((tile, place) => {
    tile.style.gridColumn = place === 0 && firstSpan > 1 ? `span ${firstSpan}` : '';
  });
  fitSoon();
}

/** Decides for each picture whether it fills its place or is shown whole. */
const fitSoon = onceAFrame(() => {
  const shapes = othersTiles().map((tile) => ({
    tile,
    picture: tile.videoWidth / tile.videoHeight,
    place: tile.clientWidth / tile.clientHeight,
  }));
  for (const { tile, picture, place } of shapes) {
    const isWhole = tile.classList.contains('screen') || isScreen(tile.videoWidth, tile.videoHeight);
    if (picture > 0 && place > 0) tile.classList.toggle('fills', !isWhole && mayFill(picture, place));
  }
  if (!$('#videos').classList.contains('framed'))
    showFraming(shapes.length > 0 && shapes.every(({ tile }) => tile.classList.contains('fills')));
});

function showFraming(fills: boolean): void {
  const button = $('#framing');
  button.querySelector('span')!.textContent = fills ? 'Fill video window' : 'Fit full image';
  button.setAttribute('aria-pressed', String(fills));
}

/** From the first press on, every picture follows this choice. */
export function toggleFraming(): void {
  const area = $('#videos');
  const fills = $('#framing').getAttribute('aria-pressed') !== 'true';
  area.classList.add('framed');
  area.classList.toggle('fill-video', fills);
  showFraming(fills);
}

export function keepArranged(): void {
  if (!inputs.isWall) new ResizeObserver(onceAFrame(arrangeVideos)).observe($('#videos'));
}
