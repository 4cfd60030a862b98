// The row of the repository's folders.
import { h } from '#ui/h.ts';
import { wheelSideways } from '#ui/wheel-sideways.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { doOnce, write } from '../request.ts';
import type { RepositoryFolder } from '../rules/answers.ts';
import { say } from '../status.ts';
import { state } from '../working-record.ts';
import { isWriting, writeInPlace } from '../written-in-place.ts';
import { ownFolder, stillInFolder } from './repository-calls.ts';

function openFolder(id: string): void {
  state.folder = id;
  state.picturesShown = 48;
  hub.drawRepository?.();
}

const small = (sign: string, title: string, label: string, press: () => void): HTMLElement =>
  h('button', { class: 'pe-small', type: 'button', title, 'aria-label': label, onclick: press }, sign);

let shownFolder = '';

/** The open folder comes into sight once, then the row stays where it was scrolled to. On a small screen the repository is put away. */
function showOpenFolder(): void {
  const row = $('#peFolders');
  if (state.folder === shownFolder || !row.checkVisibility()) return;
  row.querySelector('.is-on')?.scrollIntoView({ block: 'nearest', inline: 'center' });
  shownFolder = state.folder;
}

export function drawFolders(): void {
  if (isWriting($('#peFolders'))) return;
  const items = state.repositoryKind === 'documents' ? state.documents : state.pictures;
  const counts = new Map<string, number>();
  for (const item of items) for (const id of item.folders) counts.set(id, (counts.get(id) ?? 0) + 1);
  const chip = (id: string, name: string, count: number): HTMLElement =>
    h(
      'button',
      { class: state.folder === id ? 'is-on' : '', type: 'button', title: name, dataset: { peFolder: id }, onclick: () => openFolder(id) },
      `${name} · ${count}`,
    );
  const open = state.folders.find(({ id }) => id === state.folder);
  const focused = document.activeElement?.closest<HTMLElement>('#peFolders [data-pe-folder]')?.dataset.peFolder;
  const isOwn = open?.kind === 'own' && ownFolder(open.id);
  $('#peFolders').replaceChildren(
    chip('', 'All', items.length),
    ...state.folders.map(({ id, name }) => chip(id, name, counts.get(id) ?? 0)),
    ...(isOwn
      ? [
          small('✎', 'Rename', `Rename ${open.name}`, () => nameFolder(open)),
          small('×', 'Take away', `Take ${open.name} away`, () => void removeFolder(open)),
        ]
      : []),
    h('button', { type: 'button', title: 'New folder', 'aria-label': 'New folder', onclick: () => nameFolder() }, '+ Folder'),
  );
  if (focused !== undefined)
    $('#peFolders')
      .querySelector<HTMLElement>(`[data-pe-folder="${CSS.escape(focused)}"]`)
      ?.focus();
  showOpenFolder();
}

/** The row stands there again at once, whatever becomes of the reading. */
function takeFolders(folders: RepositoryFolder[]): void {
  state.folders = folders;
  goOnAt(() => $('#peFolders .is-on'));
  hub.drawRepository?.();
  void hub.readRepository?.();
}

function nameFolder(folder?: RepositoryFolder): void {
  const name = h('input', {
    class: 'input pe-name',
    type: 'text',
    maxlength: 120,
    placeholder: 'Folder',
    'aria-label': folder ? `Rename ${folder.name}` : 'New folder',
    value: folder?.name,
  });
  writeInPlace(name, {
    async done(wanted = '') {
      if (!wanted.trim() || wanted.trim() === folder?.name) {
        drawFolders();
        return;
      }
      const isThere = stillInFolder();
      try {
        const kept = folder
          ? await write<RepositoryFolder>('PUT', { name: wanted }, `/folders/${encodeURIComponent(folder.id)}`)
          : await doOnce<RepositoryFolder>({ name: wanted }, '/folders', wanted);
        if (isThere()) state.folder = kept.id;
        const isKnown = state.folders.some(({ id }) => id === kept.id);
        takeFolders(isKnown ? state.folders.map((one) => (one.id === kept.id ? kept : one)) : [...state.folders, kept]);
      } catch (failure) {
        say((failure as Error).message, true);
        drawFolders();
      }
    },
  });
  $('#peFolders').replaceChildren(name);
  name.focus();
  name.select();
}

async function removeFolder({ id }: RepositoryFolder): Promise<void> {
  try {
    await write('DELETE', undefined, `/folders/${encodeURIComponent(id)}`);
    // Another one may have been opened since.
    if (state.folder === id) state.folder = '';
    takeFolders(state.folders.filter((one) => one.id !== id));
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

export function bindFolders(): void {
  wheelSideways($('#peFolders'));
  $('#peRepo').addEventListener('toggle', showOpenFolder);
}
