// The row of marketplace pictures: which of them are shown, and how the row goes round.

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

/** Pixels a second. */
const SPEED = 47;
export const REST_AFTER_TOUCH = 1100;

/** How long the row takes for one run of its pictures, in milliseconds. */
export const lapTime = (lap: number): number => (lap / SPEED) * 1000;

/**
 * Where the row goes on when somebody scrolled it near an end: the same pictures stand there, with others on both sides. The row's own
 * motion adds up to one lap to it.
 */
export function roundOffset(offset: number, lap: number): number {
  if (lap <= 0) return offset;
  if (offset >= lap * 1.25) return offset - lap;
  return offset < lap / 4 ? offset + lap : offset;
}
