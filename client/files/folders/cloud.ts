// What the folder window shows, and the places that it went through.
import type { CloudListing, Listed } from '../rules/cloud-entry.ts';
import type { Sort } from '../rules/cloud-order.ts';
import { atTheTop, type Visit, type Visited } from '../rules/visited.ts';

export const VIEWS = ['icons', 'list', 'columns'] as const;
export type CloudView = (typeof VIEWS)[number];

interface Cloud {
  /** The mailbox whose files are shown. Whatever is done here is done in it, whichever mail is read meanwhile. */
  profile: string;
  /** The folder last browsed. */
  path: string;
  listing?: CloudListing;
  /** Side by side: every folder above, then the folder. */
  columns: CloudListing[];
  visited: Visited;
  query: string;
  view: CloudView;
  sort: Sort;
  extensions: boolean;
  tags: string[];
  places: string[];
  selecting: boolean;
  /** By path, in the order in which they were chosen. */
  selected: Map<string, Listed>;
  /** The path of what was renamed last: whoever was at it by keyboard goes on there. */
  renamed?: string;
  /** The file that stands beside the columns. */
  shownFile?: Listed;
}

export const cloud: Cloud = {
  profile: '',
  path: '',
  columns: [],
  visited: atTheTop(),
  query: '',
  view: 'columns',
  sort: 'name',
  extensions: true,
  tags: [],
  places: [],
  selecting: false,
  selected: new Map(),
};

/** On their way out of their folder: on a slow line they stand there for a while. */
const leaving = new Set<string>();
const leavingKey = ({ path, createdAt = '' }: Listed, profile: string): string => [profile, path, createdAt].join('\n');
export const isLeaving = (entry: Listed, profile = cloud.profile): boolean => leaving.has(leavingKey(entry, profile));
/** Of this folder something is still on its way out: deleted now, the folder would take it along. */
export const isBeingEmptied = ({ path }: Listed, profile = cloud.profile): boolean =>
  [...leaving].some((key) => key.startsWith(`${profile}\n${path}/`));
export function noteLeaving(entries: readonly Listed[], profile: string, leaves: boolean): void {
  for (const entry of entries) leaving[leaves ? 'add' : 'delete'](leavingKey(entry, profile));
}

export const shownVisit = (): Visit => cloud.visited.visits[cloud.visited.at]!;
/** Folders stand side by side, rather than what was found. */
export const showsColumns = (): boolean => cloud.view === 'columns' && !cloud.query && shownVisit().place === 'browse';
