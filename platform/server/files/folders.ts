// The folder store: a tree of names for each mailbox. A file's bytes lie on disk under their digest; here they only have a name.

import {
  type CloudEntry,
  type CloudFound,
  type CloudListing,
  freeName,
  isName,
  isWithin,
  joinPath,
  nameOf,
  parentOf,
} from '#files/rules/cloud-entry.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import type { ArrivedBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { isPicture } from './pictures.ts';

/** Where the bytes of these files lie. */
export const CLOUD = 'cloud';
const GIGABYTE = 1_000_000_000;
const LONGEST_NAME = 255;
const LONGEST_PATH = 1000;
/** Whatever is copied within itself again and again doubles each time, and takes no room on disk. */
const MOST = { folders: 20_000, items: 200_000 };
const MOST_RECENT = 100;
const DAY = 24 * 3600_000;

export interface Item {
  id: number;
  parent: number | null;
  name: string;
  kind: 'folder' | 'file';
  size: number;
  digest: string;
  content_type: string;
  created_at: string;
  modified_at: string;
  tags: string;
}
/** The top folder is no item. */
const TOP = 0;
const COLUMNS = 'id, parent, name, kind, size, digest, content_type, created_at, modified_at, tags';
const gone = (): never => refuse(404, 'This is no longer here.');

/** Two devices can write one name in two ways, as a letter with its accent or as both of them. */
const partsOf = (path: string): string[] => path.normalize('NFC').split('/').filter(Boolean);

const child = ({ database }: Platform, mailbox: string, parent: number, name: string): Item | undefined =>
  row<Item>(database, `select ${COLUMNS} from cloud_items where mailbox = ? and ifnull(parent, 0) = ? and name = ?`, mailbox, parent, name);

/** What lies at a path; undefined for the top folder. With `follow`, what was renamed since is found under its former name too. */
function find(platform: Platform, mailbox: string, path: string, { follow = false } = {}): Item | undefined {
  let item: Item | undefined;
  for (const name of partsOf(path)) {
    const parent = item?.id ?? TOP;
    item = child(platform, mailbox, parent, name) ?? (follow ? renamed(platform, mailbox, parent, name) : undefined) ?? gone();
  }
  return item;
}

const renamed = ({ database }: Platform, mailbox: string, parent: number, name: string): Item | undefined =>
  row<Item>(
    database,
    `select ${COLUMNS} from cloud_items where id = (select item from cloud_former_names where mailbox = ? and parent = ? and name = ? and until > ?)`,
    mailbox,
    parent,
    name,
    Date.now(),
  );

function requireItem(platform: Platform, mailbox: string, path: string): Item {
  return find(platform, mailbox, path) ?? refuse(400, 'This is the top folder.');
}

export function requireFile(platform: Platform, mailbox: string, path: string): Item {
  const item = find(platform, mailbox, path, { follow: true });
  return item?.kind === 'file' ? item : gone();
}

/** The id of a folder, also when another window has renamed it meanwhile. */
function requireFolder(platform: Platform, mailbox: string, path: string): number {
  const item = find(platform, mailbox, path, { follow: true });
  return !item ? TOP : item.kind === 'folder' ? item.id : refuse(404, 'This folder is no longer here.');
}

function requireName(name: string): string {
  const kept = name.normalize('NFC');
  if (!isName(kept)) refuse(400, 'A name cannot hold / or \\.');
  return kept.length <= LONGEST_NAME ? kept : refuse(400, `A name has up to ${LONGEST_NAME} characters.`);
}

/** The path of every folder by its id. */
function foldersOf({ database }: Platform, mailbox: string): Map<number, string> {
  const folders = rows<{ id: number; parent: number | null; name: string }>(
    database,
    "select id, parent, name from cloud_items where mailbox = ? and kind = 'folder'",
    mailbox,
  );
  const byId = new Map(folders.map((folder) => [folder.id, folder]));
  const paths = new Map([[TOP, '']]);
  const pathOf = (id: number): string => {
    let path = paths.get(id);
    if (path === undefined) {
      const { parent, name } = byId.get(id)!;
      path = joinPath(pathOf(parent ?? TOP), name);
      paths.set(id, path);
    }
    return path;
  };
  for (const { id } of folders) pathOf(id);
  return paths;
}

function entry(item: Item, folder: string): CloudEntry {
  const { name, kind, size, content_type: contentType, created_at: createdAt, modified_at: modifiedAt } = item;
  const tags = item.tags === '[]' ? undefined : (JSON.parse(item.tags) as string[]);
  const shared = { name, path: joinPath(folder, name), createdAt, modifiedAt, tags };
  return kind === 'folder' ? shared : { ...shared, size, contentType, picture: isPicture(contentType) || undefined };
}

