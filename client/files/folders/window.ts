// The folder window's controls: what is pressed, typed and held in it. Loaded when the documents are first shown.
import { recall } from '#page/device/device-storage.ts';
import { services } from '#page/services.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { click, type WiringRow, wire } from '#page/wiring.ts';
import { icon } from '#ui/icon.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { documentsRecord, foldersRecord } from '../changes.ts';
import { $ } from '../dom.ts';
import { SORTS, type Sort } from '../rules/cloud-order.ts';
import type { Place } from '../rules/visited.ts';
import { chooseStore } from '../store-mailbox.ts';
import { actOnSelection, cloudActions, downloadCloudFile, newCloudFolder, openEntry, selectCloud } from './actions.ts';
import {
  cloudOpenFolder,
  emptySearch,
  goCloud,
  keepView,
  loadCloud,
  showCloudFile,
  showSelection,
  stepCloud,
  whenListed,
} from './browse.ts';
import { type CloudView, cloud, showsColumns, VIEWS } from './cloud.ts';
import { installCloudDragging } from './dragging.ts';
import { entryOf } from './item.ts';
import { installCloudKeys } from './keys.ts';
import { openCloudMenu } from './menu.ts';
import { takeShared } from './shared-files.ts';
import { uploadCloudFiles } from './uploads.ts';
import { previewCloudFile } from './viewer.ts';
import './folders.css';

const SEARCH_PAUSE = 250;
const HELD = 500;
const STRAYED = 10;

let pause: ReturnType<typeof setTimeout> | undefined;
const selectingStep = stepWhileOpen(() => select(false));
const select = (on: boolean): void => {
  selectingStep(on);
  selectCloud(on);
  showSelection();
};

const controls: WiringRow[] = [
  click('#cloudBack', () => stepCloud(-1)),
  click('#cloudForward', () => stepCloud(1)),
  click('#cloudNewFolder', newCloudFolder),
  click('#cloudUpload', () => $('#cloudUploadFiles').click()),
  {
    control: '#cloudUploadFiles',
    event: 'change',
    action() {
      const files = [...($('#cloudUploadFiles').files ?? [])].map((file) => ({ file, folder: '' }));
      $('#cloudUploadFiles').value = '';
      return uploadCloudFiles(Promise.resolve(files));
    },
  },
  {
    control: '#cloudMailbox',
    event: 'change',
    action() {
      chooseStore($('#cloudMailbox').value);
      return services.files?.loadDocuments();
    },
  },
  click('#cloudView', () => openViewMenu()),
  click('#cloudSelect', () => select(!cloud.selecting)),
  click('[data-cloud-place]', (_, { dataset }) => {
    emptySearch();
    return goCloud(dataset.cloudPlace as Place, dataset.cloudPlace === 'browse' ? cloud.path : '');
  }),
  click('[data-cloud-selection]', (_, button) => actOnSelection(button.dataset.cloudSelection, button, () => select(false))),
  {
    control: '#cloudSearch',
    event: 'input',
    action() {
      clearTimeout(pause);
      pause = setTimeout(() => void loadCloud(), SEARCH_PAUSE);
    },
  },
  click('#cloudPath', ({ target }) => {
    const name = (target as Element).closest<HTMLElement>('[data-folder]');
    return name && cloudOpenFolder(name.dataset.folder!);
  }),
  click('#cloudItems', (event) => press(event as MouseEvent)),
  {
    control: '#cloudItems',
    event: 'dblclick',
    action({ target }) {
      const item = (target as Element).closest('.cloud-open')?.closest('.cloud-item.is-file');
      // Elsewhere the first press has opened it.
      if (item && showsColumns() && innerWidth > 560 && !cloud.selecting && !item.querySelector('.cloud-rename'))
        return previewCloudFile(entryOf(item));
    },
  },
];

let isInstalled = false;

export function showFolders(): Promise<void> {
  if (!isInstalled) installCloudFolders();
  isInstalled = true;
  return loadCloud();
}

function installCloudFolders(): void {
  const kept = readView();
  Object.assign(cloud, kept);
  controls.forEach(wire);
  showView();
  installCloudDragging();
  installCloudMenus();
  installCloudKeys();
  whenListed(() => void takeShared());
  const lookAgain = (): void => {
    if (!$('#cloudBrowser').checkVisibility()) return;
    if (!$('#documentList').hidden) void services.files?.loadDocuments();
    // A name that is being typed stays.
    else if (!$('#cloudItems').querySelector('.cloud-rename')) void loadCloud({ quietly: true });
  };
  hearOtherWindows('record-saved', ({ record }) => {
    if (record === foldersRecord(cloud.profile) || record === documentsRecord(cloud.profile)) lookAgain();
  });
  // Several people can have one mailbox: whoever comes back sees what the others did.
  document.addEventListener('visibilitychange', () => !document.hidden && lookAgain());
}

