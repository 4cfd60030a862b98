// Where things stand on the page being designed: guide lines, heights, the way home.
import { BLOCK_KINDS } from './block-kinds.ts';
import { type Box, clamp, geo, hiddenOn, LEAST_SIDE, onPage, type ScreenPlacement, type ShopBlock, type ShownScreen } from './record.ts';
import { FIRST_SCREEN } from './screen-rule.ts';

/** The page as it is shown: on which screen, and how wide that is in its own units. */
export interface View {
  screen: ShownScreen;
  width: number;
}

export interface Guide {
  axis: 'v' | 'h';
  at: number;
}
export type DragMode = 'move' | 'size';

const bottomOf = ({ y, h }: Box): number => y + h;

const shownOn = (blocks: readonly ShopBlock[], screen: ShownScreen): ShopBlock[] =>
  onPage(blocks).filter((block) => !hiddenOn(block, screen));

function lowest(blocks: readonly ShopBlock[], screen: ShownScreen): number {
  let low = 0;
  for (const block of blocks) if (!block.parked && !hiddenOn(block, screen)) low = Math.max(low, bottomOf(geo(block, screen)));
  return low;
}

/** The room below the end of the page is the editor's alone, to put more blocks. */
const ROOM_BELOW = 400;

export const canvasHeight = (blocks: readonly ShopBlock[], screen: ShownScreen): number =>
  Math.max(screen ? FIRST_SCREEN[screen] : 900, lowest(blocks, screen)) + ROOM_BELOW;

/** Where the page ends for visitors. */
export const pageEnd = (blocks: readonly ShopBlock[], screen: ShownScreen): number =>
  Math.max(240, lowest(blocks, screen)) + (screen ? 24 : 40);

/** Whether white can be read on a colour. */
export function darkColour(value: string): boolean {
  const pairs = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(value);
  if (!pairs) return false;
  const [red, green, blue] = pairs.slice(1).map((pair) => Number.parseInt(pair, 16)) as [number, number, number];
  return (299 * red + 587 * green + 114 * blue) / 1000 < 140;
}

/** A block that spans the page keeps to it on the computer alone. */
const isPinned = (block: ShopBlock, { screen }: View): boolean => block.full && !screen;

/** Moves or sizes a box by the way that the pointer went since `start`. */
export function dragged(block: ShopBlock, start: Box, by: { x: number; y: number }, mode: DragMode, view: View): void {
  const box = geo(block, view.screen);
  if (mode === 'move') {
    box.x = isPinned(block, view) ? 0 : clamp(start.x + by.x, 0, view.width - box.w);
    box.y = Math.max(0, Math.round(start.y + by.y));
  } else {
    box.w = isPinned(block, view) ? view.width : clamp(start.w + by.x, LEAST_SIDE, view.width - box.x);
    box.h = Math.max(LEAST_SIDE, Math.round(start.h + by.y));
  }
}

interface GuideLines {
  v: number[];
  h: number[];
}

const points = (from: number, length: number): number[] => [from, from + length / 2, from + length];

/** The lines that a block can meet: the page's own and those of every other block that is shown. */
export function guideLines(block: ShopBlock, blocks: readonly ShopBlock[], view: View): GuideLines {
  const others = shownOn(blocks, view.screen)
    .filter((other) => other !== block)
    .map((other) => geo(other, view.screen));
  // Blocks line up, so that hundreds of them share a few lines.
  const once = (lines: number[]): number[] => [...new Set(lines)];
  return {
    v: isPinned(block, view) ? [] : once([...points(0, view.width), ...others.flatMap(({ x, w }) => points(x, w))]),
    h: once([0, ...others.flatMap(({ y, h }) => points(y, h))]),
  };
}

/** The nearest pair within reach; of equally near ones the first. */
function nearest(own: readonly number[], lines: readonly number[], reach: number): { by: number; at: number } | undefined {
  let found: { by: number; at: number } | undefined;
  for (const point of own) {
    for (const at of lines) {
      const by = at - point;
      if (Math.abs(by) <= reach && (!found || Math.abs(by) < Math.abs(found.by))) found = { by, at };
    }
  }
  return found;
}

/** Lets a block meet the lines within reach, and tells which it met. */
export function snap(block: ShopBlock, mode: DragMode, lines: GuideLines, reach: number, view: View): Guide[] {
  const box = geo(block, view.screen);
  const ownPoints = (from: number, length: number): number[] => (mode === 'move' ? points(from, length) : [from + length]);
  const across = nearest(ownPoints(box.x, box.w), lines.v, reach);
  const down = nearest(ownPoints(box.y, box.h), lines.h, reach);
  if (across && mode === 'move') box.x = clamp(box.x + across.by, 0, view.width - box.w);
  if (across && mode === 'size') box.w = clamp(box.w + across.by, LEAST_SIDE, view.width - box.x);
  if (down && mode === 'move') box.y = Math.max(0, Math.round(box.y + down.by));
  if (down && mode === 'size') box.h = Math.max(LEAST_SIDE, Math.round(box.h + down.by));
  return [...(across ? [{ axis: 'v', at: across.at } as const] : []), ...(down ? [{ axis: 'h', at: down.at } as const] : [])];
}

