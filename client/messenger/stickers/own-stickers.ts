// A member's own stickers: read, made, found and watched while the server works on them.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { scaledPhoto } from '#page/files/picture-file.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import { isReadyMade, type MemberSticker, type OwnStickersAnswer, type StickerAnswer, type StickerWay, useOf } from '../rules/stickers.ts';
import { state } from '../state.ts';
import { sheetAsNow } from './open-sheet.ts';
import { sendSticker } from './send-sticker.ts';

const STICKERS = '/api/member-stickers';
const PHOTO_EDGE = 1280;
const WATCH_MS = 6000;

const query = (profile: string): string => `?${new URLSearchParams({ profile })}`;

/** Draws the sheet's own stickers again, where they are on screen. */
let changed = (): void => {};
export const followOwnStickers = (draw: () => void): void => {
  changed = draw;
};

/** How often stickers were made or removed here. */
let changes = 0;

export async function loadOwnStickers(): Promise<void> {
  const { profile } = state;
  const before = changes;
  const { stickers = [], make3d = false, makeAi = false } = await api<Partial<OwnStickersAnswer>>(`${STICKERS}${query(profile)}`);
  if (state.profile !== profile) return;
  // A list from before a change would bring back what was removed, and lack what was made.
  if (changes !== before) return loadOwnStickers();
  Object.assign(state, { ownStickers: stickers.filter((one) => !isReadyMade(one)), make3d, makeAi });
  watchOwnStickers();
}

/** New stickers stand first. Ready-made ones never become one's own. */
function keep(profile: string, stickers: readonly MemberSticker[]): void {
  if (state.profile !== profile) return;
  changes += 1;
  const ids = new Set(stickers.map(({ id }) => id));
  state.ownStickers = [...stickers.filter((one) => !isReadyMade(one)), ...state.ownStickers.filter(({ id }) => !ids.has(id))];
  changed();
}

const ids = requestIds();
/** It takes its time: asked for a second time meanwhile, as other requests are, it would be drawn twice. */
const MADE_WITHIN_MS = 60_000;
const WAITS = [1000, 3000];

/** Lets the server make a sticker. Asked again after a lost answer, it makes no second one. */
async function make({ profile }: ChatPlace, from: StickerWay, what: object): Promise<MemberSticker> {
  const request = { profile, from, ...what };
  const ask = (requestId: string): Promise<StickerAnswer> =>
    api(STICKERS, { method: 'POST', body: JSON.stringify({ ...request, requestId }), signal: AbortSignal.timeout(MADE_WITHIN_MS) });
  const { sticker } = await sendOnce(ids, request, ask, WAITS);
  keep(profile, [sticker]);
  return sticker;
}

/** Keeps what a search found, or what stands at a link, and sends it. */
export async function addInternetSticker(choice: { result: string } | { link: string }, control?: HTMLButtonElement | null): Promise<void> {
  const place = chatPlace();
  const isAsLeft = sheetAsNow();
  if (control) control.disabled = true;
  try {
    const sticker = await make(place, 'internet', choice);
    const field = document.querySelector<HTMLInputElement>('#chatStickerQuery');
    if ('link' in choice && field?.value.trim() === choice.link) field.value = '';
    await sendSticker(sticker, place, isAsLeft);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    if (control) control.disabled = false;
  }
}

/** True when it was painted and sent. */
export async function paintSticker(prompt: string): Promise<boolean> {
  const place = chatPlace();
  const isAsLeft = sheetAsNow();
  toast('Z.U.N.T is painting your sticker…');
  try {
    const sticker = await make(place, 'ai', { prompt });
    void sendSticker(sticker, place, isAsLeft);
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  }
}

export async function makeOwnSticker(file: File | undefined, place = chatPlace(), way = state.stickerMake): Promise<void> {
  if (!file || !way) return;
  const isAsLeft = sheetAsNow();
  try {
    const use = useOf(file, way);
    if (use === 'pack') {
      await importPack(place, file);
      return;
    }
    const photo = use === 'as it is' ? await dataUrl(file) : await scaledPhoto(file, PHOTO_EDGE);
    toast(way === '3d' ? 'Making your 3D sticker…' : 'Making your sticker…');
    const sticker = await make(place, way, { photo });
    if (sticker.state === 'working') watchOwnStickers();
    else await sendSticker(sticker, place, isAsLeft);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

async function importPack({ profile }: ChatPlace, file: File): Promise<void> {
  const headers = { 'Content-Type': 'application/zip' };
  const { stickers } = await sendOnce(ids, [profile, file.name, file.size, file.lastModified], (requestId) =>
    api<{ stickers: MemberSticker[] }>(`${STICKERS}/pack?${new URLSearchParams({ profile, requestId })}`, {
      method: 'POST',
      headers,
      body: file,
    }),
  );
  if (state.profile === profile) state.stickerPack = 'mine';
  keep(profile, stickers);
}

function dataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(new Error('This picture could not be read.'));
    reader.readAsDataURL(file);
  });
}

let watch: ReturnType<typeof setTimeout> | undefined;

/** Looks again after stickers that are still being made, until none is. */
function watchOwnStickers(): void {
  clearTimeout(watch);
  if (!state.ownStickers.some((one) => one.state === 'working')) return;
  watch = setTimeout(async () => {
    const { profile } = state;
    for (const { id } of state.ownStickers.filter((one) => one.state === 'working')) {
      const answer = await api<StickerAnswer>(`${STICKERS}/${encodeURIComponent(id)}${query(profile)}`).catch(() => undefined);
      if (state.profile !== profile) return;
      if (!answer) continue;
      state.ownStickers = state.ownStickers.map((one) => (one.id === id ? answer.sticker : one));
      if (answer.sticker.state === 'ready') toast('Your 3D sticker is ready');
    }
    changed();
    watchOwnStickers();
  }, WATCH_MS);
}

/** Removes one after another; the first that can't be removed ends it. */
export async function removeStickers(wanted: readonly MemberSticker[]): Promise<void> {
  const { profile } = state;
  for (const { id } of wanted) {
    const remove = () => api(`${STICKERS}/${encodeURIComponent(id)}${query(profile)}`, { method: 'DELETE', signal: soonHeard() });
    await sendUntilHeard(remove, WAITS);
    if (state.profile !== profile) return;
    changes += 1;
    state.ownStickers = state.ownStickers.filter((one) => one.id !== id);
  }
}
