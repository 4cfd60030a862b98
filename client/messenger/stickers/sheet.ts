// What the opened sticker sheet does: its two sides, the search, editing one's own stickers, and the grip that closes it.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { gesture } from '#ui/gesture.ts';
import { newest } from '#ui/newest.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
import { $ } from '../dom.ts';
import { chatPlace } from '../place.ts';
import type { StickerPacksAnswer, StickerResultsAnswer } from '../rules/stickers.ts';
import { state } from '../state.ts';
import { showStickerCreate } from './create-box.ts';
import { renderGifs } from './gifs.ts';
import { type StickerSheet, showStickerPanel } from './open-sheet.ts';
import { addInternetSticker, followOwnStickers, loadOwnStickers, makeOwnSticker, removeStickers } from './own-stickers.ts';
import { isShowingOwn, renderOwnStickers, renderStickerPack, sheetTools } from './tabs.ts';

/** A grip that is pulled down further closes the sheet. */
const PULL = 60;

let installed: StickerSheet | undefined;

/** Once a page. */
export function installStickerSheet(): StickerSheet {
  installed ??= install();
  return installed;
}

function install(): StickerSheet {
  Object.assign(sheetTools, { edit: editStickers, create: showStickerCreate });
  followOwnStickers(() => {
    if (!isShowingOwn()) return;
    if ($('#chatStickerPacks').querySelector('[aria-pressed="true"]') === $('#chatStickerPacks').firstElementChild) renderOwnStickers();
    else renderStickerPack();
  });
  stickerSheetSwipe();
  for (const button of kinds()) button.addEventListener('click', () => stickerKind(button.dataset.sheetKind!));
  // Until a sticker has gone the next blank would send it once more.
  $('#chatStickerGrid').addEventListener('click', ({ detail, target }) => {
    const pressed = (target as Element).closest('button');
    if (detail > 0 && !state.stickerEditing && pressed === document.activeElement) pressed?.blur();
  });
  $('#chatStickerFind').addEventListener('click', () => {
    const search = $('#chatStickerSearch');
    state.stickerFinding = !!search.hidden;
    search.hidden = !state.stickerFinding;
    $('#chatStickerFind').ariaExpanded = String(state.stickerFinding);
    if (state.stickerFinding) $('#chatStickerQuery').focus();
  });
  $('#chatStickerEdit').addEventListener('click', () => {
    editStickers(!state.stickerEditing);
    $('#chatStickerEditCancel').focus();
  });
  $('#chatStickerEditCancel').addEventListener('click', () => {
    editStickers(false);
    $('#chatStickerEdit').focus();
  });
  $('#chatStickerRemoveChosen').addEventListener('click', () => void removeChosenStickers());
  $('#chatStickerSearch').addEventListener('submit', (event) => void searchStickers(event));
  writeOnWithLetters($('#chatStickerCreate'), 'select', () => $('#chatStickerCreate').querySelector('input')?.focus());
  $('#chatStickerFile').addEventListener('change', async () => {
    const field = $('#chatStickerFile');
    const files = [...(field.files ?? [])];
    // The same file can be chosen again.
    field.value = '';
    // All go to the chat in which they were chosen.
    const [place, way] = [chatPlace(), state.stickerMake];
    for (const file of files) await makeOwnSticker(file, place, way);
  });
  return { kind: stickerKind, renderGifs, edit: editStickers, create: showStickerCreate, loadStickerPacks };
}

const kinds = (): HTMLElement[] => [...$('#chatStickerPanel').querySelectorAll<HTMLElement>('[data-sheet-kind]')];

const offered = (): string => JSON.stringify([state.stickerPacks, state.ownStickers, state.make3d, state.makeAi]);

