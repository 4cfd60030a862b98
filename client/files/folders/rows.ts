// The items of a folder, which can be thousands: those near sight are built, the others keep their room.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import type { Listed } from '../rules/cloud-entry.ts';
import { cloudItem, itemMark } from './item.ts';

const GROUP = 60;
/** Tiles fill whole lines in up to ten columns. */
const TILES = 2520;

interface Group {
  index: number;
  entries: readonly Listed[];
}
const fillings = new WeakMap<Element, { entries: readonly Listed[]; where: boolean }>();
const observers = new WeakMap<Element, IntersectionObserver>();

/** Draws items into an element that scrolls. */
export function drawRows(
  scroller: HTMLElement,
  entries: readonly Listed[],
  { label, where = false, tiles = false }: { label: string; where?: boolean; tiles?: boolean },
): void {
  const size = tiles ? TILES : GROUP;
  const groups: Group[] = [];
  for (let start = 0; start < entries.length; start += size)
    groups.push({ index: groups.length, entries: entries.slice(start, start + size) });
  let observer = observers.get(scroller);
  if (!observer) {
    observer = new IntersectionObserver(
      (seen) => {
        for (const { target, isIntersecting } of seen) if (isIntersecting) fill(target);
      },
      { root: scroller, rootMargin: '1000px 0px' },
    );
    observers.set(scroller, observer);
  }
  drawing += 1;
  drawList(scroller, groups, {
    key: ({ index }) => `${tiles ? 'tiles' : 'rows'} ${index}`,
    mark: () => String(drawing),
    draw(group, list = h('ul', { 'aria-label': label })) {
      list.style.setProperty('--rows', String(group.entries.length));
      fillings.set(list, { entries: group.entries, where });
      // What is on screen changes at once; the rest when somebody comes near.
      if (group.index === 0 || list.childElementCount > 0) fill(list);
      else observer.observe(list);
      return list;
    },
  });
}
let drawing = 0;

function fill(list: Element): void {
  const filling = fillings.get(list);
  if (!filling) return;
  fillings.delete(list);
  const { entries, where } = filling;
  drawList(list, entries, { key: ({ path }) => path, mark: (entry) => itemMark(entry, where), draw: (entry) => cloudItem(entry, where) });
}

/** The last item of thousands. */
export function lastItem(area: ParentNode): HTMLElement | undefined {
  const list = [...area.querySelectorAll('ul')].at(-1);
  if (list) fill(list);
  return (list?.lastElementChild as HTMLElement | null) ?? undefined;
}

/** Finds the item of a path and builds it when it was out of sight. */
export function itemAt(area: ParentNode, path: string): HTMLElement | null {
  for (const list of area.querySelectorAll('ul')) if (fillings.get(list)?.entries.some((entry) => entry.path === path)) fill(list);
  return area.querySelector<HTMLElement>(`.cloud-item[data-path="${CSS.escape(path)}"]`);
}
