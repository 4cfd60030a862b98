// Where the blocks of a page stand on a phone and a tablet that nobody arranged them for. The editor shows a page by this rule and the
// live page is laid out by it, so both agree to the last rounding.
import { kindOf, phoneSize } from './block-kinds.ts';
import { LEAST_SIDE, onPage, type ScreenPlacement, type ShopBlock } from './record.ts';

/**
 * The width that the x and w of a block are counted in on the computer's page.
 */
export const PAGE_WIDTH = 1440;
export const SCREEN_WIDTH = { phone: 390, tablet: 820 } as const;
export const FIRST_SCREEN = { phone: 844, tablet: 1180 } as const;

/**
 * The widths in `below` are worked out from this for a phone of 390: 358 is 390 less both sides.
 */
const SIDE = 16;
const GAP = 12;
const HIGHEST = 4000;
/** Over the hero the first block leaves room for the way home. */
const OVER_HERO_TOP = 76;
const OVER_HERO_GAP = 14;
/** So do words that a page begins with. */
const UNDER_HOME_TOP = 66;

/**
 * From top to bottom, and from left to right at the same height. Blocks at the very same spot keep
 * the order they came in.
 */
const byPlace = (one: ShopBlock, other: ShopBlock): number => one.y - other.y || one.x - other.x;
const bottomOf = ({ y, h }: { y: number; h: number }): number => y + h;

/**
 * A kind may work out its own height; where it gives none, the block keeps its proportions. Both
 * are held between LEAST_SIDE and HIGHEST.
 */
const heightFor = (block: ShopBlock, width: number): number =>
  Math.min(HIGHEST, Math.max(LEAST_SIDE, kindOf(block).phoneHeight?.(block, width) ?? Math.round((width * block.h) / block.w)));

/**
 * The height follows from the width, so the width has to be settled first. A plain block gets a
 * place too, marked as hidden, and the callers do not move on past it.
 */
function placed(block: ShopBlock, x: number, y: number, w: number): ScreenPlacement {
  return {
    x,
    y,
    w,
    h: heightFor(block, w),
    ...(block.type === 'text' && { size: phoneSize(block) }),
    ...(block.plain && { hidden: true }),
  };
}

/** In which order a phone shows the blocks: what belongs to a block follows it, wherever the computer's page has it. */
export function phoneOrder(blocks: readonly ShopBlock[], heroBottom = 0): Map<ShopBlock, number> {
  // `filter` makes a new array, so sorting leaves the caller's alone. The hero drops out with what
  // stands on it, since it begins above its own bottom.
  const inPlace = blocks.filter(({ y }) => y >= heroBottom).sort(byPlace);
  const followers = new Map<ShopBlock, ShopBlock[]>();
  const anchored = new Set<ShopBlock>();
  for (const block of inPlace) {
    const anchor = kindOf(block).follows ? anchorOf(block, inPlace) : undefined;
    if (!anchor) continue;
    anchored.add(block);
    const others = followers.get(anchor);
    if (others) others.push(block);
    else followers.set(anchor, [block]);
  }
  const order = new Map<ShopBlock, number>();
  // Goes into the followers of a follower before the next block: picture, its text, the basket
  // under that text, then the next picture. An anchor taller than 16 begins above its follower, so
  // such blocks cannot anchor one another in a ring and be left out.
  const visit = (block: ShopBlock): void => {
    order.set(block, order.size);
    followers.get(block)?.forEach(visit);
  };
  for (const block of inPlace) if (!anchored.has(block)) visit(block);
  return order;
}

/**
 * The block's middle has to lie within the other's width, and the block may be at most a quarter
 * wider. Its top may reach 16 into the other or stand up to 120 below it.
 */
function anchorOf(block: ShopBlock, inPlace: readonly ShopBlock[]): ShopBlock | undefined {
  const middle = block.x + block.w / 2;
  let anchor: ShopBlock | undefined;
  for (const other of inPlace) {
    const gap = block.y - bottomOf(other);
    if (other === block || other.plain || gap < -16 || gap > 120) continue;
    if (middle < other.x || middle > other.x + other.w || block.w > other.w * 1.25) continue;
    // The nearest one above wins: with a picture ending at 1160 and its text at 1260, a basket at
    // 1280 goes to the text. At equal bottoms the first in order stays.
    if (!anchor || bottomOf(other) > bottomOf(anchor)) anchor = other;
  }
  return anchor;
}

const isHero = ({ type, full, w, y }: ShopBlock): boolean => type === 'picture' && (full || w >= 1200) && y <= 40;

/**
 * Other kinds keep their share of the page's width, up to 350: 480 of 1440 becomes 130.
 */
