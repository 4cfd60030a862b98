// A list of which only the rows in sight exist, however long it is. It scrolls by itself, so dragging its bar leads anywhere in it, and what
// is not known yet is read when somebody comes there.
import { drawList, type RowDrawing } from './draw-list.ts';
import { h } from './h.ts';
import { onceAFrame } from './once-a-frame.ts';

export interface LongRows<Item> {
  node: HTMLElement;
  /** Another state of the list: how many rows it has, and the first of them as far as they are known. One that is another begins anew. */
  show(count: number, first?: readonly Item[], isOther?: boolean): void;
  /** Draws the rows in sight again. */
  redraw(): void;
}

interface Ways<Item> extends RowDrawing<Item> {
  /** What the list is called. */
  label: string;
  /** So many rows are read at a time, each time from a multiple of it on. */
  page: number;
  read(from: number): Promise<readonly Item[]>;
}

/** So many rows are ready on either side, for whoever goes on by key. */
const SPARE = 8;

interface Place<Item> {
  at: number;
  item?: Item;
}

/** All rows of a long list are as high as its first. One that is known whole stands in the page as any other. */
export function longRows<Item>({ label, page, read, ...row }: Ways<Item>): LongRows<Item> {
  const rows = h('div', { class: 'long-rows-all', role: 'group', 'aria-label': label });
  const node = h('div', { class: 'long-rows' }, rows);
  /** Rows of an earlier state stay in sight until theirs are there. */
  let known = new Map<number, Item>();
  /** Pages of this state that are known, or on their way. */
  let pages = new Set<number>();
  let count = 0;
  let whole = 0;
  let height = 0;

  const isWhole = (): boolean => count <= whole;

  function inSight(): number[] {
    const from = Math.max(0, Math.floor(node.scrollTop / height) - SPARE);
    const to = Math.min(count, Math.ceil((node.scrollTop + node.clientHeight) / height) + SPARE);
    return Array.from({ length: Math.max(0, to - from) }, (_, place) => from + place);
  }

  /** Whoever scrolls away in the midst of writing goes on writing. */
  function writtenIn(): number[] {
    const written = rows.contains(document.activeElement) && document.activeElement!.closest<HTMLElement>('[data-at]');
    return written && Number(written.dataset.at) < count ? [Number(written.dataset.at)] : [];
  }

  function draw(places = isWhole() ? [...known.keys()] : [...new Set([...inSight(), ...writtenIn()])]): void {
    const wanted = places.sort((one, other) => one - other).map((at): Place<Item> => ({ at, item: known.get(at) }));
    drawList(rows, wanted, {
      key: ({ at, item }) => (item === undefined ? `waits-${at}` : row.key(item)),
      mark: ({ item }) => (item === undefined ? '' : row.mark(item)),
      draw: ({ item }, old) => (item === undefined ? h('div', { class: 'long-row-waits' }, '…') : row.draw(item, old)),
    });
    wanted.forEach(({ at }, place) => {
      const drawn = rows.children[place] as HTMLElement;
      drawn.dataset.at = String(at);
      drawn.style.setProperty('--at', String(at));
      if (!isWhole()) void readPage(at - (at % page));
    });
  }

  async function readPage(from: number): Promise<void> {
    if (pages.has(from)) return;
    const state = pages;
    state.add(from);
    const items = await read(from).catch(() => undefined);
    // The next look at rows that could not be read asks for them again.
    if (!items) state.delete(from);
    if (state !== pages || !items) return;
    items.forEach((item, place) => void known.set(from + place, item));
    draw();
  }

  function measure(): void {
    const place = node.scrollTop;
    node.classList.remove('is-long');
    if (isWhole()) node.removeAttribute('tabindex');
    else if (node.checkVisibility()) {
      draw([0]);
      height = rows.firstElementChild!.getBoundingClientRect().height + (Number.parseFloat(getComputedStyle(rows).rowGap) || 0);
      node.style.setProperty('--row-height', `${height}px`);
      node.style.setProperty('--rows', String(count));
      node.classList.add('is-long');
      node.tabIndex = 0;
      node.scrollTop = place;
    } else {
      // Out of sight nobody scrolls; the first row speaks for the list.
      draw([0]);
      return;
    }
    draw();
  }

  node.addEventListener(
    'scroll',
    onceAFrame(() => draw()),
    { passive: true },
  );
  let width = 0;
  new ResizeObserver(() => {
    if (width === node.clientWidth) return;
    width = node.clientWidth;
    measure();
  }).observe(node);

  return {
    node,
    show(total, first = [], isOther = false) {
      const before = isOther || total <= first.length ? [] : [...known].filter(([at]) => at < total);
      count = total;
      whole = first.length;
      known = new Map([...before, ...first.entries()]);
      pages = new Set(first.length >= page ? [0] : []);
      if (isOther) node.scrollTop = 0;
      measure();
    },
    redraw: () => draw(),
  };
}
