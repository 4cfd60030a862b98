// The documents half of the repository.
import { searchable } from '#page/rules/searchable.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type {} from '#windows/bridges.ts';
import { draggable } from '../canvas/dragging.ts';
import { newBlock } from '../canvas/tools.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { repositoryPictures, thumb } from '../pictures.ts';
import { write } from '../request.ts';
import type { RepositoryDocument } from '../rules/answers.ts';
import { topmostAt } from '../rules/geometry.ts';
import { reading, type ShopBlock } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { say } from '../status.ts';
import { coverOf, docOf, find, state } from '../working-record.ts';
import { isWriting, writeInPlace } from '../written-in-place.ts';
import { uploadTile } from './upload.ts';
import { filed, moveDocument } from './walls.ts';

function chosenReader(): ShopBlock | undefined {
  const block = find(state.selected);
  return block && reading(block) ? block : undefined;
}

function hold(reader: ShopBlock, id: string, isOn: boolean): void {
  const others = reader.files!.filter((one) => one !== id);
  reader.files = isOn ? (others.length === reader.files!.length ? [...others, id] : reader.files!) : others;
}

/** A document let go on the page: into the reader in front there, else it gets one of its own. */
function placeDocument(id: string, x: number, y: number): void {
  const front = topmostAt(state.page.blocks, state.screen, { x, y });
  if (!front || !reading(front)) {
    newBlock('documents', x, y, id);
    return;
  }
  hold(front, id, true);
  state.selected = front.id;
  changed();
  hub.drawRepository?.();
  void filed(front, [id]);
}

/** Lets a document's name be written where it stands. */
function nameDocument(file: RepositoryDocument, shownName: HTMLElement): void {
  const field = h('textarea', {
    class: 'input pe-naming',
    rows: 2,
    maxlength: 160,
    'aria-label': `Name of ${file.name}`,
    dataset: { edit: '', naming: '' },
  });
  field.value = file.name;
  writeInPlace(field, {
    async done(written = '') {
      const wanted = written.replace(/\s+/g, ' ').trim();
      if (wanted && wanted !== file.name) {
        try {
          const { name } = await write<{ name: string }>('PUT', { name: wanted }, `/documents/${encodeURIComponent(file.id)}/name`);
          file.name = name;
          for (const one of state.documents) if (one.id === file.id) one.name = name;
          say('Renamed');
          hub.draw?.();
        } catch (failure) {
          say((failure as Error).message, true);
        }
      }
      shownName.textContent = file.name;
      queueMicrotask(() => {
        if (!field.isConnected) return;
        if (document.activeElement === field)
          field.closest('[data-document]')?.querySelector<HTMLElement>('.pe-face')?.focus({ preventScroll: true });
        field.replaceWith(shownName);
        hub.drawRepository?.();
      });
    },
  });
  shownName.replaceWith(field);
  field.focus();
  field.select();
}

const coverPicture = (cover: string): HTMLElement => repositoryPictures.take(thumb(cover, 160), { loading: 'lazy', decoding: 'async' });

/** Shows which documents the chosen reader holds, and the first pages that have been drawn since. */
export function markDocuments(): void {
  const reader = chosenReader();
  const held = new Set(reader?.files);
  for (const tile of $('#pePictureGrid').querySelectorAll<HTMLElement>('[data-document]')) {
    const file = docOf(tile.dataset.document!);
    const box = tile.querySelector('input')!;
    box.disabled = !reader;
    box.checked = held.has(tile.dataset.document!);
    const sign = tile.querySelector('.pe-face > .icon');
    if (sign && file?.cover) sign.replaceWith(coverPicture(coverOf(file)));
  }
  $('#peTicked').replaceChildren(reader ? `Ticked into Document reader · ${reader.files!.length}` : '');
}

function documentTile(file: RepositoryDocument): HTMLElement {
  const { id, name, excerpt } = file;
  const cover = coverOf(file);
  const shownName = h('span', { class: 'pe-doc-name', title: 'Rename', dataset: { edit: '' } }, name);
  const rename = (): void => nameDocument(file, shownName);
  shownName.addEventListener('click', rename);
  const box = h('input', { type: 'checkbox', tabindex: -1, 'aria-label': `Place copy of ${name}` });
  box.addEventListener('change', () => {
    const chosen = chosenReader();
    if (!chosen) return;
    hold(chosen, id, box.checked);
    changed();
    if (box.checked) void filed(chosen, [id]);
  });
  const preview = (): void => {
    // In this page its window stands behind whatever is open over the page.
    if (window === window.parent) $('#peRepo').hidePopover();
    // A browser that shows no PDF would leave the window on its way for ever.
    const isFile = file.pdf && !navigator.pdfViewerEnabled;
    const address = `${config.api}/documents/${encodeURIComponent(id)}/preview${isFile ? '?as=file' : ''}`;
    window.zuntDesktopWindow?.(address, { name: `repository-document-${id}`, title: name });
  };
  const tile = h(
    'div',
    { class: 'pe-document', title: 'Document', dataset: { ghost: name, document: id } },
    h(
      'div',
      { class: 'pe-face', role: 'button', tabindex: -1, 'aria-label': `Place ${name}` },
      cover ? coverPicture(cover) : icon('i-file-text'),
    ),
    h(
      'div',
      { class: 'pe-doc-words' },
      shownName,
      excerpt && h('small', {}, excerpt),
      h(
        'div',
        { class: 'pe-doc-ways', dataset: { edit: '' } },
        h('button', { class: 'text-button', type: 'button', tabindex: -1, onclick: preview }, 'Preview'),
        h('label', { class: 'tick' }, box, 'Place copy'),
      ),
    ),
    h(
      'button',
      {
        class: 'pe-small',
        type: 'button',
        tabindex: -1,
        title: 'Rename',
        'aria-label': `Rename ${name}`,
        dataset: { edit: '' },
        onclick: rename,
      },
      '✎',
    ),
  );
  draggable(tile, { make: (x, y) => placeDocument(id, x, y), folder: (folder) => void moveDocument(file, folder) });
  return tile;
}

export function drawDocuments(): void {
  if (isWriting($('#pePictureGrid'))) return;
  const query = searchable(state.query);
  const found = state.documents.filter(
    ({ name, folders }) => (!state.folder || folders.includes(state.folder)) && searchable(name).includes(query),
  );
  $('#pePictureGrid').replaceChildren(
    uploadTile(true),
    ...found.map(documentTile),
    ...(found.length === 0 ? [h('p', { class: 'quiet' }, 'No documents')] : []),
  );
  repositoryPictures.done();
  markDocuments();
}

export function bindDocuments(): void {
  hub.nameDocument = nameDocument;
}
