// What a block shows, for the editor and the live page alike.
import type { RepositoryDocument, ShopPageEntry, ShopProduct } from './answers.ts';
import { type Box, held, onPage, type ShopBlock, type ShopPageDraft } from './record.ts';

/** A product's price as people read it. */
export function price({ price: amount, currency }: Pick<ShopProduct, 'price' | 'currency'>): string {
  try {
    return new Intl.NumberFormat('en-GB', { style: 'currency', currency: currency || 'EUR' }).format(amount);
  } catch {
    return String(amount);
  }
}

interface Loop {
  pictures: string[];
  /** Of one pass. */
  seconds: number;
}

/** A carousel's pictures, repeated until they fill its width whichever of them runs past. */
export function carouselLoop(pictures: readonly string[], { w, h }: Pick<Box, 'w' | 'h'>): Loop {
  const length = Math.max(3 * h, w);
  const times = Math.max(1, Math.ceil(length / (pictures.length * (0.4 * h + 8))));
  const loop = Array.from({ length: times }, () => pictures).flat();
  return { pictures: loop, seconds: Math.max(20, 5 * loop.length) };
}

interface View {
  /** How many stand side by side. */
  show: number;
  count: number;
  /** Everything at once, in rows. */
  isStill: boolean;
  /** Whether there are more than fit side by side. */
  hasMore: boolean;
}

export function galleryView(block: ShopBlock): View {
  const count = held(block).length;
  const show = Math.max(1, Math.min(block.show ?? 1, count));
  const isStill = block.scroll === 'none';
  return { show, count, isStill, hasMore: !isStill && count > show };
}

/**
 * A wall's documents row by row; a field without one is undefined. An empty wall shows its whole table. `isWhole` where its rows can be
 * scrolled: then they hold also those that do not fit side by side.
 */
export function wallTable({ files = [], columns = 5, rows = 10 }: ShopBlock, isWhole = false): (string | undefined)[][] {
  const each = Math.max(columns, Math.ceil(files.length / rows));
  const drawn = files.length > 0 ? Math.min(rows, Math.ceil(files.length / each)) : rows;
  return Array.from({ length: drawn }, (_, row) => {
    const own = files.slice(row * each, (row + 1) * each);
    return Array.from({ length: isWhole ? each : columns }, (_, column) => own[column]);
  });
}

/** For words on a dark ground. */
export const LIGHT_INK = '#fbf7f5';

export const FRONT_PAGE: ShopPageEntry = { slug: '', name: 'Front page', extra: false };

/**
 * Where a page arrow leads: round all pages that are connected. One that stands on its own has no arrows. `isOpen` leaves out what a
 * visitor would find closed.
 */
export function arrowTarget(
  direction: ShopBlock['direction'],
  slug: string,
  pages: readonly ShopPageEntry[],
  isOpen: (slug: string) => boolean = () => true,
): ShopPageEntry | undefined {
  const order = [FRONT_PAGE, ...pages.filter(({ extra }) => !extra)].filter((page) => page.slug === slug || isOpen(page.slug));
  const place = order.findIndex((page) => page.slug === slug);
  if (place < 0) return undefined;
  return order.at((place + (direction === 'back' ? -1 : 1)) % order.length);
}

/** The three chevrons of a page arrow, in a box of 120 × 60. */
export const WAY_PATHS: readonly string[] = [16, 46, 76].map((x) => `M${x} 12L${x + 18} 30L${x} 48`);

/** The classes that draw a text's letters and art. */
export const textLook = ({ art, font }: Pick<ShopBlock, 'art' | 'font'>): string =>
  [art && `sp-art-${art}`, font && `sp-font-${font}`].filter(Boolean).join(' ');

export const shopAddress = (seller: string, slug = ''): string =>
  `/marketplace/shop/${encodeURIComponent(seller)}${slug && `/page/${encodeURIComponent(slug)}`}`;

/**
 * Where a seller's link may lead: to a page of the site or the web, to a mailbox, to a telephone. Anything else leads nowhere, also a path
 * with a tab in its beginning: browsers leave that out, and read another site's name.
 */
export function safeLink(written: string): string {
  const link = written.trim();
  if (/^(?:https?:\/\/|mailto:|tel:|\/(?![/\\\s]))/i.test(link)) return link;
  // As people write them.
  if (/^[^\s@/:]+@[^\s@/:]+\.\p{L}{2,}$/u.test(link)) return `mailto:${link}`;
  return /^(?:[\p{L}\d-]+\.)+\p{L}{2,}(?::\d+)?(?:[/?#]\S*)?$/u.test(link) ? `https://${link}` : '';
}

/** Pictures come from the site itself: one from elsewhere would tell its owner who looks at the shop. */
export const ownPicture = (path: string | undefined): string => (path && /^\/(?![/\\\s])/.test(path) ? path : '');

/** A file's name with the ending that it came with: without it devices don't know what it is. */
export function downloadName({ name, ending, pdf }: Pick<RepositoryDocument, 'name' | 'ending' | 'pdf'>): string {
  const own = ending || (pdf ? '.pdf' : '');
  return name.toLowerCase().endsWith(own.toLowerCase()) ? name : name + own;
}

/** The picture by which a page is known elsewhere: the topmost that its visitors see. */
export function shownPicture({ backdrop, blocks }: ShopPageDraft, products: readonly ShopProduct[]): string {
  const pictureOf = (block: ShopBlock): string =>
    ownPicture(held(block)[0]) || ownPicture(products.find(({ slug }) => slug === block.product)?.images[block.image ?? 0]);
  const topmost = onPage(blocks).toSorted((one, other) => Number(!!one.plain) - Number(!!other.plain) || one.y - other.y);
  return topmost.map(pictureOf).find(Boolean) || ownPicture(backdrop);
}