async function loadStickerPacks(): Promise<void> {
  // What is known already is there at once, and moving pictures need nothing of this.
  const before = state.stickerPacks && offered();
  if (before || state.stickerKind === 'gif') drawSide();
  await Promise.all([
    state.stickerPacks ??
      api<Partial<StickerPacksAnswer>>('/api/stickers').then(({ packs = [] }) => {
        state.stickerPacks = packs;
      }),
    loadOwnStickers(),
  ]);
  // Who has begun to choose stickers meanwhile goes on, and nothing moves under a finger for what stands there already.
  if (!state.stickerEditing && state.stickerKind !== 'gif' && offered() !== before) renderStickerPack();
}

function drawSide(): void {
  if (state.stickerKind === 'gif') void renderGifs();
  else renderStickerPack();
}

function stickerKind(kind: string): void {
  state.stickerKind = kind === 'gif' ? 'gif' : 'sticker';
  for (const button of kinds()) button.ariaPressed = String(button.dataset.sheetKind === state.stickerKind);
  editStickers(false);
  showStickerCreate(false);
  $('#chatStickerQuery').value = '';
  drawSide();
}

const editStep = stepWhileOpen(() => editStickers(false));

function editStickers(on: boolean): void {
  if (!on && !state.stickerEditing) return;
  editStep(on);
  state.stickerEditing = on;
  state.stickerChosen = new Set();
  $('#chatStickerPanel').classList.toggle('is-editing', on);
  $('#chatStickerEditBar').hidden = !on;
  $('#chatStickerChosen').hidden = !on;
  if (state.stickerKind === 'sticker') $('#chatStickerPacks').hidden = on;
  if (isShowingOwn()) renderOwnStickers();
}

async function removeChosenStickers(): Promise<void> {
  const { stickerChosen } = state;
  const chosen = state.ownStickers.filter(({ id }) => stickerChosen.has(id));
  $('#chatStickerRemoveChosen').disabled = true;
  try {
    await removeStickers(chosen);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  for (const { id } of chosen) state.stickerChosen.delete(id);
  // Whoever has gone on choosing would otherwise send the next one.
  if (state.stickerChosen === stickerChosen && stickerChosen.size === 0) editStickers(false);
  else if (isShowingOwn()) renderOwnStickers();
}

const searches = newest();

async function searchStickers(event: Event): Promise<void> {
  event.preventDefault();
  const query = $('#chatStickerQuery').value.trim();
  if (!query) return;
  const button = $('#chatStickerSearch').querySelector('button');
  if (/^https:\/\//i.test(query)) {
    await addInternetSticker({ link: query }, button);
    return;
  }
  if (state.stickerKind === 'gif') {
    await renderGifs(query);
    return;
  }
  const isWanted = searches();
  try {
    const { results = [] } = await api<Partial<StickerResultsAnswer>>(`/api/member-stickers/search?${new URLSearchParams({ q: query })}`);
    if (!isWanted()) return;
    state.stickerResults = results;
    if (isShowingOwn()) renderOwnStickers();
    if (results.length === 0) toast('No stickers found');
  } catch (failure) {
    if (isWanted()) toast((failure as Error).message, 'error');
  }
}

function stickerSheetSwipe(): void {
  const sheet = $('#chatStickerPanel');
  const grip = $('#chatStickerGrab');
  let wasPulled = false;
  const down = (y: number): number => Math.max(0, y);
  gesture(grip, {
    start() {
      wasPulled = false;
      return true;
    },
    move({ y }) {
      wasPulled ||= Math.abs(y) > 3;
      sheet.classList.add('is-pulled');
      sheet.style.transform = `translateY(${down(y)}px)`;
    },
    end({ y }, isTaken) {
      sheet.classList.remove('is-pulled');
      sheet.style.transform = '';
      if (down(y) > PULL && !isTaken) showStickerPanel(false);
    },
  });
  // A pull that springs back ends with a click, too.
  grip.addEventListener('click', ({ detail }) => {
    if (detail === 0 || !wasPulled) showStickerPanel(false);
  });
}