function found(platform: Platform, mailbox: string, folders: Map<number, string>, items: readonly Item[]): CloudFound {
  const tags = rows<{ tag: string }>(
    platform.database,
    "select distinct value as tag from cloud_items, json_each(tags) where mailbox = ? and tags <> '[]'",
    mailbox,
  );
  const shown = (kind: Item['kind']) =>
    items.filter((item) => item.kind === kind).map((item) => entry(item, folders.get(item.parent ?? TOP) ?? ''));
  return {
    folders: shown('folder'),
    files: shown('file'),
    tags: tags.map(({ tag }) => tag),
    places: [...folders.values()],
    limitBytes: roomOf(platform.database, mailbox),
    usedBytes: usedBytes(platform.database, mailbox),
  };
}

/** What lies there stays, also where the quota was made smaller. */
const roomOf = (database: Database, mailbox: string): number => (servicesOf(database).organisations?.gigabytesOf(mailbox) ?? 10) * GIGABYTE;
const usedBytes = (database: Database, mailbox: string): number =>
  row<{ used: number | null }>(database, 'select sum(size) as used from cloud_items where mailbox = ?', mailbox)?.used ?? 0;

/** `known` is the state of the folder that a window shows. */
export function listFolder(platform: Platform, mailbox: string, path: string, known = ''): CloudListing {
  const { database } = platform;
  const folder = requireFolder(platform, mailbox, path);
  const folders = foldersOf(platform, mailbox);
  const at = folders.get(folder)!;
  const { last } = row<{ last: number }>(database, 'select ifnull(max(no), 0) as last from cloud_changes')!;
  const state = `${folder}-${last}`;
  // Under another name all of its paths are others.
  const changed = at === partsOf(path).join('/') ? changedNames(database, mailbox, folder, known) : undefined;
  const items = rows<Item>(
    database,
    `select ${COLUMNS} from cloud_items where mailbox = ? and ifnull(parent, 0) = ?
       ${changed ? 'and name in (select value from json_each(?))' : ''} order by name`,
    ...[mailbox, folder, ...(changed ? [JSON.stringify(changed)] : [])],
  );
  return { path: at, state, changed, ...found(platform, mailbox, folders, items) };
}

/** So many changes are remembered. */
const REMEMBERED = 50_000;
const MOST_CHANGED = 500;

/** What came, changed or went in a folder since a state of it; nothing where that is another folder's, or too long ago. */
function changedNames(database: Database, mailbox: string, folder: number, known: string): string[] | undefined {
  const [of, since = NaN] = known.split('-').map(Number);
  if (of !== folder || !(since >= 0)) return undefined;
  const { first } = row<{ first: number }>(database, 'select ifnull(min(no), 0) as first from cloud_changes')!;
  if (since < first - 1) return undefined;
  const names = rows<{ name: string }>(
    database,
    'select distinct name from cloud_changes where mailbox = ? and parent = ? and no > ? limit ?',
    ...[mailbox, folder, since, MOST_CHANGED + 1],
  ).map(({ name }) => name);
  return names.length > MOST_CHANGED ? undefined : names;
}

export const forgetChanges = (database: Database): number =>
  run(database, 'delete from cloud_changes where no <= (select max(no) from cloud_changes) - ?', REMEMBERED);

const searchWords = (name: string, tags: readonly string[]): string => searchable([name, ...tags].join('\n'));

export function findItems(platform: Platform, mailbox: string, words: string): CloudFound {
  const items = rows<Item>(
    platform.database,
    `select ${COLUMNS} from cloud_items where mailbox = ? and instr(words, ?) > 0 order by name`,
    mailbox,
    searchable(words),
  );
  return found(platform, mailbox, foldersOf(platform, mailbox), items);
}

/** Every file of a mailbox with the name of its folder, the newest first. */
export const filesWithFolders = (database: Database, mailbox: string): (Item & { folder: string })[] =>
  rows(
    database,
    `select file.*, ifnull(folder.name, 'DOROVarez') as folder from cloud_items as file left join cloud_items as folder on folder.id = file.parent
     where file.mailbox = ? and file.kind = 'file' order by file.modified_at desc`,
    mailbox,
  );

export const fileById = (database: Database, id: number): (Item & { mailbox: string }) | undefined =>
  row(database, "select * from cloud_items where id = ? and kind = 'file'", id);

