// What a person can do with a folder or file, and the menu that offers it.
import { withoutTurns } from '#page/drawing/format.ts';
import { toast } from '#page/drawing/toast.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { services } from '#page/services.ts';
import { steadyPause } from '#page/waiting/steady-pause.ts';
import { h } from '#ui/h.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import { $ } from '../dom.ts';
import {
  endingAt,
  entriesOf,
  isName,
  isWithin,
  joinPath,
  type Listed,
  moveTargets,
  nameOf,
  newFolderName,
  parentOf,
  placeName,
  TOP,
} from '../rules/cloud-entry.ts';
import { cloudOrder } from '../rules/cloud-order.ts';
import { cloudOpenFolder, itemOf, loadCloud } from './browse.ts';
import { cloud, isBeingEmptied, isLeaving, noteLeaving, shownVisit } from './cloud.ts';
import { cloudInfo, itemIcon } from './item.ts';
import { type Choice, closeCloudMenu, type MenuEntry, openCloudMenu } from './menu.ts';
import { fileAddress, listFolder, makeFolder, sendCopy, sendDelete, sendMove, sendTags } from './requests.ts';
import { previewCloudFile } from './viewer.ts';

const tell = (failure: unknown): void => toast((failure as Error).message, 'error');
/** The filed documents and the window. */
const loadAll = async (): Promise<void> => services.files?.loadDocuments();

/** Does it and tells what went wrong; false when it did. */
async function done(work: Promise<unknown>): Promise<boolean> {
  try {
    await work;
    return true;
  } catch (failure) {
    tell(failure);
    return false;
  }
}

export function openEntry(entry: Listed): void {
  if (entry.kind === 'folder') void cloudOpenFolder(entry.path);
  else void previewCloudFile(entry);
}

export function cloudActions(entry: Listed, anchor: HTMLElement): Choice[] {
  const name = withoutTurns(entry.name);
  const further = (heading: string, entries: () => MenuEntry[]) => () => openCloudMenu(anchor, entries(), heading);
  const targets = (): Choice[] => placeChoices([entry], (folder) => void moveCloudItem(entry, folder));
  return [
    { label: 'Open', action: () => openEntry(entry) },
    { label: 'Get info', action: further(name, () => [cloudInfo(entry)]) },
    { label: 'Rename', action: () => renameCloudItem(entry) },
    { label: 'Duplicate', action: () => duplicate(entry) },
    { label: 'Move to…', action: further('Move to', targets) },
    { label: 'Tags…', action: further('Tags', () => tagChoices(entry, anchor)) },
    ...(entry.kind === 'file' ? [{ label: 'Download', action: () => downloadCloudFile(entry) }] : []),
    { label: 'Delete', action: () => deleteCloudItem(entry) },
  ];
}

const placeChoices = (moved: readonly Listed[], move: (folder: string) => void): Choice[] =>
  // A folder stands above what lies in it.
  moveTargets(cloud.places, moved)
    .sort(cloudOrder)
    .map((folder) => ({
      label: folder ? placeName(folder, ' / ') : `${TOP} (top)`,
      action: () => move(folder),
    }));

/** What is on its way out of its folder looks faint until it has gone, and is not sent away a second time. */
async function sendAway(profile: string, entries: readonly Listed[], work: () => Promise<void>): Promise<void> {
  const going = entries.filter((entry) => !isLeaving(entry, profile));
  const mark = (leaves: boolean): void => {
    noteLeaving(going, profile, leaves);
    for (const { path } of going) itemOf(path)?.classList.toggle('is-leaving', leaves);
  };
  mark(true);
  try {
    if (going.length > 0) await work();
  } finally {
    mark(false);
  }
}

/** Whether it went; says why not. */
async function moveTo(folder: string, { path }: Listed, profile: string): Promise<boolean> {
  if (parentOf(path) === folder) return false;
  if (!isWithin(folder, path)) return done(sendMove(profile, path, joinPath(folder, nameOf(path))));
  toast('A folder cannot go into itself.', 'error');
  return false;
}

