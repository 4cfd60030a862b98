// The row of marketplace pictures: which of them are shown, and how the row moves on by itself.

export interface HeaderMenuItem {
  href: string;
  image: string;
  title: string;
  /** Empty when the item names none that may be used. */
  srcset: string;
}

const OWN_PICTURE = /^\/(?:marketplace|assets)\//;
const OWN_PATH_OR_SECURE = /^(?:\/(?!\/)|https:\/\/)/i;

/** The items that may be shown, in their order. Anything else in the answer is passed over. */
export function headerMenuItems(answer: unknown): HeaderMenuItem[] {
  const items = (answer as { items?: unknown } | null)?.items;
  if (!Array.isArray(items)) return [];
  return items.flatMap((item: Partial<Record<keyof HeaderMenuItem, unknown>> | null) => {
    const { href, image, title, srcset } = item ?? {};
    if (typeof href !== 'string' || !OWN_PATH_OR_SECURE.test(href)) return [];
    if (typeof image !== 'string' || !OWN_PICTURE.test(image)) return [];
    const sources = typeof srcset === 'string' && srcset.split(',').every((source) => OWN_PICTURE.test(source.trimStart()));
    return [{ href, image, title: typeof title === 'string' ? title : '', srcset: sources ? (srcset as string) : '' }];
  });
}

const SPEED = 0.047;
const LONGEST_STEP = 5;
export const REST_AFTER_TOUCH = 1100;
/** Scroll offsets come back rounded; only a larger difference was made by somebody. */
const ROUNDING = 2;

export interface MenuMotion {
  /** Where the row stands, with fractions of a pixel. */
  position: number;
  /** The last frame; 0 before the first one. */
  last: number;
  pausedUntil: number;
  holding: boolean;
  focused: boolean;
}

/**
 * One frame of the row: its state afterwards, and the offset to scroll to when the row itself moves. `lap` is the width of one run
 * of its pictures, `offset` where it stands scrolled, and `still` keeps it from moving on.
 */
export function menuStep(
  motion: MenuMotion,
  { now, offset, lap, still }: { now: number; offset: number; lap: number; still: boolean },
): { motion: MenuMotion; scrollTo?: number } {
  if (lap <= 0) return { motion: { ...motion, last: now } };
  if (motion.focused) return { motion: { ...motion, position: offset, last: now } };
  let { position, pausedUntil } = motion;
  if (!motion.last || Math.abs(offset - position) > ROUNDING) {
    if (motion.last) pausedUntil = Math.max(pausedUntil, now + REST_AFTER_TOUCH);
    position = offset;
  }
  let next = position;
  if (motion.last && !motion.holding && now >= pausedUntil && !still) next += Math.min((now - motion.last) * SPEED, LONGEST_STEP);
  if (next >= lap * 2) next -= lap;
  else if (next < lap / 4) next += lap;
  return { motion: { ...motion, position: next, pausedUntil, last: now }, ...(next !== position && { scrollTo: next }) };
}
