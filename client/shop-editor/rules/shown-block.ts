// What each block of a shop's page shows, drawn once for its visitors and for the editor. Whoever shows it says how its parts are made.
import type { RepositoryDocument, ShopCarousel, ShopPageEntry, ShopProduct } from './answers.ts';
import {
  arrowTarget,
  carouselLoop,
  downloadName,
  galleryView,
  ownPicture,
  price,
  safeLink,
  shopAddress,
  textLook,
  WAY_PATHS,
  wallTable,
} from './content.ts';
import { darkColour } from './geometry.ts';
import { type BlockType, held, holding, reading, type ShopBlock, type ShopPageDraft, walling } from './record.ts';
import { PAGE_WIDTH, SCREEN_WIDTH } from './screen-rule.ts';

export interface ShownShop {
  id: string;
  products: readonly ShopProduct[];
  carousels: readonly ShopCarousel[];
  documents: readonly RepositoryDocument[];
  pages: readonly ShopPageEntry[];
  /** Pages that visitors can open. */
  live: ReadonlySet<string>;
  /** Its keeper looks at the drafts, and goes on from one to the other. */
  isDraft: boolean;
  /** The page that is shown. */
  slug: string;
  page: ShopPageDraft;
  name: string;
}

interface PictureLook {
  /** How much of the page's width it takes, from 0 to 1. */
  share: number;
  /** How much wider than a phone the whole picture is there, of which it may show a part. */
  onPhone?: number;
  alt?: string;
  fit?: string;
}

type Child<Made> = Made | string | number | false | undefined;
/** Without a value, or with `false`, an attribute is left out. */
export type Attributes = Record<string, string | number | boolean | undefined | Record<string, string | number | undefined>> & {
  style?: Record<string, string | number | undefined>;
};

/** How the parts of a block are made: as markup, or as elements. */
export interface Maker<Made> {
  element(tag: string, attributes?: Attributes, ...children: (Child<Made> | Child<Made>[])[]): Made;
  picture(path: string, look: PictureLook): Made;
  /** One of the many that run past, all of one height. */
  passing(path: string): Made;
  /** The first page of a document. */
  cover(file: RepositoryDocument): Made;
  /** Rows are not leafed through: of each, only what shows at first is made. */
  isStill?: boolean;
}

interface Drawing<Made> extends Maker<Made> {
  block: ShopBlock;
  shop: ShownShop;
  /** How much of the page's width the block takes, from 0 to 1. */
  share: number;
}
type Content<Made> = (Made | undefined)[];
type Draw = <Made>(drawing: Drawing<Made>) => Content<Made>;

const CART = '/marketplace/shop/cart';
const CHECKOUT = '/marketplace/shop/checkout';

export const documentPath = (shop: string, id: string): string =>
  `/marketplace/shop/asset/${encodeURIComponent(shop)}/documents/${encodeURIComponent(id)}.pdf`;