function overHero(block: ShopBlock, top: number): ScreenPlacement {
  const { type, x, w } = block;
  const wide =
    type === 'text' ? 350 : kindOf(block).isAction ? 220 : type === 'nav' ? 112 : Math.min(350, Math.round((w * 390) / PAGE_WIDTH));
  const fromMiddle = x + w / 2 - PAGE_WIDTH / 2;
  // Up to 120 off the middle counts as centred; beyond that the block goes to the nearer edge, 20
  // away from it.
  const left = Math.abs(fromMiddle) <= 120 ? Math.round((390 - wide) / 2) : fromMiddle > 0 ? 370 - wide : 20;
  return placed(block, left, top, wide);
}

function below(block: ShopBlock, top: number): ScreenPlacement {
  if (block.full) return placed(block, 0, top, 390);
  if (kindOf(block).isAction) return placed(block, 32, top, 326);
  // An arrow back stands left, any other right: 262 + 112 + 16 = 390.
  if (block.type === 'nav') return placed(block, block.direction === 'back' ? SIDE : 262, top, 112);
  return placed(block, SIDE, top, 358);
}

function phoneStart(blocks: readonly ShopBlock[]): Record<string, ScreenPlacement> {
  const start: Record<string, ScreenPlacement> = {};
  const inPlace = onPage(blocks).sort(byPlace);
  // Only the topmost block can be the hero.
  const hero = inPlace[0] && isHero(inPlace[0]) ? inPlace[0] : undefined;
  const heroBottom = hero ? bottomOf(hero) : 0;
  let top = GAP;
  if (hero) {
    start[hero.id] = { x: 0, y: 0, w: SCREEN_WIDTH.phone, h: FIRST_SCREEN.phone };
    top = OVER_HERO_TOP;
    for (const block of inPlace) {
      if (block === hero || block.y >= heroBottom) continue;
      const place = overHero(block, top);
      start[block.id] = place;
      // Blocks on the hero are stacked one under the other, even if they stood side by side.
      if (!block.plain) top += place.h + OVER_HERO_GAP;
    }
    // If the stack outgrows the first screen, the rest begins below the stack.
    top = Math.max(FIRST_SCREEN.phone, top) + GAP;
  }
  const order = [...phoneOrder(inPlace, heroBottom).keys()];
  // Hidden blocks are passed over, as a visitor does not see them first.
  if (!hero && order.find(({ plain }) => !plain)?.type === 'text') top = UNDER_HOME_TOP;
  for (const block of order) {
    const place = below(block, top);
    start[block.id] = place;
    if (!block.plain) top += place.h + GAP;
  }
  return start;
}

/**
 * Keeps the arrangement of the computer's page, so no order or anchors are needed. Words never go
 * below 12, nor do those without a size.
 */
function tabletStart(blocks: readonly ShopBlock[]): Record<string, ScreenPlacement> {
  const scaled = (value: number): number => Math.round((value * SCREEN_WIDTH.tablet) / PAGE_WIDTH);
  return Object.fromEntries(
    onPage(blocks).map((block) => [
      block.id,
      {
        x: scaled(block.x),
        y: scaled(block.y),
        w: Math.max(LEAST_SIDE, scaled(block.w)),
        h: Math.max(LEAST_SIDE, scaled(block.h)),
        ...(block.type === 'text' && { size: Math.max(12, scaled(block.size ?? 0)) }),
      },
    ]),
  );
}

/** Where each block stands on a screen that was never arranged, by its id. */
export const screenStart = (blocks: readonly ShopBlock[], screen: string): Record<string, ScreenPlacement> =>
  screen === 'phone' ? phoneStart(blocks) : tabletStart(blocks);

interface ScreenLayout {
  at: Map<string, ScreenPlacement>;
  height: number;
}

/** A whole screen: as the seller arranged it, and below that what came onto the page since. */
export function screenLayout(blocks: readonly ShopBlock[], screen: string): ScreenLayout {
  const own = (block: ShopBlock): ScreenPlacement | undefined => block[screen === 'phone' ? 'phone' : 'tablet'];
  const shown = onPage(blocks);
  const at = new Map(shown.flatMap((block): [string, ScreenPlacement][] => (own(block) ? [[block.id, own(block)!]] : [])));
  // A function, since `at` still grows: it is asked before the late blocks go in and again for the
  // height.
  const lowest = (): number => Math.max(0, ...[...at.values()].filter(({ hidden }) => !hidden).map(bottomOf));

  const late = shown.filter((block) => !own(block));
  const start = screenStart(late, screen);
  // Late blocks are laid out as a page of their own, then moved down together so that the topmost
  // stands GAP under the arranged ones. With nothing arranged they stay where they start. With
  // none late, the endless number from an empty `Math.min` is never used.
  const shift = at.size > 0 ? lowest() + GAP - Math.min(...Object.values(start).map(({ y }) => y)) : 0;
  for (const { id } of late) at.set(id, { ...start[id]!, y: start[id]!.y + shift });
  return { at, height: Math.max(240, lowest()) + 24 };
}

export const ZUNT_SCREENS = { screenStart, screenLayout };
