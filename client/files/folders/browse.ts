// Shows a place of the folder store: loads it, and draws the bar, the items and the foot.
import { ApiError } from '#page/asking/api.ts';
import { remember } from '#page/device/device-storage.ts';
import { announceFound } from '#page/drawing/announce.ts';
import { withoutTurns } from '#page/drawing/format.ts';
import { listState } from '#page/drawing/list-state.ts';
import { state } from '#page/state.ts';
import { drawList } from '#ui/draw-list.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { letBackUndo, stepWhileOpen } from '#windows/back/back-steps.ts';
import { renderDocumentList } from '../document-cards.ts';
import { $ } from '../dom.ts';
import {
  type CloudFound,
  type CloudListing,
  cloudSize,
  entriesOf,
  foldersAbove,
  type Listed,
  nameOf,
  parentOf,
  TOP,
} from '../rules/cloud-entry.ts';
import { cloudSorted } from '../rules/cloud-order.ts';
import { atTheTop, correct, type Place, visit } from '../rules/visited.ts';
import { storeMailbox } from '../store-mailbox.ts';
import { cloud, shownVisit, showsColumns } from './cloud.ts';
import { fileColumn, itemMark } from './item.ts';
import { findItems, listFolder } from './requests.ts';
import { drawRows, itemAt } from './rows.ts';

export const showStatus = (text: string): void => {
  $('#cloudStatus').textContent = text;
  $('#cloudStatus').title = text;
};

const reads = newest();
/** Called after each folder that was listed. */
let listed = (): void => {};
export const whenListed = (hear: () => void): void => {
  listed = hear;
};

/** `quietly`, what somebody looks at stays in its place. */
export async function loadCloud({ quietly = false } = {}): Promise<void> {
  const wanted = reads();
  cloud.query = $('#cloudSearch').value.trim();
  const mailbox = storeMailbox();
  if (cloud.profile !== mailbox) beginMailbox(mailbox);
  showMailboxes();
  const { profile, query } = cloud;
  const { place, path } = shownVisit();
  showPlace();
  if (place === 'browse' && !query) chooseFolder(path);
  followWithBack();
  try {
    if (query || place === 'recents') {
      const found = await findItems(profile, query);
      if (wanted()) drawFound(found);
    } else if (place === 'shared') {
      drawPath([]);
      showFoot(renderDocumentList());
    } else {
      const columns = await loadColumns(profile, path);
      if (!wanted()) return;
      drawFolder(columns, quietly && columns.at(-1)!.path === cloud.listing?.path);
      listed();
    }
  } catch (failure) {
    if (!wanted()) return;
    if (failure instanceof ApiError && failure.status === 404 && path && !query) {
      cloud.visited = correct(cloud.visited, parentOf(path));
      return loadCloud();
    }
    // What is shown stays, and so does the folder that it lies in.
    if (place === 'browse' && !query && cloud.listing) chooseFolder(cloud.listing.path);
    if (!quietly) showStatus((failure as Error).message);
  }
}

/** Marks the folder at once: on a slow line it is there later, but what goes up or is made meanwhile goes into it. */
function chooseFolder(path: string): void {
  cloud.path = path;
  drawPath([...foldersAbove(path), path]);
  if (showsColumns()) markOpen(true);
}

/** People with several see whose files these are, and can look at the others'. */
function showMailboxes(): void {
  const choice = $('#cloudMailbox');
  const { mailboxes } = state;
  choice.hidden = mailboxes.length < 2;
  choice.replaceChildren(
    ...mailboxes.map(({ id, displayName, mailbox }) => h('option', { value: id, title: mailbox }, displayName || mailbox)),
  );
  choice.value = cloud.profile;
}

function beginMailbox(profile: string): void {
  Object.assign(cloud, {
    profile,
    path: '',
    listing: undefined,
    columns: [],
    visited: atTheTop(),
    tags: [],
    places: [],
    shownFile: undefined,
  });
  cloud.selected.clear();
  showSelection();
  // Whatever is pressed is looked for in this mailbox.
  panes().replaceChildren();
  if (!$('#driveConnect').hidden) void import('../drive-panel.ts').then(({ showDrive }) => showDrive());
}

/** The folder, after those above it where they stand beside it. All are asked for at once. */
async function loadColumns(profile: string, path: string): Promise<CloudListing[]> {
  const load = (folders: readonly string[]) => Promise.all(folders.map((folder) => listFolder(profile, folder)));
  const above = showsColumns() ? foldersAbove(path) : [];
  const listings = await load([...above, path]);
  const folder = listings.at(-1)!;
  // It has another name by now.
  return folder.path === path || above.length === 0 ? listings : [...(await load(foldersAbove(folder.path))), folder];
}

export function goCloud(place: Place, path: string): Promise<void> {
  cloud.visited = visit(cloud.visited, { place, path });
  return loadCloud();
}