export const moveCloudItem = (entry: Listed, folder: string, profile = cloud.profile): Promise<void> =>
  sendAway(profile, [entry], async () => {
    if (await moveTo(folder, entry, profile)) toast(`Moved to ${placeName(folder, ' / ')}`);
    await loadCloud();
  });

/** Edits the name in its place. */
function renameCloudItem(entry: Listed): void {
  const item = itemOf(entry.path);
  const open = item?.querySelector('.cloud-open');
  if (!item || !open) return;
  const { profile } = cloud;
  const field = h('input', {
    class: 'input cloud-rename',
    maxlength: 255,
    'aria-label': `New name for ${withoutTurns(entry.name)}`,
    value: entry.name,
  });
  const editor = h('span', { class: 'cloud-open is-renamed' }, itemIcon(entry), field);
  open.replaceWith(editor);
  item.draggable = false;
  item.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  field.focus({ preventScroll: true });
  field.setSelectionRange(0, entry.kind === 'folder' ? entry.name.length : endingAt(entry.name));

  let hasEnded = false;
  const forgetStep = letBackUndo(() => void end(''));
  const putBack = (): void => {
    editor.replaceWith(open);
    item.draggable = true;
  };
  const end = async (name: string): Promise<void> => {
    if (hasEnded) return;
    hasEnded = true;
    // On a slow line it stands there for a while, and would take words that go nowhere.
    field.disabled = true;
    forgetStep();
    const renamed = joinPath(parentOf(entry.path), name);
    if (name && !isName(name)) toast('A name cannot hold / or \\.', 'error');
    else if (name && name !== entry.name && (await done(sendMove(profile, entry.path, renamed)))) {
      // It is another item now. The old name would stand there until the folder has come.
      cloud.renamed = renamed;
      await loadCloud();
      return putBack();
    }
    putBack();
    await loadCloud();
  };
  field.addEventListener('keydown', (event) => {
    event.stopPropagation();
    if (event.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    void end(event.key === 'Enter' ? field.value.trim() : '');
  });
  field.addEventListener('blur', () => void end(field.value.trim()));
}

export async function newCloudFolder(): Promise<void> {
  const { path, profile } = cloud;
  const isThere = stillThere();
  // Its name is asked for once the folder is there.
  holdWordsFor(document.body);
  $('#cloudNewFolder').disabled = true;
  try {
    if (cloud.query || shownVisit().place !== 'browse') await cloudOpenFolder(path);
    const isShown = cloud.profile === profile && cloud.listing?.path === path;
    const names = entriesOf(isShown ? cloud.listing! : await listFolder(profile, path)).map(({ name }) => name);
    const made = await makeFolder(profile, joinPath(path, newFolderName(names)));
    await loadCloud();
    const folder = cloud.listing?.folders.find((one) => one.path === made?.path);
    if (folder && isThere()) renameCloudItem({ ...folder, kind: 'folder' });
  } catch (failure) {
    tell(failure);
  } finally {
    $('#cloudNewFolder').disabled = false;
  }
}

/** Says so where it may not be deleted yet. */
function mustWait(entries: readonly Listed[]): boolean {
  const waits = entries.find((entry) => isBeingEmptied(entry));
  if (waits) toast(`Something is still on its way out of "${withoutTurns(waits.name)}". Try again in a moment.`, 'error');
  return !!waits;
}

async function deleteCloudItem(entry: Listed): Promise<void> {
  const { profile } = cloud;
  if (isLeaving(entry) || mustWait([entry])) return;
  const more = entry.kind === 'folder' ? ' Everything in it is deleted with it.' : '';
  if (!confirm(`Delete "${withoutTurns(entry.name)}"?${more}`)) return;
  await sendAway(profile, [entry], async () => {
    if (await done(sendDelete(profile, entry))) toast(`${withoutTurns(entry.name)} deleted`);
    await loadAll();
  });
}

async function duplicate({ path }: Listed): Promise<void> {
  await done(sendCopy(cloud.profile, path));
  await loadAll();
}

function tagChoices(entry: Listed, anchor: HTMLElement): MenuEntry[] {
  const { tags = [] } = entry;
  const { profile } = cloud;
  const send = async (next: readonly string[]): Promise<void> => {
    await done(sendTags(profile, entry, next));
    await loadCloud();
  };
  const known = [...new Set([...cloud.tags, ...tags])].sort(cloudOrder);
  const field = h('input', {
    class: 'input cloud-tag-input',
    maxlength: 40,
    placeholder: 'New tag',
    'aria-label': `New tag for ${withoutTurns(entry.name)}`,
  });
  const take = (): void => {
    const tag = field.value.trim();
    if (tag) void send([...tags, tag]);
  };
  field.addEventListener('keydown', (event) => {
    if (!/^(?:Enter|Tab)$/.test(event.key) || event.isComposing || event.shiftKey) return;
    event.preventDefault();
    anchor.focus({ preventScroll: true });
    closeCloudMenu();
    take();
  });
  field.addEventListener('leave', take);
  // Once the menu is shown
  queueMicrotask(() => field.focus());
  return [
    ...known.map(
      (tag): Choice => ({
        label: tag,
        role: 'check',
        ticked: tags.includes(tag),
        action: () => send(tags.includes(tag) ? tags.filter((one) => one !== tag) : [...tags, tag]),
      }),
    ),
    ...(known.length > 0 ? (['-'] as const) : []),
    field,
  ];
}

/** Safari forgets a download when the next one begins in the same moment. */
const BETWEEN_DOWNLOADS = 300;

export function downloadCloudFile({ path, name }: Listed, profile = cloud.profile): void {
  const link = h('a', { href: fileAddress(profile, path), download: name });
  document.body.append(link);
  link.click();
  link.remove();
}

/** In Select mode a press chooses. */
export function selectCloud(on: boolean): void {
  cloud.selecting = on;
  cloud.selected.clear();
  $('#cloudSelect').setAttribute('aria-pressed', String(on));
  $('#cloudSelect').textContent = on ? 'Done' : 'Select';
  $('#cloudBrowser').classList.toggle('is-selecting', on);
  for (const item of $('#cloudItems').querySelectorAll('.is-selected')) item.classList.remove('is-selected');
}

/** What the Select bar's buttons do with everything chosen. */
export async function actOnSelection(action: string | undefined, anchor: HTMLElement, selectionEnds: () => void): Promise<void> {
  const chosen = [...cloud.selected.values()].filter((entry) => !isLeaving(entry));
  const { profile } = cloud;
  if (chosen.length === 0) return;
  if (action === 'download') {
    for (const [index, entry] of chosen.filter(({ kind }) => kind === 'file').entries()) {
      if (index > 0) await steadyPause(BETWEEN_DOWNLOADS);
      downloadCloudFile(entry, profile);
    }
    return;
  }
  /** The choice ends with the press: what is chosen while these are on their way is another. */
  const send = (one: (entry: Listed) => Promise<unknown>): Promise<void> => {
    selectionEnds();
    return sendAway(profile, chosen, async () => {
      // What lies in a folder that was chosen before it goes with that folder.
      const moving = chosen.filter(({ path }, index) => !chosen.slice(0, index).some((folder) => isWithin(path, folder.path)));
      await busyToTheEnd(async () => {
        for (const entry of moving) await one(entry);
      });
      await loadAll();
    });
  };
  if (action === 'move') {
    const move = (folder: string): Promise<void> => send((entry) => moveTo(folder, entry, profile));
    openCloudMenu(
      anchor,
      placeChoices(chosen, (folder) => void move(folder)),
      'Move to',
    );
    return;
  }
  if (mustWait(chosen)) return;
  // The bar goes with what was chosen.
  goOnAt(() => $('#cloudSelect'));
  const question = chosen.length === 1 ? `Delete "${withoutTurns(chosen[0]!.name)}"?` : `Delete these ${chosen.length} items?`;
  if (!confirm(question)) return;
  await send((entry) =>
    sendDelete(profile, entry).catch((failure: Error) => toast(`${withoutTurns(entry.name)}: ${failure.message}`, 'error')),
  );
}