export function recentFiles(platform: Platform, mailbox: string): CloudFound {
  const items = rows<Item>(
    platform.database,
    `select ${COLUMNS} from cloud_items where mailbox = ? and kind = 'file' order by modified_at desc limit ?`,
    mailbox,
    MOST_RECENT,
  );
  return found(platform, mailbox, foldersOf(platform, mailbox), items);
}

type NewItem = Pick<Item, 'name' | 'kind'> & Partial<Item>;

function add({ database }: Platform, mailbox: string, parent: number, item: NewItem): number {
  const { name, kind, size = 0, digest = '', content_type = '', tags = '[]' } = item;
  const now = new Date().toISOString();
  return row<{ id: number }>(
    database,
    `insert into cloud_items (mailbox, parent, name, kind, size, digest, content_type, created_at, modified_at, tags, words)
     values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) returning id`,
    mailbox,
    parent || null,
    name,
    kind,
    size,
    digest,
    content_type,
    item.created_at ?? now,
    item.modified_at ?? now,
    tags,
    searchWords(name, JSON.parse(tags) as string[]),
  )!.id;
}

const noRoom = (): never => refuse(507, 'There is no room left in DOROVarez.');

function checkCount({ database }: Platform, mailbox: string, more: typeof MOST): void {
  const count = (which = ''): number =>
    row<{ count: number }>(database, `select count(*) as count from cloud_items where mailbox = ?${which}`, mailbox)!.count;
  if (count(" and kind = 'folder'") + more.folders > MOST.folders || count() + more.items > MOST.items) noRoom();
}

const checkPath = (path: string): string =>
  path.length > LONGEST_PATH ? refuse(400, 'These folders lie too deep within each other.') : path;

export function addFolder(platform: Platform, mailbox: string, path: string): string {
  const parts = partsOf(path);
  const name = requireName(parts.pop() ?? '');
  const parent = requireFolder(platform, mailbox, parts.join('/'));
  if (child(platform, mailbox, parent, name)) refuse(409, `There is already something named “${name}” here.`);
  const added = checkPath(joinPath(foldersOf(platform, mailbox).get(parent)!, name));
  checkCount(platform, mailbox, { folders: 1, items: 1 });
  add(platform, mailbox, parent, { name, kind: 'folder' });
  return added;
}

interface Upload {
  mailbox: string;
  folder: number;
  name: string;
  type: string;
}

/** Refuses an upload before it is sent, where that can be told. */
export function expectUpload(platform: Platform, mailbox: string, asked: { folder: string; name: string; type: string }): Upload {
  const folder = requireFolder(platform, mailbox, asked.folder);
  return { mailbox, folder, name: requireName(asked.name), type: asked.type };
}

export const checkRoom = ({ database }: Platform, mailbox: string, size: number): void => {
  if (usedBytes(database, mailbox) + size > roomOf(database, mailbox)) noRoom();
};

/**
 * Gives bytes that have arrived their name. The same file once more, because its answer was lost say, stays one, also where it got a
 * name beside another one.
 */
export function addFile(platform: Platform, { mailbox, folder, name, type }: Upload, bytes: ArrivedBytes): CloudEntry {
  const { digest, size } = bytes;
  try {
    // Deleted while the bytes were on their way
    if (folder !== TOP && !row(platform.database, 'select 1 from cloud_items where id = ?', folder)) {
      refuse(404, 'This folder is no longer here.');
    }
    const path = foldersOf(platform, mailbox).get(folder)!;
    const at = (which: string): Item | undefined => child(platform, mailbox, folder, which);
    const free = freeName(name, (taken) => (at(taken)?.digest ?? digest) !== digest);
    const there = at(free);
    if (there) {
      bytes.drop();
      // A deletion that is still on its way means the one that was seen before.
      const now = new Date().toISOString();
      run(platform.database, 'update cloud_items set created_at = ?, modified_at = ? where id = ?', now, now, there.id);
      return entry({ ...there, created_at: now, modified_at: now }, path);
    }
    checkRoom(platform, mailbox, size);
    bytes.keep();
    const id = add(platform, mailbox, folder, { name: free, kind: 'file', size, digest, content_type: type });
    return entry(row<Item>(platform.database, `select ${COLUMNS} from cloud_items where id = ?`, id)!, path);
  } catch (failure) {
    bytes.drop();
    throw failure;
  }
}

