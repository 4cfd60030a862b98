// The entries of a list that several people may change, each with fields of its own. A long list is searched and read in pieces; what is
// written in it stays with its entry, in sight or not, until it is saved. New entries stand below.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { holdCaret } from '#ui/hold-caret.ts';
import { icon } from '#ui/icon.ts';
import { type Entry, type EntryEdits, newEntries, withEdit } from '../rules/entry-edits.ts';
import { newId } from '../rules/new-id.ts';
import { isSame } from '../rules/record-changes.ts';
import { type RowsRead, searchedRows } from './searched-rows.ts';

/** One entry's fields. */
export interface EntryFields<Of> {
  fields: HTMLElement[];
  /** Shows what stands there now; what nobody changed may be written more handsomely than it is kept. */
  show(now: Of, seen: Of): void;
  /** What stands in the fields. */
  read(seen: Of): Of;
}

interface EntryWays<Of extends Entry> {
  /** What the list is called, and one of its entries. */
  label: string;
  one: string;
  /** The class of a row. */
  look: string;
  /** So many entries are read at a time. */
  page: number;
  read(from: number, text: string): Promise<RowsRead<Of>>;
  make(): EntryFields<Of>;
  empty(id: string): Of;
  /** Somebody has written here. */
  edited?(): void;
}

export interface EntryList<Of extends Entry> {
  node: HTMLElement;
  /** Shows how many entries the list has, and the first of them. */
  show(count: number, first: readonly Of[], isLocked: boolean): void;
  add(): void;
  edits(): EntryEdits<Of>;
  take(edits: EntryEdits<Of>): void;
}

