// What one window changed in a record. Laid over the record as others saved it meanwhile, nobody's work is lost; laid over it twice, as
// after an answer that never came, it changes nothing more. Lists whose entries have ids are merged entry by entry.

/** One value that was set, added or taken away. */
export interface Change {
  /** The fields that lead to it. An entry of a list goes by its id; a last step of '' means the order of the entries. */
  path: string[];
  /** What the window saw there; absent when there was nothing. */
  from?: unknown;
  /** What it made of it; absent when it took it away. */
  to?: unknown;
  /** What it had sent before without hearing of it: where that stands now, nobody else has changed it. */
  sent?: unknown;
}

/** A change to something that somebody else has changed as well. Of what stood around it and is gone, only the path is told. */
export interface Conflict extends Change {
  /** What stands there now; absent when it is gone. */
  theirs?: unknown;
}

type Fields = Record<string, unknown>;
type Entry = Fields & { id: string };

const ORDER = '';

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value);
const areEntries = (value: unknown): value is Entry[] =>
  Array.isArray(value) &&
  value.every((entry) => isFields(entry) && typeof entry.id === 'string' && entry.id !== ORDER) &&
  new Set(value.map(({ id }) => id)).size === value.length;

/** Alike, whatever the order of their fields; a field without a value counts as absent. */
export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) return one.length === other.length && one.every((item, at) => isSame(item, other[at]));
  if (!isFields(one) || !isFields(other)) return false;
  return [...new Set([...Object.keys(one), ...Object.keys(other)])].every((name) => isSame(one[name], other[name]));
}

/** What leads from one state of a record to another. Empty when they are alike. */
export function changesBetween(before: object, after: object): Change[] {
  return changesIn(before as Fields, after as Fields, []);
}

function changesIn(before: Fields, after: Fields, path: string[]): Change[] {
  const names = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...names].flatMap((name) => changesAt(before[name], after[name], [...path, name]));
}

function changesAt(from: unknown, to: unknown, path: string[]): Change[] {
  if (isSame(from, to)) return [];
  if (isFields(from) && isFields(to)) return changesIn(from, to, path);
  if (!areEntries(from) || !areEntries(to)) return [changeOf(path, from, to)];
  const changes = changesIn(byId(from), byId(to), path);
  const [idsBefore, ids] = [idsOf(from), idsOf(to)];
  // Where nothing is said, entries keep their order and new ones come last.
  const unsaid = [...idsBefore.filter((id) => ids.includes(id)), ...ids.filter((id) => !idsBefore.includes(id))];
  if (!isSame(unsaid, ids)) changes.push(changeOf([...path, ORDER], idsBefore, ids));
  return changes;
}

const changeOf = (path: string[], from: unknown, to: unknown): Change => ({
  path,
  ...(from !== undefined && { from }),
  ...(to !== undefined && { to }),
});

const idsOf = (entries: Entry[]): string[] => entries.map(({ id }) => id);
const byId = (entries: Entry[]): Fields => Object.fromEntries(entries.map((entry) => [entry.id, entry]));

/**
 * Lays changes over a record. Where somebody else changed the same thing into something else, theirs stays and the conflict is told;
 * with `insist` these changes win.
 */
export function withChanges<Of extends object>(
  record: Of,
  changes: readonly Change[],
  { insist = false } = {},
): { record: Of; conflicts: Conflict[] } {
  const conflicts: Conflict[] = [];
  const toldGone = new Set<string>();
  let copies: Copies = new WeakSet();
  let changed: unknown = record;
  for (const change of changes) {
    const theirs = valueAt(changed, change.path);
    if (isSame(theirs, change.to)) continue;
    const isMine = insist || change.path.at(-1) === ORDER || isSame(theirs, change.from) || isSent(theirs, change);
    const gone = goneAround(changed, change.path);
    if (gone) {
      if (!toldGone.has(gone.join('\n'))) conflicts.push({ path: gone });
      toldGone.add(gone.join('\n'));
    } else if (isMine) changed = withValue(changed, change.path, change.to, copies);
    else {
      conflicts.push({ ...change, ...(theirs !== undefined && { theirs }) });
      // What is told stays as it was seen.
      if (typeof theirs === 'object') copies = new WeakSet();
    }
  }
  return { record: changed as Of, conflicts };
}

const isSent = (theirs: unknown, { sent }: Change): boolean => sent !== undefined && isSame(theirs, sent);

/** What stands in a record where a path leads. */
export function valueAt(place: unknown, path: readonly string[]): unknown {
  return path.reduce<unknown>((within, name) => stepInto(within, name), place);
}

function stepInto(place: unknown, name: string): unknown {
  if (Array.isArray(place)) return name === ORDER ? idsOf(place) : place.find((entry: Entry) => entry?.id === name);
  return isFields(place) && Object.hasOwn(place, name) ? place[name] : undefined;
}

/** The outermost thing on the way to a change that is not there any more. */
function goneAround(record: unknown, path: readonly string[]): string[] | undefined {
  for (let steps = 1; steps < path.length; steps += 1) {
    const place = valueAt(record, path.slice(0, steps));
    if (!Array.isArray(place) && !isFields(place)) return path.slice(0, steps);
  }
  return undefined;
}

/** What was copied for these changes is written in from then on: thousands of them would copy a long list as often. */
type Copies = WeakSet<object>;
function ownCopy<Of extends object>(place: Of, copies: Copies): Of {
  if (copies.has(place)) return place;
  const copy = (Array.isArray(place) ? [...place] : { ...place }) as Of;
  copies.add(copy);
  return copy;
}

function withValue(place: unknown, [name, ...rest]: readonly string[], to: unknown, copies: Copies): unknown {
  if (name === undefined) return to;
  if (Array.isArray(place)) return withEntry(place as Entry[], name, rest, to, copies);
  const fields = ownCopy(isFields(place) ? place : {}, copies);
  const value = withValue(stepInto(fields, name), rest, to, copies);
  if (value === undefined) delete fields[name];
  // A field keeps its place among the others, and is one whatever it is called.
  else Object.defineProperty(fields, name, { value, configurable: true, enumerable: true, writable: true });
  return fields;
}

function withEntry(entries: Entry[], id: string, rest: readonly string[], to: unknown, copies: Copies): Entry[] {
  if (id === ORDER) return inOrder(entries, Array.isArray(to) ? to : []);
  const place = entries.findIndex((entry) => entry?.id === id);
  const next = withValue(entries[place], rest, to, copies) as Entry | undefined;
  const changed = ownCopy(entries, copies);
  changed.splice(place < 0 ? entries.length : place, place < 0 ? 0 : 1, ...(next ? [next] : []));
  return changed;
}

/** Entries that the order does not name, because somebody else added them, stay behind the one they followed. */
function inOrder(entries: Entry[], order: readonly unknown[]): Entry[] {
  const wanted = new Map(order.map((id, place) => [id, place]));
  const places = new Map<string, number>();
  let last = -1;
  for (const { id } of entries) {
    const place = wanted.get(id) ?? -1;
    if (place >= 0) last = place;
    places.set(id, place >= 0 ? place : last + 0.5);
  }
  return [...entries].sort((one, other) => places.get(one.id)! - places.get(other.id)!);
}