export function moveItem(platform: Platform, mailbox: string, from: string, to: string): void {
  const { database } = platform;
  const item = requireItem(platform, mailbox, from);
  const name = requireName(nameOf(to));
  const parent = requireFolder(platform, mailbox, parentOf(to));
  const folders = foldersOf(platform, mailbox);
  const own = folders.get(item.id);
  if (own !== undefined) {
    if (isWithin(folders.get(parent)!, own)) refuse(400, 'A folder cannot go into itself.');
    const target = joinPath(folders.get(parent)!, name);
    for (const path of folders.values()) if (isWithin(path, own)) checkPath(target + path.slice(own.length));
  }
  const there = child(platform, mailbox, parent, name);
  if (there && there.id !== item.id) refuse(409, `There is already something named “${name}” here.`);
  if (there?.name === item.name) return;
  inOneStep(database, () => {
    run(
      database,
      'update cloud_items set parent = ?, name = ?, words = ? where id = ?',
      parent || null,
      name,
      searchWords(name, JSON.parse(item.tags) as string[]),
      item.id,
    );
    run(database, 'delete from cloud_former_names where until < ?', Date.now());
    // What another window still sends there finds its way.
    run(
      database,
      'insert or replace into cloud_former_names values (?, ?, ?, ?, ?)',
      mailbox,
      item.parent ?? TOP,
      item.name,
      item.id,
      Date.now() + DAY,
    );
  });
}

/** Puts a copy beside the item, with everything in it. */
export function copyItem(platform: Platform, mailbox: string, from: string): string {
  const item = requireItem(platform, mailbox, from);
  const parent = item.parent ?? TOP;
  const { database } = platform;
  const name = freeName(item.name, (taken) => !!child(platform, mailbox, parent, taken), item.kind === 'folder');
  const copy = (one: Item, into: number): void => {
    const id = add(platform, mailbox, into, { ...one, created_at: undefined });
    if (one.kind === 'file') return;
    run(
      database,
      `insert into cloud_items (mailbox, parent, name, kind, size, digest, content_type, created_at, modified_at, tags, words)
       select mailbox, ?, name, kind, size, digest, content_type, ?, modified_at, tags, words from cloud_items where parent = ? and kind = 'file'`,
      id,
      new Date().toISOString(),
      one.id,
    );
    for (const folder of rows<Item>(database, `select ${COLUMNS} from cloud_items where parent = ? and kind = 'folder'`, one.id))
      copy(folder, id);
  };
  const copied = row<typeof MOST>(
    database,
    `with recursive within (id, kind) as (select ?, ? union all select cloud_items.id, cloud_items.kind from cloud_items join within on parent = within.id)
     select count(*) as items, sum(kind = 'folder') as folders from within`,
    item.id,
    item.kind,
  )!;
  checkCount(platform, mailbox, copied);
  inOneStep(database, () => {
    copy({ ...item, name }, parent);
    checkRoom(platform, mailbox, 0);
  });
  return joinPath(foldersOf(platform, mailbox).get(parent)!, name);
}

/** `seen` tells which tags the item had where they were changed: what somebody else gave it since stays. */
export function tagItem(platform: Platform, mailbox: string, path: string, given: readonly string[], seen?: readonly string[]): void {
  const item = requireItem(platform, mailbox, path);
  const current = JSON.parse(item.tags) as string[];
  const others = seen ? current.filter((tag) => !seen.includes(tag)) : [];
  const gone = seen?.filter((tag) => !current.includes(tag)) ?? [];
  const kept = given.filter((tag) => !gone.includes(tag)).map((tag) => tag.normalize('NFC').trim());
  const tags = [...new Set([...kept, ...others])].filter(Boolean);
  run(
    platform.database,
    'update cloud_items set tags = ?, words = ? where id = ?',
    JSON.stringify(tags),
    searchWords(item.name, tags),
    item.id,
  );
}

/** `created` tells which one was seen there. */
export function deleteItem(platform: Platform, mailbox: string, path: string, created = ''): void {
  const { database } = platform;
  const { id, name, created_at } = requireItem(platform, mailbox, path);
  if (created && created !== created_at) refuse(409, `Another “${name}” has come here meanwhile. It was not deleted.`);
  inOneStep(database, () => {
    // What was filed with it goes too, unless others see it.
    run(
      database,
      `with recursive within (id) as (select ? union all select cloud_items.id from cloud_items join within on parent = within.id)
       delete from filed_documents where id in (select document from filed_in_folders join within on item = within.id)
         and not exists (select 1 from filed_document_access where document = filed_documents.id)`,
      id,
    );
    run(database, 'delete from cloud_items where id = ?', id);
  });
}
