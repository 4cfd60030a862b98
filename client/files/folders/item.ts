// How a folder or file is drawn in the folder window. What a press on it does is heard by the window.
import { formatDate, withoutTurns } from '#page/drawing/format.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { cloudKindLabel, cloudSize, kindOf, type Listed, parentOf, placeName, shownName, splitName } from '../rules/cloud-entry.ts';
import { cloud, isLeaving } from './cloud.ts';
import { pictureAddress } from './requests.ts';

const entries = new WeakMap<Element, Listed>();
export const entryOf = (item: Element): Listed => entries.get(item)!;

/** Its name as the window shows it. */
const nameShown = (entry: Listed): string => withoutTurns(shownName(entry, cloud.extensions));

/** `where` also tells the folder it lies in. */
export function cloudItem(entry: Listed, where: boolean): HTMLElement {
  const { kind, path, tags = [] } = entry;
  const isFolder = kind === 'folder';
  const name = nameShown(entry);
  const [start, end] = splitName(name);
  const facts = [
    isFolder ? 'Folder' : cloudSize(entry.size),
    !isFolder && formatDate(entry.modifiedAt),
    where && placeName(parentOf(path)),
    tags.join(', '),
  ];
  const told = facts.filter(Boolean).join(' · ');
  const item = h(
    'li',
    { class: `cloud-item is-${kind}`, draggable: 'true', dataset: isFolder ? { path, folder: path } : { path } },
    // Firefox drags nothing by a button.
    h(
      'span',
      {
        class: 'cloud-open',
        role: 'button',
        tabindex: -1,
        title: `${isFolder ? 'Open' : 'Look at'} ${withoutTurns(entry.name)}`,
        // Read from its two halves, a long name would be broken in the middle of a word.
        'aria-label': `${isFolder || entry.picture ? '' : `${kindOf(entry.name)} `}${name} ${told}`,
      },
      itemIcon(entry),
      h('span', { class: 'cloud-name' }, h('span', { class: 'start', dir: 'auto' }, start), end && h('span', {}, end)),
      h('small', {}, told),
    ),
    isFolder && icon('i-chevron-right'),
    h(
      'button',
      {
        class: 'icon-button cloud-more',
        type: 'button',
        tabindex: -1,
        'aria-haspopup': 'menu',
        'aria-label': `More for ${withoutTurns(entry.name)}`,
      },
      icon('i-ellipsis'),
    ),
  );
  item.classList.toggle('is-selected', cloud.selected.has(path));
  item.classList.toggle('is-leaving', isLeaving(entry));
  entries.set(item, entry);
  return item;
}

/** Everything that an item shows: when it stays the same, so does the item. */
export const itemMark = (entry: Listed, where: boolean): string =>
  [entry.kind, entry.name, entry.size, entry.modifiedAt, entry.picture, entry.tags, where, cloud.extensions].join('\n');

let folder: SVGSVGElement | undefined;

export function itemIcon(entry: Listed): Element {
  if (entry.kind === 'folder') {
    folder ??= drawFolder();
    return folder.cloneNode(true) as Element;
  }
  const kind = h('b', {}, kindOf(entry.name));
  if (!entry.picture) return kind;
  const src = pictureAddress(cloud.profile, entry.path, 160);
  return orStandIn(h('img', { src, alt: '', loading: 'lazy', decoding: 'async', draggable: 'false' }), kind);
}

function drawFolder(): SVGSVGElement {
  const create = <Tag extends 'svg' | 'path'>(tag: Tag) => document.createElementNS('http://www.w3.org/2000/svg', tag);
  const drawing = create('svg');
  drawing.setAttribute('class', 'cloud-folder');
  drawing.setAttribute('viewBox', '0 0 36 32');
  drawing.setAttribute('aria-hidden', 'true');
  for (const line of ['M4 8a3 3 0 0 1 3-3h7l3 3h12a3 3 0 0 1 3 3v4H4z', 'M4 12h28v12a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3z']) {
    const path = create('path');
    path.setAttribute('d', line);
    drawing.append(path);
  }
  return drawing;
}

/** What "Get info" tells. */
export function cloudInfo(entry: Listed): HTMLElement {
  const { kind, size, createdAt, modifiedAt, path, tags = [] } = entry;
  const facts: [string, string][] = [
    ['Kind', cloudKindLabel(entry)],
    ['Size', kind === 'file' ? cloudSize(size) : ''],
    ['Created', formatDate(createdAt, true)],
    ['Modified', formatDate(modifiedAt, true)],
    ['Where', placeName(parentOf(path))],
    ['Tags', tags.join(', ')],
  ];
  return h(
    'dl',
    { class: 'cloud-info' },
    facts.filter(([, value]) => value).flatMap(([term, value]) => [h('dt', {}, term), h('dd', {}, value)]),
  );
}

/** The file beside the columns. */
export function fileColumn(entry: Listed): HTMLElement {
  const name = withoutTurns(entry.name);
  const kind = h('b', {}, kindOf(entry.name));
  const picture = entry.picture
    ? orStandIn(h('img', { src: pictureAddress(cloud.profile, entry.path, 640), alt: '', draggable: 'false' }), kind)
    : kind;
  const column = h(
    'section',
    { class: 'cloud-file', 'aria-label': name },
    h(
      'button',
      { class: 'cloud-picture', type: 'button', title: `Open ${name}`, 'aria-label': `Open ${name}`, dataset: { file: 'open' } },
      picture,
    ),
    h('h2', {}, nameShown(entry)),
    h('p', { class: 'quiet' }, `${cloudKindLabel(entry)} · ${cloudSize(entry.size)}`),
    h(
      'div',
      { class: 'cloud-file-actions' },
      h('button', { class: 'button', type: 'button', dataset: { file: 'open' } }, 'Open'),
      h('button', { class: 'button', type: 'button', dataset: { file: 'download' } }, 'Download'),
      h(
        'button',
        { class: 'icon-button', type: 'button', 'aria-haspopup': 'menu', 'aria-label': `More for ${name}`, dataset: { file: 'more' } },
        icon('i-ellipsis'),
      ),
    ),
    h('h3', {}, 'Information'),
    cloudInfo(entry),
  );
  entries.set(column, entry);
  return column;
}