export function stepCloud(by: 1 | -1): void {
  const at = cloud.visited.at + by;
  if (!cloud.visited.visits[at]) return;
  cloud.visited = { ...cloud.visited, at };
  emptySearch();
  void loadCloud();
}

/** For each place before the one shown, what forgets that a phone's Back leads there. */
const backThere: (() => void)[] = [];
const searchStep = stepWhileOpen(() => {
  emptySearch();
  void loadCloud();
});

function followWithBack(): void {
  while (backThere.length > cloud.visited.at) backThere.pop()!();
  while (backThere.length < cloud.visited.at) backThere.push(letBackUndo(() => stepCloud(-1)));
  searchStep(!!cloud.query);
}

export function emptySearch(): void {
  cloud.query = '';
  $('#cloudSearch').value = '';
}

export function cloudOpenFolder(path: string): Promise<void> {
  emptySearch();
  return goCloud('browse', path);
}

function showPlace(): void {
  const { place } = shownVisit();
  for (const button of document.querySelectorAll<HTMLElement>('[data-cloud-place]'))
    button.setAttribute('aria-pressed', String(!cloud.query && button.dataset.cloudPlace === place));
  $('#cloudBack').disabled = cloud.visited.at === 0;
  $('#cloudForward').disabled = cloud.visited.at === cloud.visited.visits.length - 1;
  const isShared = place === 'shared' && !cloud.query;
  $('#cloudItems').hidden = isShared;
  $('#documentList').hidden = !isShared;
  // Shared documents are neither chosen nor shown in another way.
  $('#cloudSelect').disabled = $('#cloudView').disabled = isShared;
  showSelection();
}

function drawPath(folders: readonly string[]): void {
  const { place } = shownVisit();
  if (folders.length === 0) {
    const words = cloud.query ? `Search: ${cloud.query}` : place === 'shared' ? 'Shared' : 'Recents';
    fill($('#cloudPath'), h('span', { 'aria-current': 'location' }, words));
    return;
  }
  const names = folders.map((folder, index) =>
    h(
      'button',
      { type: 'button', dataset: { folder, key: `/${folder}` }, 'aria-current': index === folders.length - 1 && 'location' },
      withoutTurns(folder ? nameOf(folder) : TOP),
    ),
  );
  fill(
    $('#cloudPath'),
    names.map((name, index) => [index > 0 && icon('i-chevron-right'), name]),
  );
  $('#cloudPath').scrollLeft = $('#cloudPath').scrollWidth;
}

function take({ tags, places }: CloudFound): void {
  cloud.tags = tags ?? cloud.tags;
  cloud.places = places ?? cloud.places;
}

function drawFolder(columns: CloudListing[], inPlace: boolean): void {
  const folder = columns.at(-1)!;
  take({ ...folder, tags: folder.tags ?? [], places: folder.places ?? [] });
  cloud.path = folder.path;
  cloud.visited = correct(cloud.visited, folder.path);
  cloud.listing = folder;
  cloud.columns = columns;
  const { path: file } = (inPlace && cloud.shownFile) || {};
  cloud.shownFile = file ? entriesOf(folder).find(({ kind, path }) => kind === 'file' && path === file) : undefined;
  forgetGone();
  drawPath([...foldersAbove(folder.path), folder.path]);
  const entries = entriesOf(folder);
  showFoot(entries.length, folder);
  if (showsColumns()) drawColumns(inPlace);
  else drawFlat(cloudSorted(entries, cloud.sort));
}

/** What was chosen and is no longer where it was, because it was renamed or deleted say, is chosen no more. */
function forgetGone(): void {
  if (cloud.selected.size === 0) return;
  const shown = new Map(cloud.columns.map((column) => [column.path, new Set(entriesOf(column).map(({ path }) => path))]));
  for (const path of cloud.selected.keys()) if (shown.get(parentOf(path))?.has(path) === false) cloud.selected.delete(path);
  showSelection();
}

function drawFound(found: CloudFound): void {
  take(found);
  drawPath([]);
  const entries = entriesOf(found);
  showFoot(entries.length, found);
  announceFound(cloud.query, entries.length);
  drawFlat(cloud.query ? cloudSorted(entries, cloud.sort) : entries, true);
}

const panes = (): HTMLElement => $('#cloudItems');

/** Items in one list, or as tiles. */
function drawFlat(entries: readonly Listed[], isFound = false): void {
  const view = cloud.view === 'columns' ? 'list' : cloud.view;
  panes().className = `cloud-items is-${view}${isFound ? ' is-found' : ''}`;
  drawing += 1;
  const key = `${view} ${isFound ? (cloud.query ? 'search' : 'recents') : cloud.path}`;
  drawList(panes(), [entries], {
    key: () => key,
    mark: () => String(drawing),
    draw(_, place = h('div', { class: 'cloud-flat' })) {
      if (entries.length === 0) place.replaceChildren(nothing(isFound));
      else {
        place.querySelector('.state')?.remove();
        drawRows(place, entries, { label: isFound ? 'Found' : nameOf(cloud.path) || TOP, where: isFound, tiles: view === 'icons' });
      }
      return place;
    },
  });
}
let drawing = 0;

