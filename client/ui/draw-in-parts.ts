// A list of any length, of which the page keeps only what is in sight. The rest has its room, so that one can scroll to every row at
// once, and is asked for when it comes near.
import { drawList, type RowDrawing } from './draw-list.ts';
import { h } from './h.ts';

/** What is known of a list: its rows from the place `from` on, of `count` in all. */
export interface LongList<Row> {
  count: number;
  from: number;
  /** The same array while nothing has changed. */
  rows: readonly Row[];
  /** What was looked for. Rows that were read for something else are no longer its own. */
  of?: string;
  /** Reads others. Not needed where all are known. */
  read?(from: number, count: number): Promise<readonly Row[]>;
}

interface PartDrawing<Row> extends RowDrawing<Row> {
  /** The last of the list stands on top. */
  lastFirst?: boolean;
}

/** Rows come and go in blocks of so many. */
const BLOCK = 50;
/** A screen full, which stands there at once. */
const AT_ONCE = 40;
/** A list of so many blocks stays on the page as a whole. */
const FEW_BLOCKS = 2;
const NEAR = '1200px';

interface Block {
  element: HTMLElement;
  rows?: readonly unknown[];
  /** They were read before something changed. */
  isOld: boolean;
  /** Not known before the browser has looked. */
  isNear?: boolean;
  isDrawn: boolean;
  height: number;
}

interface Drawn {
  place: HTMLElement;
  blocks: Map<number, Block>;
  sight: IntersectionObserver;
  list: LongList<unknown>;
  row: PartDrawing<unknown>;
  changes: number;
}
const drawnLists = new WeakMap<Element, Drawn>();
/** Whose blocks are watched. The browser keeps those, and with them all of the screen that they stood in. */
const watched = new Set<Drawn>();

function forgetGone(): void {
  for (const drawn of watched) {
    if (drawn.place.isConnected) continue;
    drawn.sight.disconnect();
    watched.delete(drawn);
  }
}

/** Draws a list into its place, which holds nothing else but a table's head. */
export function drawInParts<Row>(place: HTMLElement, list: LongList<Row>, row: PartDrawing<Row>): void {
  const drawn = drawnLists.get(place) ?? start(place);
  const isNews = drawn.list.rows !== list.rows || drawn.list.count !== list.count;
  const isOther = drawn.list.of !== list.of;
  Object.assign(drawn, { list, row, changes: drawn.changes + Number(isNews) });
  watched.add(drawn);
  const count = Math.ceil(list.count / BLOCK);
  for (const [index, { element }] of drawn.blocks) {
    if (index < count) continue;
    drawn.sight.unobserve(element);
    element.remove();
    drawn.blocks.delete(index);
  }
  let before: Element | null = place.querySelector(':scope > thead');
  let shown = 0;
  for (let step = 0; step < count; step += 1) {
    const index = row.lastFirst ? count - 1 - step : step;
    const block = drawn.blocks.get(index) ?? addBlock(drawn, index);
    drawn.sight.observe(block.element);
    const next: Element | null = before ? before.nextElementSibling : place.firstElementChild;
    if (next !== block.element) place.insertBefore(block.element, next);
    before = block.element;
    const rows = isNews ? knownRows(list, index) : undefined;
    if (rows) Object.assign(block, { rows, isOld: false });
    else if (isNews) Object.assign(block, { rows: isOther ? undefined : block.rows, isOld: true });
    if (block.isNear || block.isDrawn || shown < AT_ONCE || count <= FEW_BLOCKS) show(drawn, index);
    else if (!block.element.firstChild) leaveRoom(drawn, index);
    shown += sizeOf(list, index);
  }
}

function start(place: HTMLElement): Drawn {
  const sight = new IntersectionObserver(
    (entries) => {
      forgetGone();
      measureRow(drawn);
      // Somebody writes there, or a selection begins or ends there. Asked for once: browsers lay out the page for it.
      const { anchorNode = null, focusNode = null } = getSelection() ?? {};
      const inUse = [document.activeElement, anchorNode, focusNode];
      for (const { target, isIntersecting } of entries) {
        const index = Number((target as HTMLElement).dataset.block);
        const block = drawn.blocks.get(index);
        if (block?.element !== target) continue;
        block.isNear = isIntersecting;
        if (isIntersecting) show(drawn, index);
      }
      if (drawn.blocks.size <= FEW_BLOCKS) return;
      // Also those that were in use when they left.
      for (const [index, { element, isNear, isDrawn }] of drawn.blocks)
        if (isDrawn && isNear === false && !inUse.some((node) => element.contains(node))) leaveRoom(drawn, index);
    },
    // A frame that is as high as its page (`data-grows`) has no edge of its own.
    { root: 'grows' in document.documentElement.dataset ? null : document, rootMargin: NEAR },
  );
  const drawn: Drawn = { place, blocks: new Map(), sight, list: { count: 0, from: 0, rows: [] }, row: undefined!, changes: 0 };
  drawnLists.set(place, drawn);
  return drawn;
}

