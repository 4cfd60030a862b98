// The city's menu: which of its pictures a page may show.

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
