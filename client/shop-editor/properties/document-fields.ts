// The fields of a documents reader and of a documents wall.
import { h } from '#ui/h.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { takeDropped } from '../dropped.ts';
import { hub } from '../hub.ts';
import { panelPictures, thumb } from '../pictures.ts';
import { walling } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { coverOf, docOf, state } from '../working-record.ts';
import { asNumber, type BlockOf, choice, field, group, type PanelChoices, type PanelRow, tickBox, upTo } from './panel-fields.ts';

const row = (key: string, draw: () => HTMLElement, mark?: unknown): PanelRow => ({ key, mark, draw });

const STYLES: PanelChoices = [
  ['list', 'List'],
  ['wall', 'Wall'],
];
const VIEWS: PanelChoices = [
  ['pages', 'First page'],
  ['names', 'Name only'],
];

/** A reader that becomes a wall gets its table, and a folder of its own. */
function styleChosen(of: BlockOf): void {
  const wall = of();
  if (!walling(wall)) return;
  wall.columns ??= 5;
  wall.rows ??= 10;
  // Once the change itself is made.
  queueMicrotask(() => void hub.hang?.(wall));
}

/** On a small screen the repository is put away. */
function showFolder(id: string): void {
  hub.openFolder?.(id);
  const repository = $('#peRepo');
  if (!repository.checkVisibility()) repository.showPopover();
}

/** Where documents are dropped onto the wall. */
function folderBox(of: BlockOf): HTMLElement {
  const folder = state.folders.find(({ id }) => id === of().folder);
  const box = h(
    'div',
    { class: 'pe-folder-box', title: 'Drop documents here' },
    h('span', {}, folder?.name ?? '…'),
    folder && h('button', { class: 'text-button', type: 'button', onclick: () => showFolder(folder.id) }, 'Open'),
  );
  box.addEventListener('dragover', (event) => {
    if (!event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    box.classList.add('is-over');
  });
  box.addEventListener('dragleave', () => box.classList.remove('is-over'));
  box.addEventListener('drop', async (event) => {
    box.classList.remove('is-over');
    const files = await takeDropped(event);
    if (files.length > 0 && (await hub.wallFolder?.(of()))) await hub.upload?.(files, of());
  });
  return group('Folder', box);
}

function hungDocument(of: BlockOf, id: string): HTMLElement {
  const file = docOf(id);
  const name = file?.name ?? 'Document';
  const called = file?.name ?? 'the document';
  const cover = file && coverOf(file);
  const shown = h('span', { class: 'pe-doc-name', title: 'Rename', dataset: { edit: '' } }, name);
  const rename = (): void => {
    if (file) hub.nameDocument?.(file, shown);
  };
  shown.addEventListener('click', rename);
  const takeOff = (): void => {
    of().files = of().files?.filter((one) => one !== id);
    changed();
    hub.drawRepository?.();
  };
  return h(
    'div',
    { class: 'pe-hung' },
    cover ? panelPictures.take(thumb(cover, 160)) : h('span', { class: 'sp-sheet' }, file?.pdf ? 'PDF' : '…'),
    shown,
    h('button', { class: 'icon-button', type: 'button', title: 'Rename', 'aria-label': `Rename ${called}`, onclick: rename }, '✎'),
    h(
      'button',
      { class: 'icon-button', type: 'button', title: 'Take off', 'aria-label': `Take ${called} off the wall`, onclick: takeOff },
      '×',
    ),
  );
}

export function documentFields(of: BlockOf): PanelRow[] {
  const block = of();
  const files = block.files ?? [];
  const rows = [
    row('download', () => tickBox(of, 'download', () => `Download: ${of().download ? 'Yes' : 'No'}`)),
    row('style', () => field('Style', choice(of, 'style', STYLES, 'list', { before: () => styleChosen(of) }))),
  ];
  if (!walling(block)) return rows;
  return [
    ...rows,
    row('table', () =>
      h(
        'div',
        { class: 'pe-two' },
        field('Columns', choice(of, 'columns', upTo(config.wallColumns), 5, { read: asNumber })),
        field('Rows', choice(of, 'rows', upTo(config.wallRows), 10, { read: asNumber })),
      ),
    ),
    row('view', () => field('Show', choice(of, 'view', VIEWS, 'pages'))),
    row('folder', () => folderBox(of), [block.folder, state.folders.find(({ id }) => id === block.folder)?.name]),
    row('hung', () => group(`Documents · ${files.length}`, ...files.map((id) => hungDocument(of, id))), files.map(docOf)),
  ];
}