// Whoever copies a selection takes the rows along that are out of sight. They are gone again before anybody sees them.
document.addEventListener('copy', () => {
  const selection = getSelection();
  for (const drawn of watched) {
    // Chosen before any is drawn: browsers lay out the whole list anew for each answer after a change.
    const unseen = [...drawn.blocks].filter(([, { element, rows, isDrawn }]) => rows && !isDrawn && selection?.containsNode(element, true));
    for (const [index, { element, rows }] of unseen) {
      element.replaceChildren(...inOrder(drawn, rows!).map((row) => drawn.row.draw(row)));
      requestAnimationFrame(() => {
        if (drawn.blocks.get(index)?.isDrawn === false) leaveRoom(drawn, index);
      });
    }
  }
});

const isTable = ({ place }: Drawn): boolean => place instanceof HTMLTableElement;

function addBlock(drawn: Drawn, index: number): Block {
  const element = h(isTable(drawn) ? 'tbody' : 'div', { dataset: { block: String(index) } });
  const block: Block = { element, isOld: false, isDrawn: false, height: 0 };
  drawn.blocks.set(index, block);
  return block;
}

const sizeOf = ({ count }: LongList<unknown>, index: number): number => Math.min(BLOCK, count - index * BLOCK);

function knownRows(list: LongList<unknown>, index: number): readonly unknown[] | undefined {
  const first = index * BLOCK - list.from;
  const end = first + sizeOf(list, index);
  return first >= 0 && end <= list.rows.length ? list.rows.slice(first, end) : undefined;
}

function show(drawn: Drawn, index: number): void {
  const block = drawn.blocks.get(index)!;
  if (block.rows) drawRows(drawn, block);
  else if (!block.element.firstChild) leaveRoom(drawn, index);
  if (!block.rows || block.isOld) void readRows(drawn, index);
}

const inOrder = ({ row }: Drawn, rows: readonly unknown[]): readonly unknown[] => (row.lastFirst ? rows.toReversed() : rows);

function drawRows(drawn: Drawn, block: Block): void {
  if (!block.isDrawn) block.element.replaceChildren();
  block.isDrawn = true;
  drawList(block.element, inOrder(drawn, block.rows!), drawn.row);
}

/** Takes the rows of a block out of the page, so that nothing else moves. */
function leaveRoom(drawn: Drawn, index: number): void {
  const block = drawn.blocks.get(index)!;
  const { element } = block;
  if (block.isDrawn) {
    block.height = element.getBoundingClientRect().height || block.height;
    drawList(element, [], drawn.row);
    block.isDrawn = false;
  }
  const columns = drawn.place instanceof HTMLTableElement ? (drawn.place.tHead?.rows[0]?.cells.length ?? 1) : 0;
  const room = columns ? h('td', { class: 'room-for-rows', colspan: columns }) : h('div', { class: 'room-for-rows' });
  room.style.height = block.height ? `${block.height}px` : `calc(${sizeOf(drawn.list, index)} * var(--row-height, 40px))`;
  element.replaceChildren(columns ? h('tr', {}, room) : room);
}

/** Rows that were not seen yet have the room of those that were, as soon as there are some. */
function measureRow({ place, blocks }: Drawn): void {
  if (place.style.getPropertyValue('--row-height')) return;
  const seen = [...blocks.values()].find(({ isDrawn, rows }) => isDrawn && rows);
  const height = seen && seen.element.getBoundingClientRect().height / seen.rows!.length;
  if (height) place.style.setProperty('--row-height', `${height}px`);
}

async function readRows(drawn: Drawn, index: number): Promise<void> {
  const block = drawn.blocks.get(index)!;
  const { list, changes } = drawn;
  if (!list.read) return;
  block.isOld = false;
  try {
    const rows = await list.read(index * BLOCK, sizeOf(list, index));
    // What has changed meanwhile is asked for anew.
    if (drawn.changes !== changes) return;
    block.rows = rows;
    if (block.isNear || block.isDrawn || drawn.blocks.size <= FEW_BLOCKS) drawRows(drawn, block);
  } catch {
    if (drawn.changes !== changes) return;
    block.isOld = true;
    const again = h('button', { type: 'button', class: 'text-button', onclick: () => void readRows(drawn, index) }, 'Try again');
    block.element.querySelector('.room-for-rows')?.replaceChildren(again);
  }
}