function press(event: MouseEvent): void {
  const target = event.target as Element;
  const place = target.closest('.cloud-item, .cloud-file');
  if (!place || place.querySelector('.cloud-rename')) return;
  const entry = entryOf(place);
  const action = target.closest<HTMLElement>('[data-file]');
  if (action) {
    if (action.dataset.file === 'open') openEntry(entry);
    else if (action.dataset.file === 'download') downloadCloudFile(entry);
    else openCloudMenu(action, cloudActions(entry, action));
    return;
  }
  const more = target.closest<HTMLElement>('.cloud-more');
  if (more) {
    openCloudMenu(more, cloudActions(entry, more));
    return;
  }
  if (!place.matches('.cloud-item')) return;
  if (cloud.selecting) {
    if (!cloud.selected.delete(entry.path)) cloud.selected.set(entry.path, entry);
    place.classList.toggle('is-selected', cloud.selected.has(entry.path));
    showSelection();
    return;
  }
  // The first press of a double click has opened it, and the second meets whatever has come to this place since.
  if (event.detail < 2 && (entry.kind === 'folder' || !showCloudFile(entry))) openEntry(entry);
}

/** The menu of an item opens at a right-click, or where a finger rests on it. */
function installCloudMenus(): void {
  const area = $('#cloudBrowser');
  let press: { x: number; y: number; timer: ReturnType<typeof setTimeout>; isHeld: boolean } | undefined;
  const itemOf = ({ target }: Event): HTMLElement | undefined => {
    const item = (target as Element).closest<HTMLElement>('.cloud-item');
    return item && !item.querySelector('.cloud-rename') ? item : undefined;
  };
  const open = (item: HTMLElement, at: { clientX: number; clientY: number }): void => {
    // The keyboard comes back to it.
    const anchor = item.querySelector<HTMLElement>('.cloud-open')!;
    openCloudMenu(anchor, cloudActions(entryOf(item), anchor), '', at);
  };
  const stop = (): void => clearTimeout(press?.timer);

  area.addEventListener('contextmenu', (event) => {
    const item = itemOf(event);
    if (!item) return;
    event.preventDefault();
    stop();
    if (!press?.isHeld) open(item, event);
    if (press) press.isHeld = true;
  });
  area.addEventListener('pointerdown', (event) => {
    stop();
    press = undefined;
    const item = itemOf(event);
    if (event.pointerType === 'mouse' || !item) return;
    const { clientX, clientY } = event;
    const timer = setTimeout(() => {
      if (!press) return;
      press.isHeld = true;
      open(item, { clientX, clientY });
    }, HELD);
    press = { x: clientX, y: clientY, timer, isHeld: false };
  });
  area.addEventListener('pointermove', ({ clientX, clientY }) => {
    if (press && Math.hypot(clientX - press.x, clientY - press.y) > STRAYED) stop();
  });
  for (const event of ['pointerup', 'pointercancel', 'dragstart']) area.addEventListener(event, stop);
  document.addEventListener(
    'click',
    (event) => {
      const wasHeld = press?.isHeld;
      press = undefined;
      if (!wasHeld) return;
      // It only lifted the finger.
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
}

const ICONS = { icons: 'i-layout-grid', list: 'i-list', columns: 'i-columns-3' } as const;
const capital = (word: string): string => word[0]!.toUpperCase() + word.slice(1);

function showView(): void {
  const button = $('#cloudView');
  button.replaceChildren(icon(ICONS[cloud.view]));
  const label = `View: ${capital(cloud.view)}, by ${cloud.sort}`;
  button.title = label;
  button.setAttribute('aria-label', label);
}

function change(changed: { view?: CloudView; sort?: Sort; extensions?: boolean }): void {
  Object.assign(cloud, changed);
  keepView();
  showView();
  void loadCloud();
}

function openViewMenu(): void {
  const button = $('#cloudView');
  openCloudMenu(button, [
    ...VIEWS.map((view) => ({ label: capital(view), ticked: cloud.view === view, action: () => change({ view }) })),
    '-',
    ...SORTS.map((sort) => ({ label: capital(sort), ticked: cloud.sort === sort, action: () => change({ sort }) })),
    '-',
    {
      label: 'View options…',
      action: () =>
        openCloudMenu(
          button,
          [
            {
              label: 'Show all extensions',
              role: 'check',
              ticked: cloud.extensions,
              action: () => change({ extensions: !cloud.extensions }),
            },
          ],
          'View options',
        ),
    },
  ]);
}

function readView(): Partial<Pick<typeof cloud, 'view' | 'sort' | 'extensions'>> {
  try {
    const kept = JSON.parse(recall('zunt-cloud-view') ?? '{}') as Record<string, unknown> | null;
    return {
      view: VIEWS.find((view) => view === kept?.view) ?? 'columns',
      sort: SORTS.find((sort) => sort === kept?.sort) ?? 'name',
      extensions: kept?.extensions !== false,
    };
  } catch {
    return {};
  }
}