export function entryList<Of extends Entry>({ label, one, look, page, read, make, empty, edited }: EntryWays<Of>): EntryList<Of> {
  let edits: EntryEdits<Of> = {};
  let shown = '';
  let locked = false;
  let known: readonly Of[] = [];
  /** What was written as new may stand in the list by now: it goes on as that entry. */
  const joined = (all: EntryEdits<Of>): EntryEdits<Of> =>
    Object.fromEntries(
      Object.entries(all).map(([id, edit]) => {
        const was = edit.was ?? known.find((entry) => entry.id === id);
        return [id, was ? { ...edit, was } : edit];
      }),
    );

  /** Saved by now, at the end of a long list, out of sight: whoever writes in it goes on there. */
  let staying: Of | undefined;
  const stays = (): Of | undefined => {
    const row = !locked && added.contains(document.activeElement) && document.activeElement!.closest(`.${look}`);
    const at = row && drawn.get(row);
    const isLeft = locked || !at || [...newEntries(edits), ...known].some(({ id }) => id === at.seen.id);
    return isLeft ? undefined : (edits[at.seen.id]?.was ?? (staying?.id === at.seen.id ? staying : at.fields.read(at.seen)));
  };

  const rows = searchedRows<Of>({
    label,
    page,
    read,
    key: ({ id }) => id,
    mark: (seen) => JSON.stringify([seen, edits[seen.id], locked]),
    draw(seen, old) {
      // Found or scrolled to, it stands among the others, and not twice.
      if (seen.id === staying?.id) queueMicrotask(drawAdded);
      return drawRow(seen, old, false);
    },
  });
  const added = h('div', { class: 'entry-rows' });
  const node = h('div', { class: 'entry-list', 'data-unkept': '' }, rows.search, rows.rows, added);

  interface Row {
    seen: Of;
    fields: EntryFields<Of>;
    remove: HTMLButtonElement;
  }
  const drawn = new WeakMap<Element, Row>();

  function drawRow(seen: Of, old: HTMLElement | undefined, isNew: boolean): HTMLElement {
    const node = old ?? makeRow(seen.id, isNew);
    const row = drawn.get(node)!;
    const edit = edits[seen.id];
    const now = edit ? edit.now : seen;
    row.seen = seen;
    row.fields.show(now ?? seen, seen);
    for (const field of row.fields.fields) (field as HTMLInputElement).disabled = locked || !now;
    node.classList.toggle('is-gone', !now);
    row.remove.hidden = locked;
    row.remove.title = now ? 'Remove' : 'Put back';
    row.remove.ariaLabel = `${row.remove.title} ${one}`;
    row.remove.replaceChildren(icon(now ? 'i-x' : 'i-undo-2'));
    return node;
  }

  function makeRow(id: string, isNew: boolean): HTMLElement {
    const fields = make();
    const remove = h('button', { class: 'icon-button', type: 'button', onclick: () => (isNew ? drop(id) : toggle(node)) });
    const node = h('div', { class: look, 'data-entry': id }, fields.fields, remove);
    drawn.set(node, { seen: empty(id), fields, remove });
    node.addEventListener('input', () => {
      const { seen } = drawn.get(node)!;
      change(id, isNew ? savedAs(id) : seen, fields.read(seen));
    });
    return node;
  }

  const savedAs = (id: string): Of | undefined => (staying?.id === id ? staying : undefined);

  function change(id: string, seen: Of | undefined, now: Of | undefined): void {
    edits = withEdit(edits, id, seen, now);
    edited?.();
  }

  /** Whoever takes out an entry goes on with the next one. */
  const goOn = (from: Element | null | undefined): void => from?.querySelector<HTMLElement>('input:enabled, .icon-button')?.focus();

  function toggle(node: HTMLElement): void {
    const { seen } = drawn.get(node)!;
    const isGone = !!edits[seen.id] && !edits[seen.id]!.now;
    change(seen.id, seen, isGone ? seen : undefined);
    rows.redraw();
    if (!node.checkVisibility()) goOn(node.nextElementSibling ?? node.previousElementSibling ?? added.firstElementChild);
  }

  function drop(id: string): void {
    const node = [...added.children].find((row) => drawn.get(row)?.seen.id === id);
    const next = node?.nextElementSibling ?? node?.previousElementSibling;
    change(id, savedAs(id), undefined);
    // On its button, the keyboard would hold the entry here.
    (document.activeElement as HTMLElement | null)?.blur();
    drawAdded();
    goOn(next ?? rows.rows.querySelector(`.${look}:last-child`));
  }

  function drawAdded(): void {
    staying = stays();
    const last = staying && (edits[staying.id] ? edits[staying.id]!.now : staying);
    drawList(added, last ? [...newEntries(edits), last] : newEntries(edits), {
      key: ({ id }) => id,
      mark: (entry) => `${locked} ${JSON.stringify(entry)}`,
      draw: (entry, old) => drawRow(entry, old, true),
    });
  }

  /** A new entry stands among the others once it is saved: whoever writes in it goes on there. */
  function successor(field: Element): (() => Element | undefined) | undefined {
    const row = node.contains(field) && field.closest(`.${look}`);
    const id = row && drawn.get(row)?.seen.id;
    const place = row ? [...row.querySelectorAll('input')].indexOf(field as HTMLInputElement) : -1;
    const now = (): Element | undefined => [...node.querySelectorAll(`.${look}`)].find((one) => drawn.get(one)?.seen.id === id);
    return id ? () => now()?.querySelectorAll('input')[place] : undefined;
  }
  const drawAll = (drawRows: () => void): void =>
    holdCaret(successor, () => {
      drawRows();
      drawAdded();
    });

  return {
    node,
    show(count, first, isLocked) {
      const state = JSON.stringify([count, first, isLocked]);
      const isOther = state !== shown;
      [shown, locked, known] = [state, isLocked, first];
      edits = locked ? {} : joined(edits);
      drawAll(() => (isOther ? rows.show(count, first) : rows.redraw()));
    },
    add() {
      const id = newId();
      change(id, undefined, empty(id));
      drawAdded();
      added.lastElementChild!.querySelector('input')!.focus();
    },
    edits: () => edits,
    take(wanted) {
      edits = locked ? {} : Object.fromEntries(Object.entries(joined(wanted)).filter(([, { was, now }]) => !isSame(was, now)));
      drawAll(rows.redraw);
    },
  };
}