/** Keeps a block's box on the page after one of its fields was changed. */
export function tidy(block: ShopBlock, view: View): void {
  const box = geo(block, view.screen);
  if (isPinned(block, view)) Object.assign(box, { x: 0, w: view.width });
  box.w = clamp(box.w, LEAST_SIDE, view.width);
  box.x = clamp(box.x, 0, view.width - box.w);
  box.y = Math.max(0, Math.round(box.y));
  box.h = Math.max(LEAST_SIDE, Math.round(box.h));
  block.z = Math.max(0, Math.round(block.z));
}

const holds = ({ x, y, w, h }: Box, at: { x: number; y: number }): boolean => at.x >= x && at.x <= x + w && at.y >= y && at.y <= y + h;

const frontmost = (blocks: readonly ShopBlock[]): ShopBlock | undefined =>
  blocks.reduce<ShopBlock | undefined>((front, block) => (front && front.z >= block.z ? front : block), undefined);

/** The block in front at a point. What lies hidden under it takes nothing. */
export const topmostAt = (blocks: readonly ShopBlock[], screen: ShownScreen, at: { x: number; y: number }): ShopBlock | undefined =>
  frontmost(shownOn(blocks, screen).filter((block) => holds(geo(block, screen), at)));

const HOME = { side: 40, edge: 14, row: 48, rows: 7, within: 140 };

/** Whether a block is a way out of the shop that the seller put there. */
function leadsHome({ type, link, text = '', label = '' }: ShopBlock): boolean {
  const { isAction, takesLink } = BLOCK_KINDS[type];
  if (!isAction && !(takesLink && link)) return false;
  const words = (type === 'text' ? text : label).trim();
  return (type !== 'checkout' && /^\/(?:marketplace\/?)?(?:[?#]|$)/.test(link)) || /^(?:(?:back|home|close)\b|[×←‹])/i.test(words);
}

const overlap = (one: Box, other: Box): boolean =>
  one.x < other.x + other.w && other.x < one.x + one.w && one.y < other.y + other.h && other.y < one.y + one.h;

interface HomeMark {
  x: number;
  y: number;
  isDark: boolean;
}

/** The way home that every live page shows in its corner; none where the page has one of its own. */
export function homeMark(page: { background: string; backdrop?: string; blocks: readonly ShopBlock[] }, view: View): HomeMark | undefined {
  const { screen, width } = view;
  const shown = shownOn(page.blocks, screen);
  if (shown.some((block) => geo(block, screen).y <= HOME.within && leadsHome(block))) return undefined;

  const pressable = shown
    .filter(({ type, link, product }) => {
      const { isAction, takesLink } = BLOCK_KINDS[type];
      return type === 'nav' || isAction || (takesLink && !!(link || product));
    })
    .map((block) => geo(block, screen));
  const x = screen === 'tablet' ? width - HOME.edge - HOME.side : HOME.edge;
  let row = 0;
  const mark = (): Box => ({ x, y: HOME.edge + row * HOME.row, w: HOME.side, h: HOME.side });
  while (row < HOME.rows && pressable.some((box) => overlap(box, mark()))) row += 1;

  const { y } = mark();
  const middle = { x: x + HOME.side / 2, y: y + HOME.side / 2 };
  const ground = frontmost(
    shown.filter((block) => holds(geo(block, screen), middle) && (block.background || !['text', 'nav'].includes(block.type))),
  );
  const isLight = (colour: string): boolean => !!colour && !darkColour(colour);
  return { x, y, isDark: ground ? isLight(ground.background) : !page.backdrop && !darkColour(page.background) };
}

type Page = Parameters<typeof homeMark>[0];

/**
 * The blocks whose words lie on something dark and are written in light ink there: on their own ground, else on that of the block below
 * them, else on the page. Over pictures nobody knows, and the ink stays dark.
 */
export function onDark({ background, backdrop, blocks }: Page, { screen }: View): Set<ShopBlock> {
  const shown = shownOn(blocks, screen);
  const isPageDark = !backdrop && darkColour(background);
  // Most pages are light throughout.
  if (!isPageDark && !shown.some((block) => darkColour(block.background))) return new Set();
  const grounds = shown.filter((block) => block.background || !['text', 'nav'].includes(block.type));
  return new Set(
    shown.filter((block) => {
      if (block.background) return darkColour(block.background);
      const { x, y, w, h } = geo(block, screen);
      const middle = { x: x + w / 2, y: y + h / 2 };
      const below = frontmost(grounds.filter((other) => other !== block && other.z < block.z && holds(geo(other, screen), middle)));
      return below ? darkColour(below.background) : isPageDark;
    }),
  );
}

/** A block that comes onto a screen, centred on a point of it. */
export function startAround(start: ScreenPlacement, at: { x: number; y: number }, width: number): ScreenPlacement {
  return { ...start, x: clamp(at.x - start.w / 2, 0, width - start.w), y: Math.max(0, Math.round(at.y - start.h / 2)) };
}
