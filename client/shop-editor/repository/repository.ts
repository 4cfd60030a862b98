// The shop's repository beside the page: its pictures, sorted into folders.
import { announceFound } from '#page/drawing/announce.ts';
import { searchable } from '#page/rules/searchable.ts';
import { ALL_ARROWS, arrowRows } from '#ui/arrow-rows.ts';
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
import { draggable } from '../canvas/dragging.ts';
import { newBlock } from '../canvas/tools.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { browsing, repositoryPictures } from '../pictures.ts';
import { api } from '../request.ts';
import type { RepositoryPicture, ShopEditorState } from '../rules/answers.ts';
import { topmostAt } from '../rules/geometry.ts';
import { held, holding } from '../rules/record.ts';
import { here, state } from '../working-record.ts';
import { bindFolders, drawFolders } from './folders.ts';
import { moveToFolder } from './repository-calls.ts';
import { bindDocuments, drawDocuments, markDocuments } from './repository-documents.ts';
import { bindTicks, markTicks, tick, ticked } from './ticks.ts';
import { uploadTile } from './upload.ts';

const AT_ONCE = 48;
const LISTS = ['repository', 'carousels', 'pictures', 'documents', 'folders'] as const;

let reachTiles = (): void => {};

const matches = (item: { name: string; folders: string[] }): boolean =>
  (!state.folder || item.folders.includes(state.folder)) && searchable(item.name).includes(searchable(state.query));

function drawRepository(): void {
  for (const button of $('#peAssetKind').querySelectorAll('button'))
    button.setAttribute('aria-pressed', String(button.dataset.kind === state.repositoryKind));
  drawFolders();
  const left = tileOf(document.activeElement);
  drawPictures();
  // Who works with the keyboard goes on from the tile where they were.
  if (left)
    tiles()
      .find((tile) => tileOf(tile) === left)
      ?.querySelector<HTMLElement>('.pe-face')
      ?.focus({ preventScroll: true });
}

const tiles = (): HTMLElement[] => [...$('#pePictureGrid').querySelectorAll<HTMLElement>('[data-path], [data-document]')];

/** The picture or document of the tile in which an element stands. */
function tileOf(element: Element | null): string | undefined {
  const tile = element?.closest<HTMLElement>('#pePictureGrid > *');
  return tile?.dataset.path ?? tile?.dataset.document;
}

/** A picture let go on the page: into the viewer in front there, else it gets one of its own. */
function placePicture(path: string, x: number, y: number): void {
  const front = topmostAt(state.page.blocks, state.screen, { x, y });
  if (front && holding(front) && (front.id === state.selected || held(front).length === 0)) {
    state.selected = front.id;
    tick(front, path, true);
  } else newBlock('gallery', x, y, path);
}

function pictureTile({ path, name }: RepositoryPicture): HTMLElement {
  const box = h('input', { type: 'checkbox', tabindex: -1, 'aria-label': `Tick ${name}`, dataset: { edit: '' } });
  box.addEventListener('change', () => ticked(path, box.checked));
  const picture = repositoryPictures.take(browsing(path, state.large ? 320 : 160), { decoding: 'async', defer: true });
  // The tick stands beside what is pressed, not within it.
  const face = h('div', { class: 'pe-face', role: 'button', tabindex: -1, 'aria-label': name }, picture);
  const tile = h('div', { class: 'pe-picture', title: name, dataset: { path } }, face, box);
  draggable(tile, {
    make: (x, y) => placePicture(path, x, y),
    ai: () => hub.choosePicture?.(path),
    folder: (id) => void moveToFolder([path], id),
  });
  return tile;
}

function drawPictures(): void {
  const grid = $('#pePictureGrid');
  grid.classList.toggle('is-documents', state.repositoryKind === 'documents');
  if (state.repositoryKind === 'documents') {
    drawDocuments();
    reachTiles();
    return;
  }
  const found = state.pictures.filter(matches);
  const left = found.length - state.picturesShown;
  const more = (): void => {
    const next = state.picturesShown;
    state.picturesShown += AT_ONCE;
    drawPictures();
    tiles()[next]?.querySelector<HTMLElement>('.pe-face')?.focus({ preventScroll: true });
  };
  grid.replaceChildren(
    uploadTile(),
    ...found.slice(0, state.picturesShown).map(pictureTile),
    ...(left > 0 ? [h('button', { class: 'button pe-more', type: 'button', onclick: more }, `More (${left})`)] : []),
  );
  repositoryPictures.done();
  markTicks();
  reachTiles();
}

/** Opens the repository large over the page, or puts it back into its column. */
function showLarge(isLarge: boolean): void {
  if (state.large === isLarge) return;
  state.large = isLarge;
  $('#peRepo').classList.toggle('is-large', isLarge);
  const handle = $('#peLarge');
  handle.setAttribute('aria-expanded', String(isLarge));
  handle.setAttribute('aria-label', isLarge ? 'Back to the column' : 'Open the repository large');
  handle.title = isLarge ? 'Back to the column' : 'Open large';
  handle.replaceChildren(icon(isLarge ? 'i-minimize-2' : 'i-maximize-2'));
  drawPictures();
}

const reads = newest();
const READ_AGAIN_MS = 5000;

async function readRepository(): Promise<void> {
  const isWanted = reads();
  const answer = await api<ShopEditorState>('GET', undefined, here()).catch(() => undefined);
  if (!isWanted()) return;
  if (!answer) {
    setTimeout(() => isWanted() && void readRepository(), READ_AGAIN_MS);
    return;
  }
  for (const name of LISTS) Object.assign(state, { [name]: answer[name] ?? [] });
  if (!state.folders.some(({ id }) => id === state.folder)) state.folder = '';
  const there = new Set(state.pictures.map(({ path }) => path));
  state.ticked = state.ticked.filter((path) => there.has(path));
  drawRepository();
  hub.draw?.();
  void hub.readStudy?.();
}

export function bindRepository(): void {
  Object.assign(hub, { drawRepository, readRepository, showLarge });
  bindTicks();
  reachTiles = arrowRows($('#pePictureGrid'), '.pe-picture, .pe-document', { keys: ALL_ARROWS });
  hub.markTicks = () => (state.repositoryKind === 'documents' ? markDocuments() : markTicks());
  bindFolders();
  bindDocuments();
  $('#peLarge').addEventListener('click', () => showLarge(!state.large));
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || !state.large) return;
    // The block that is chosen on the page stays so.
    event.stopImmediatePropagation();
    event.preventDefault();
    showLarge(false);
  });
  for (const button of $('#peAssetKind').querySelectorAll('button')) {
    button.addEventListener('click', () => {
      if (button.dataset.kind === state.repositoryKind) return;
      state.repositoryKind = button.dataset.kind as typeof state.repositoryKind;
      drawRepository();
    });
  }
  $('#peSearch').addEventListener('input', () => {
    state.query = $('#peSearch').value;
    state.picturesShown = AT_ONCE;
    drawPictures();
    announceFound(state.query, state[state.repositoryKind].filter(matches).length);
  });
  // Whoever writes here looks for something: the block that is chosen on the page keeps its words.
  writeOnWithLetters($('#peRepo'), 'select', () => {
    $('#peSearch').focus();
    $('#peSearch').select();
  });
  $('#peRepo').addEventListener('toggle', ({ newState }) => newState === 'open' && beginIn($('#peRepo')));
}