/** Where a seller's link leads from this page. */
export function linkFrom({ id, isDraft }: ShownShop, written: string): string {
  const link = safeLink(written);
  const front = shopAddress(id);
  return isDraft && (link === front || link.startsWith(`${front}/page/`)) && !/[?#]/.test(link) ? `${link}?preview=draft` : link;
}

/** With `large`, a press opens the picture by itself. */
function picture<Made>(
  make: Maker<Made>,
  address: string | undefined,
  { large, ...look }: PictureLook & { large?: boolean },
): Made | undefined {
  const path = ownPicture(address);
  if (!path) return undefined;
  const drawn = make.picture(path, look);
  return large ? largeButton(make, path, drawn, look.alt) : drawn;
}

const largeButton = <Made>({ element }: Maker<Made>, path: string, drawn: Made, name = '', tabindex?: number): Made =>
  element(
    'button',
    { class: 'sp-large', type: 'button', 'data-large': path, 'aria-label': name || 'Open the picture large', tabindex },
    drawn,
  );

interface Strip<Item, Made> {
  show?: number;
  byItself?: boolean;
  name: string;
  draw(item: Item): Made | undefined;
}

/** Pictures or products side by side, with a way to those that do not fit. */
function strip<Item, Made>(
  { element, isStill }: Maker<Made>,
  items: readonly Item[],
  { show = 1, byItself = false, name, draw }: Strip<Item, Made>,
): Content<Made> {
  if (items.length === 0) return [];
  return [
    element(
      'div',
      { class: 'sp-strip', 'data-by-itself': byItself, style: { '--show': show } },
      element(
        'div',
        { class: 'sp-row', tabindex: 0, role: 'group', 'aria-label': name },
        (isStill ? items.slice(0, show) : items).map(draw),
      ),
      items.length > show &&
        element('button', { class: 'sp-step is-before', type: 'button', 'data-step': -1, 'aria-label': 'Before' }, '‹'),
      items.length > show && element('button', { class: 'sp-step', type: 'button', 'data-step': 1, 'aria-label': 'Next' }, '›'),
    ),
  ];
}

const WIDEST_ON_PHONE = 2;

/** A wide picture that fills a phone's first screen is cut at its sides, and would be blurred at the phone's own width. */
const phoneShare = ({ w, h, phone }: ShopBlock): number =>
  phone ? Math.min(WIDEST_ON_PHONE, Math.max(1, (phone.h * w) / h / SCREEN_WIDTH.phone)) : 1;

function viewer<Made>(drawing: Drawing<Made>): Content<Made> {
  const { element, block, share } = drawing;
  const pictures = held(block);
  if (pictures.length === 0) return [];
  const { fit, large } = block;
  if (block.type === 'picture') return [picture(drawing, pictures[0], { share, onPhone: phoneShare(block), fit, large })];
  if (block.style === 'carousel') {
    const loop = carouselLoop(pictures, { w: block.full ? PAGE_WIDTH : block.w, h: block.h });
    const row = [...loop.pictures, ...loop.pictures].filter(ownPicture).map((path, place) => {
      const shown = drawing.passing(path);
      // The same pictures come round again: the keyboard meets each of them once.
      return large ? largeButton(drawing, path, shown, '', place < pictures.length ? undefined : -1) : shown;
    });
    return [element('div', { class: 'sp-run', style: { '--run': `${loop.seconds}s` } }, element('div', {}, row))];
  }
  const { show, isStill, count } = galleryView(block);
  const draw = (path: string): Made | undefined => picture(drawing, path, { share: share / show, fit, large });
  if (isStill) {
    const rows = { '--show': show, '--rows': Math.ceil(count / show), '--phone-show': show === 1 ? 1 : 2 };
    return [element('div', { class: 'sp-grid', style: rows }, pictures.map(draw))];
  }
  return strip(drawing, pictures, { show, byItself: block.scroll === 'auto', name: 'Pictures', draw });
}

export const productAddress = (shop: string, { slug }: ShopProduct): string => `${shopAddress(shop)}/${encodeURIComponent(slug)}`;

/** A PDF opens over the page and all else beside it, unless it is a download, which the seller has to allow. */
function toRead(path: string, file: RepositoryDocument, download = false): Record<string, string | boolean> {
  if (file.pdf) return { href: path, 'data-document': file.name, 'data-may-download': download };
  return file.excerpt || !download ? { href: `${path}?read=1`, target: '_blank' } : { href: path, download: downloadName(file) };
}

const downloadLink = <Made>({ element }: Maker<Made>, path: string, file: RepositoryDocument): Made =>
  element('a', { class: 'sp-download', href: path, download: downloadName(file), 'aria-label': `Download ${file.name}` }, '↓');

function documentRow<Made>(drawing: Drawing<Made>, file: RepositoryDocument): Made {
  const { element, shop, block } = drawing;
  const path = documentPath(shop.id, file.id);
  return element(
    'li',
    {},
    element('a', toRead(path, file, block.download), file.name),
    block.download && downloadLink(drawing, path, file),
  );
}

function wallField<Made>(drawing: Drawing<Made>, id: string | undefined): Made {
  const { element, shop, block } = drawing;
  const { view, download } = block;
  const file = shop.documents.find((one) => one.id === id);
  if (!file) return element('span', { class: 'sp-field is-empty' });
  const path = documentPath(shop.id, file.id);
  const isName = view === 'names';
  const look = (): Made => (file.cover ? drawing.cover(file) : element('span', { class: 'sp-sheet' }, file.pdf ? 'PDF' : '…'));
  return element(
    'span',
    { class: 'sp-field' },
    element(
      'a',
      { class: `sp-hung${isName ? ' is-name' : ''}`, ...toRead(path, file, download) },
      isName ? file.name : [look(), element('small', {}, file.name)],
    ),
    download && downloadLink(drawing, path, file),
  );
}

/** For a block that shows one of the shop's products; without it there is nothing to see. */
const ofItem =
  (draw: <Made>(item: ShopProduct, drawing: Drawing<Made>) => Content<Made>): Draw =>
  (drawing) => {
    const item = drawing.shop.products.find(({ slug }) => slug === drawing.block.product);
    return item ? draw(item, drawing) : [];
  };

const itemPicture = ofItem(({ images, name }, drawing) => {
  const { image = 0, fit, large } = drawing.block;
  return [picture(drawing, images[Math.min(image, images.length - 1)], { share: drawing.share, fit, large, alt: name })];
});
const itemGallery = ofItem(({ images, name }, drawing) => {
  const { fit, large } = drawing.block;
  return strip(drawing, images, { name, draw: (path) => picture(drawing, path, { share: drawing.share, fit, large, alt: name }) });
});

const documentList = <Made>({ element }: Maker<Made>, rows: Made[]): Content<Made> =>
  rows.length > 0 ? [element('ul', { class: 'sp-documents' }, rows)] : [];

const itemDocuments = ofItem(({ documents }, drawing) =>
  documentList(
    drawing,
    documents.map((title) => drawing.element('li', {}, title)),
  ),
);

const captioned = <Made>({ element, shop }: Drawing<Made>, item: ShopProduct, shown: Made | undefined, href = ''): Made =>
  element(
    'a',
    { class: 'sp-product', href: href || productAddress(shop.id, item) },
    shown,
    element('span', { class: 'sp-caption' }, element('strong', {}, item.name), price(item)),
  );

/** How wide a label is at most, in the height of its letters. */
const labelWidth = (label: string): number =>
  [...label].reduce((sum, letter) => sum + (letter > '\u2e80' ? 1 : /[\p{Lu}mw@%]/u.test(letter) ? 0.76 : 0.56), 0);

/** A button to press. Beside its label it needs some `room`, or that is written smaller. */
const toPress = <Made>({ element }: Maker<Made>, label: string, href: string, { look = '', room = 0.7 } = {}): Made =>
  element('a', { class: `sp-act${look}`, href, style: { '--letters': (labelWidth(label) + room).toFixed(1) } }, label);

/** The chosen variant, unless it is another product's: then the first that can be had. */
function toBasket({ slug, variants }: ShopProduct, chosen?: string): string {
  const variant = variants.find(({ id }) => id === chosen) ?? variants.find(({ available }) => available) ?? variants[0];
  return `${CART}?product=${encodeURIComponent(slug)}${variant ? `&variant=${encodeURIComponent(variant.id)}` : ''}`;
}

/** Where a page arrow leads that stands on the shown page. */
export const leadsTo = ({ direction }: ShopBlock, { slug, pages, live, isDraft }: ShownShop): ShopPageEntry | undefined =>
  arrowTarget(direction, slug, pages, (other) => isDraft || live.has(other));
export const arrowColour = ({ color }: ShopBlock, { page }: ShownShop): string =>
  color || (page.backdrop || darkColour(page.background) ? '#ffffff' : '#1d1d1f');

export const wayArrow = <Made>({ element }: Maker<Made>, direction: ShopBlock['direction']): Made =>
  element(
    'svg',
    { class: `sp-way${direction === 'back' ? ' is-back' : ''}`, viewBox: '0 0 120 60', 'aria-hidden': 'true' },
    WAY_PATHS.map((d) => element('path', { d })),
  );

function arrow<Made>(drawing: Drawing<Made>): Content<Made> {
  const { element, block, shop } = drawing;
  const target = leadsTo(block, shop);
  if (!target) return [];
  const href = linkFrom(shop, shopAddress(shop.id, target.slug));
  const style = { color: arrowColour(block, shop) };
  return [element('a', { class: 'sp-arrow', href, 'aria-label': target.name, style }, wayArrow(drawing, block.direction))];
}

const HEADING_FROM = 40;

/** The largest words of a page are its title, other large ones its headings. */
export const titleOf = ({ page }: ShownShop): ShopBlock | undefined =>
  page.blocks.reduce<ShopBlock | undefined>(
    (title, block) => (block.type !== 'text' || block.parked || (title?.size ?? 0) >= (block.size ?? 0) ? title : block),
    undefined,
  );

function words<Made>({ element, block, shop }: Drawing<Made>): Content<Made> {
  const { text = '', motion, color, align, bold } = block;
  const look = `sp-say ${textLook(block)}${motion ? ` sp-motion-${motion}` : ''}`;
  const tag = titleOf(shop)?.id === block.id ? 'h1' : (block.size ?? 0) >= HEADING_FROM ? 'h2' : 'div';
  return [element(tag, { class: look, style: { color, 'text-align': align, 'font-weight': bold ? 700 : undefined } }, text)];
}

function scroller<Made>(drawing: Drawing<Made>): Content<Made> {
  const { block, shop } = drawing;
  const asked = block.products;
  const products = asked?.length ? asked.flatMap((slug) => shop.products.find((item) => item.slug === slug) ?? []) : shop.products;
  const items = products.filter(({ images }) => !!images[0]);
  const draw = (item: ShopProduct): Made => captioned(drawing, item, picture(drawing, item.images[0], { share: 0.2 }));
  return strip(drawing, items, { show: 5, name: 'Products', draw });
}

function carousel<Made>(drawing: Drawing<Made>): Content<Made> {
  const { element, block, shop, share } = drawing;
  const shown = shop.carousels.find(({ id }) => id === block.carousel);
  return [picture(drawing, shown?.picture, { share }), shown?.title ? element('span', { class: 'sp-caption' }, shown.title) : undefined];
}

function wall<Made>(drawing: Drawing<Made>): Content<Made> {
  const { element, block, isStill } = drawing;
  const { columns = 5 } = block;
  const table = wallTable(block, !isStill);
  const across = table[0]!.length;
  const style = { '--columns': columns, '--across': across, '--rows': table.length };
  const scrolls = across > columns && { tabindex: 0, role: 'group', 'aria-label': 'Documents' };
  return [
    element(
      'div',
      { class: 'sp-wall', style, ...scrolls },
      table.flat().map((id) => wallField(drawing, id)),
    ),
  ];
}

function reader<Made>(drawing: Drawing<Made>): Content<Made> {
  const { block, shop } = drawing;
  const shown = (block.files ?? []).flatMap((id) => shop.documents.find((one) => one.id === id) ?? []);
  return documentList(
    drawing,
    shown.map((file) => documentRow(drawing, file)),
  );
}

const DRAWN: Readonly<Record<BlockType, Draw>> = {
  product: ofItem((item, drawing) => {
    const { block, shop, share } = drawing;
    return [captioned(drawing, item, picture(drawing, item.images[0], { share, fit: block.fit }), linkFrom(shop, block.link))];
  }),
  picture: (drawing) => (holding(drawing.block) ? viewer(drawing) : itemPicture(drawing)),
  gallery: (drawing) => (holding(drawing.block) ? viewer(drawing) : itemGallery(drawing)),
  scroller,
  carousel,
  model: ofItem((item, drawing) => {
    const { element, block, shop, share } = drawing;
    const shown = picture(drawing, item.images[0], { share, fit: block.fit, alt: item.name });
    return [element('a', { class: 'sp-product', href: productAddress(shop.id, item) }, shown)];
  }),
  pricing: ofItem((item, drawing) => [
    drawing.element(
      'div',
      { class: 'sp-price' },
      drawing.element('strong', {}, item.name),
      drawing.element('span', {}, price(item)),
      toPress(drawing, 'Add to basket', toBasket(item), { room: 3 }),
    ),
  ]),
  documents: (drawing) => (walling(drawing.block) ? wall(drawing) : reading(drawing.block) ? reader(drawing) : itemDocuments(drawing)),
  text: words,
  button: (drawing) => [toPress(drawing, drawing.block.label || 'More', linkFrom(drawing.shop, drawing.block.link))],
  basket: ofItem((item, drawing) => [toPress(drawing, drawing.block.label || 'Basket', toBasket(item, drawing.block.variant))]),
  checkout: (drawing) => [toPress(drawing, drawing.block.label || 'Basket', CHECKOUT, { look: ' is-plain' })],
  nav: arrow,
};

/** Nothing where a visitor has nothing to see. */
export const blockContent = <Made>(drawing: Drawing<Made>): Made[] =>
  DRAWN[drawing.block.type](drawing).filter((part) => part !== undefined);
