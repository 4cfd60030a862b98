// What somebody writes among the entries of a list that others may change as well, and of which a window may know only a few: by entry,
// what the list had when it was first changed here, and what stands there now. It can be kept as JSON until it is saved.
import { isSame } from './record-changes.ts';

export interface Entry {
  id: string;
}

interface EntryEdit<Of extends Entry> {
  /** Absent of a new entry. */
  was?: Of;
  /** Absent of one that is taken out. */
  now?: Of;
}
export type EntryEdits<Of extends Entry> = Readonly<Record<string, EntryEdit<Of>>>;

/** One more edit. What comes back to what the list had is none. */
export function withEdit<Of extends Entry>(edits: EntryEdits<Of>, id: string, seen: Of | undefined, now: Of | undefined): EntryEdits<Of> {
  const { [id]: before, ...others } = edits;
  const was = before ? before.was : seen;
  if (isSame(was, now)) return others;
  return { ...edits, [id]: { ...(was && { was }), ...(now && { now }) } };
}

/** The entries that were changed, before and after: what leads from one to the other is what there is to save. */
export function editedEntries<Of extends Entry>(edits: EntryEdits<Of>): { before: Of[]; after: Of[] } {
  const all = Object.values(edits);
  // New ones come last, as in the list itself.
  const ordered = [...all.filter(({ was }) => was), ...all.filter(({ was }) => !was)];
  return { before: ordered.flatMap(({ was }) => was ?? []), after: ordered.flatMap(({ now }) => now ?? []) };
}

export const newEntries = <Of extends Entry>(edits: EntryEdits<Of>): Of[] =>
  Object.values(edits).flatMap(({ was, now }) => (was || !now ? [] : [now]));

/**
 * After `sent` was saved: what was written since goes on from there, also where somebody has meanwhile gone back to what stood there before.
 * `kept` says how an entry is kept that was written so.
 */
export function afterSave<Of extends Entry>(
  edits: EntryEdits<Of>,
  sent: EntryEdits<Of>,
  kept: (written: Of) => Of | undefined,
): EntryEdits<Of> {
  return Object.fromEntries(
    Object.entries({ ...sent, ...edits }).flatMap(([id, edit]): [string, EntryEdit<Of>][] => {
      const saved = sent[id];
      if (!saved) return [[id, edit]];
      const now = id in edits ? edit.now : saved.was;
      const was = saved.now && kept(saved.now);
      if (isSame(now, saved.now) || isSame(now, was)) return [];
      return [[id, { ...(was && { was }), ...(now && { now }) }]];
    }),
  );
}