function nothing(isFound: boolean): HTMLElement {
  if (cloud.query) return listState('Nothing found', 'No name and no tag holds these words.', 'i-search');
  return isFound
    ? listState('Nothing here yet', 'What you change last will be here.', 'i-folder-open')
    : listState('This folder is empty', 'Drop files here, or press Upload.', 'i-folder-open');
}

function drawColumns(inPlace = false): void {
  panes().className = 'cloud-items is-columns';
  const { columns, shownFile } = cloud;
  drawList<CloudListing | Listed>(panes(), shownFile ? [...columns, shownFile] : columns, {
    key: (pane) => ('kind' in pane ? `file ${pane.path}` : `folder ${pane.path}`),
    mark: (pane) => ('kind' in pane ? itemMark(pane, false) : columnMark(pane)),
    draw(pane, old) {
      if ('kind' in pane) return fileColumn(pane);
      const column = old ?? h('div', { class: 'cloud-column', dataset: { folder: pane.path } });
      const entries = cloudSorted(entriesOf(pane), cloud.sort);
      if (entries.length === 0) column.replaceChildren(nothing(false));
      else {
        column.querySelector('.state')?.remove();
        drawRows(column, entries, { label: nameOf(pane.path) || TOP });
      }
      return column;
    },
  });
  markOpen(inPlace);
  if (!inPlace) panes().scrollLeft = panes().scrollWidth;
}

/** While all that it shows is the same, a column stays as it is, with its pictures. */
const columnMark = (listing: CloudListing): string =>
  [cloud.sort, cloud.extensions, cloud.selecting, ...entriesOf(listing).map((entry) => itemMark(entry, false))].join('\0');

/** In each column, the item that the next one shows. */
function markOpen(inPlace: boolean): void {
  const { path: folder, shownFile } = cloud;
  const open = [...foldersAbove(folder), folder].filter(Boolean);
  if (shownFile && parentOf(shownFile.path) === folder) open.push(shownFile.path);
  for (const item of panes().querySelectorAll('.is-open')) item.classList.remove('is-open');
  for (const path of open) {
    const column = columnOf(parentOf(path));
    const item = column && itemAt(column, path);
    item?.classList.add('is-open');
    if (item && !inPlace && !isInSight(item, column)) item.scrollIntoView({ block: 'center', inline: 'nearest' });
  }
}

const columnOf = (folder: string): HTMLElement | null => panes().querySelector(`.cloud-column[data-folder="${CSS.escape(folder)}"]`);

function isInSight(item: HTMLElement, column: HTMLElement): boolean {
  const [{ top, bottom }, around] = [item.getBoundingClientRect(), column.getBoundingClientRect()];
  return top >= around.top && bottom <= around.bottom;
}

/** Shows a file beside its column, whose folder becomes the one browsed; false where there is no room for it. */
export function showCloudFile(file: Listed): boolean {
  const at = cloud.columns.findIndex(({ path }) => path === parentOf(file.path));
  if (!showsColumns() || innerWidth <= 560 || at < 0) return false;
  cloud.columns = cloud.columns.slice(0, at + 1);
  cloud.shownFile = file;
  const listing = cloud.columns.at(-1)!;
  const isElsewhere = listing.path !== cloud.path;
  if (isElsewhere) {
    cloud.listing = listing;
    cloud.path = listing.path;
    cloud.visited = correct(cloud.visited, listing.path);
    drawPath([...foldersAbove(listing.path), listing.path]);
    showFoot(listing.folders.length + listing.files.length, listing);
  }
  drawColumns();
  // A folder that was chosen before and is still on its way comes too late.
  if (isElsewhere) void loadCloud({ quietly: true });
  return true;
}

function showFoot(count: number, room?: Pick<CloudFound, 'limitBytes' | 'usedBytes'>): void {
  const { limitBytes, usedBytes = 0 } = room ?? {};
  const left = limitBytes ? ` · ${cloudSize(Math.max(0, limitBytes - usedBytes))} available` : '';
  $('#cloudFoot').textContent = `${count} ${count === 1 ? 'item' : 'items'}${left}`;
}

/** Draws again what is shown, without asking for it. */
export function showSelection(): void {
  const { selected, selecting } = cloud;
  $('#cloudSelection').hidden = !selecting || $('#cloudItems').hidden;
  $('#cloudSelected').textContent = `${selected.size} selected`;
  for (const button of $('#cloudSelection').querySelectorAll('button')) {
    const hasNone = button.dataset.cloudSelection === 'download' && ![...selected.values()].some(({ kind }) => kind === 'file');
    button.disabled = selected.size === 0 || hasNone;
  }
}

export function keepView(): void {
  const { view, sort, extensions } = cloud;
  remember('zunt-cloud-view', JSON.stringify({ view, sort, extensions }));
}

export const itemOf = (path: string): HTMLElement | null => itemAt(panes(), path);
