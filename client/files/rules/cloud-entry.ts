// The folder store's items: their paths, and how names, kinds and sizes are shown.

/** One folder or file, as the server lists it. `Listed` entries also know from which of the two lists they came. */
export interface CloudEntry {
  name: string;
  /** Names joined by "/", from the top folder on. */
  path: string;
  size?: number;
  contentType?: string;
  createdAt?: string;
  modifiedAt?: string;
  /** The server keeps pictures of this file in several sizes. */
  picture?: boolean;
  tags?: string[];
}
export interface Listed extends CloudEntry {
  kind: 'folder' | 'file';
}

/** What a search or "Recents" answers. */
export interface CloudFound {
  folders: CloudEntry[];
  files: CloudEntry[];
  /** Every tag that this mailbox uses. */
  tags?: string[];
  /** The path of every folder; the empty one is the top. */
  places?: string[];
  limitBytes?: number;
  usedBytes?: number;
}
/** What is in one folder. */
export interface CloudListing extends CloudFound {
  path: string;
  /** Names this state of it, for whoever asks again. */
  state?: string;
  /** The names that changed since the state that was known; what is there of them comes along, and nothing else. */
  changed?: string[];
}

/** With what was known `before` and stayed. */
export function wholeListing(answer: CloudListing, before: CloudListing | undefined): CloudListing {
  const { changed, ...listing } = answer;
  if (!changed || !before) return listing;
  const others = new Set(changed);
  const stayed = ({ name }: CloudEntry): boolean => !others.has(name);
  return {
    ...listing,
    folders: [...before.folders.filter(stayed), ...answer.folders],
    files: [...before.files.filter(stayed), ...answer.files],
  };
}

export const entriesOf = ({ folders, files }: Pick<CloudFound, 'folders' | 'files'>): Listed[] => [
  ...folders.map((entry): Listed => ({ ...entry, kind: 'folder' })),
  ...files.map((entry): Listed => ({ ...entry, kind: 'file' })),
];

export const TOP = 'DOROVarez';

export const joinPath = (folder: string, name: string): string => (folder && name ? `${folder}/${name}` : folder || name);
export const parentOf = (path: string): string => path.slice(0, Math.max(0, path.lastIndexOf('/')));
export const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);
export const isWithin = (path: string, folder: string): boolean => path === folder || path.startsWith(`${folder}/`);
/** A path as people read it. */
export const placeName = (path: string, between = ' › '): string => (path ? path.split('/').join(between) : TOP);

/** Every folder above this one, from the top down. */
export function foldersAbove(path: string): string[] {
  const above: string[] = [];
  for (let folder = path; folder; ) {
    folder = parentOf(folder);
    above.unshift(folder);
  }
  return above;
}

/** The ending of a file's name in capitals, where it has a short one. */
export const kindOf = (name: string): string => /\.([a-z0-9]{1,4})$/i.exec(name)?.[1]?.toUpperCase() ?? 'FILE';

export function cloudKindLabel({ kind, name, contentType = '' }: Pick<Listed, 'kind' | 'name' | 'contentType'>): string {
  if (kind === 'folder') return 'Folder';
  const ending = kindOf(name);
  if (ending === 'FILE') return 'File';
  if (ending === 'PDF') return 'PDF document';
  const family = /^(image|video|audio)\//.exec(contentType)?.[1] ?? 'file';
  return `${ending} ${family}`;
}

const UNITS = [
  [1_000_000_000, 'GB'],
  [1_000_000, 'MB'],
  [1000, 'KB'],
] as const;
let figures: Intl.NumberFormat | undefined;

/** 999 B, 1 KB, 1,3 MB. */
export function cloudSize(bytes: number | undefined): string {
  const size = Math.max(0, Number(bytes) || 0);
  const [unit, name] = UNITS.find(([least]) => size >= least) ?? [1, 'B'];
  figures ??= new Intl.NumberFormat('de-DE', { maximumFractionDigits: 1, useGrouping: true });
  return `${figures.format(size / unit)} ${name}`;
}

/** Where the ending of a file's name begins; its length when it has none. */
export function endingAt(name: string): number {
  const dot = name.lastIndexOf('.');
  return dot > 0 && dot < name.length - 1 ? dot : name.length;
}

export const shownName = ({ kind, name }: Pick<Listed, 'kind' | 'name'>, withEnding: boolean): string =>
  withEnding || kind === 'folder' ? name : name.slice(0, endingAt(name));

/** A long name is cut in its middle: what stands at its end tells files apart. Where letters join or run to the left it stays whole. */
export function splitName(name: string): [start: string, end: string] {
  const letters = [...name];
  if (letters.length < 16 || /[\p{M}\p{Script=Arabic}\p{Script=Hebrew}\u200d]/u.test(name)) return [name, ''];
  return [letters.slice(0, -10).join(''), letters.slice(-10).join('')];
}

/** A file's name as the store takes it: some computers allow signs that would lead elsewhere. */
export const keptName = (name: string): string => (isName(name) ? name : name.replace(/[/\\\0]|^\.{1,2}$/g, '_') || 'File');

/** Names that stand for a place of their own, or would lead elsewhere. */
export const isName = (name: string): boolean => name !== '' && name !== '.' && name !== '..' && !/[/\\\0]/.test(name);

/** The first of "report.pdf", "report 2.pdf", "report 3.pdf" … that is free. */
export function freeName(name: string, isTaken: (name: string) => boolean, isFolder = false): string {
  if (!isTaken(name)) return name;
  const end = isFolder ? name.length : endingAt(name);
  for (let number = 2; ; number += 1) {
    const next = `${name.slice(0, end)} ${number}${name.slice(end)}`;
    if (!isTaken(next)) return next;
  }
}

/** What a new folder is called among these. */
export function newFolderName(names: readonly string[]): string {
  const taken = new Set(names.map((name) => name.toLowerCase()));
  return freeName('New folder', (name) => taken.has(name.toLowerCase()), true);
}

/** Where items may be moved to: no folder into itself. A single item does not move to where it lies. */
export function moveTargets(places: readonly string[], moved: readonly Pick<Listed, 'kind' | 'path'>[]): string[] {
  const folders = moved.filter(({ kind }) => kind === 'folder');
  const from = moved.length === 1 ? parentOf(moved[0]!.path) : undefined;
  return places.filter((place) => place !== from && !folders.some(({ path }) => isWithin(place, path)));
}
