// What each block of a live page holds.
import type { RepositoryDocument, ShopCarousel, ShopPageEntry, ShopProduct } from '#shop-editor/rules/answers.ts';
import {
  arrowTarget,
  carouselLoop,
  galleryView,
  ownPicture,
  price,
  safeLink,
  shopAddress,
  textLook,
  WAY_PATHS,
  wallTable,
} from '#shop-editor/rules/content.ts';
import { darkColour } from '#shop-editor/rules/geometry.ts';
import { type BlockType, held, holding, reading, type ShopBlock, type ShopPageDraft, walling } from '#shop-editor/rules/record.ts';
import { SCREEN_WIDTH } from '#shop-editor/rules/screen-rule.ts';
import { element, type Markup, style } from './element.ts';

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

type Content = (Markup | undefined)[];

const WIDTHS = [320, 640, 1280, 1920, 2560];
const CART = '/marketplace/shop/cart';
const CHECKOUT = '/marketplace/shop/checkout';

const documentPath = (shop: string, id: string): string =>
  `/marketplace/shop/asset/${encodeURIComponent(shop)}/documents/${encodeURIComponent(id)}.pdf`;

/** Where a seller's link leads from this page. */
export function linkFrom({ id, isDraft }: ShownShop, written: string): string {
  const link = safeLink(written);
  const front = shopAddress(id);
  return isDraft && (link === front || link.startsWith(`${front}/page/`)) && !/[?#]/.test(link) ? `${link}?preview=draft` : link;
}

interface PictureLook {
  /** How much of the page's width it takes, from 0 to 1. */
  share: number;
  /** How much wider than a phone the whole picture is there, of which it may show a part. */
  onPhone?: number;
  alt?: string;
  fit?: string;
  /** Opens the picture by itself. */
  large?: boolean;
}

function picture(address: string | undefined, { share, onPhone = 1, alt = '', fit, large }: PictureLook): Markup | undefined {
  const path = ownPicture(address);
  if (!path) return undefined;
  const drawn = element('img', {
    src: `${path}?w=1280`,
    srcset: WIDTHS.map((width) => `${path}?w=${width} ${width}w`).join(', '),
    sizes: `(max-width: 540px) ${Math.ceil(onPhone * 100)}vw, ${Math.ceil(Math.min(1, share) * 100)}vw`,
    alt,
    loading: 'lazy',
    decoding: 'async',
    class: fit === 'contain' && 'is-contain',
  });
  return large ? largeButton(path, drawn, alt) : drawn;
}

const largeButton = (path: string, drawn: Markup, name = '', tabindex?: number): Markup =>
  element(
    'button',
    { class: 'sp-large', type: 'button', 'data-large': path, 'aria-label': name || 'Open the picture large', tabindex },
    drawn,
  );

const strip = (pictures: Content, { show = 1, byItself = false, name }: { show?: number; byItself?: boolean; name: string }): Markup =>
  element(
    'div',
    { class: 'sp-strip', 'data-by-itself': byItself, style: style({ '--show': show }) },
    element('div', { class: 'sp-row', tabindex: 0, role: 'group', 'aria-label': name }, pictures),
    pictures.length > show &&
      element('button', { class: 'sp-step is-before', type: 'button', 'data-step': -1, 'aria-label': 'Before' }, '‹'),
    pictures.length > show && element('button', { class: 'sp-step', type: 'button', 'data-step': 1, 'aria-label': 'Next' }, '›'),
  );

const WIDEST_ON_PHONE = 2;

/** A wide picture that fills a phone's first screen is cut at its sides, and would be blurred at the phone's own width. */
const phoneShare = ({ w, h, phone }: ShopBlock): number =>
  phone ? Math.min(WIDEST_ON_PHONE, Math.max(1, (phone.h * w) / h / SCREEN_WIDTH.phone)) : 1;

function viewer(block: ShopBlock, share: number): Content {
  const pictures = held(block);
  if (pictures.length === 0) return [];
  const { fit, large } = block;
  if (block.type === 'picture') return [picture(pictures[0], { share, onPhone: phoneShare(block), fit, large })];
  if (block.style === 'carousel') {
    const loop = carouselLoop(pictures, block);
    const row = [...loop.pictures, ...loop.pictures].filter(ownPicture).map((path, place) => {
      const shown = element('img', { src: `${path}?w=640`, alt: '', loading: 'lazy' });
      // The same pictures come round again: the keyboard meets each of them once.
      return large ? largeButton(path, shown, '', place < pictures.length ? undefined : -1) : shown;
    });
    return [element('div', { class: 'sp-run', style: style({ '--run': `${loop.seconds}s` }) }, element('div', {}, row))];
  }
  const { show, isStill, count } = galleryView(block);
  const all = pictures.map((path) => picture(path, { share: share / show, fit, large }));
  if (isStill) {
    const rows = { '--show': show, '--rows': Math.ceil(count / show), '--phone-show': show === 1 ? 1 : 2 };
    return [element('div', { class: 'sp-grid', style: style(rows) }, all)];
  }
  return [strip(all, { show, byItself: block.scroll === 'auto', name: 'Pictures' })];
}

export const productAddress = (shop: string, { slug }: ShopProduct): string => `${shopAddress(shop)}/${encodeURIComponent(slug)}`;

/** A PDF opens over the page and all else beside it, unless it is a download, which the seller has to allow. */
function toRead(path: string, file: RepositoryDocument, download = false): Record<string, string | boolean> {
  if (file.pdf) return { href: path, 'data-document': file.name, 'data-may-download': download };
  return file.excerpt || !download ? { href: `${path}?read=1`, target: '_blank' } : { href: path, download: file.name };
}

const downloadLink = (path: string, { name }: RepositoryDocument): Markup =>
  element('a', { class: 'sp-download', href: path, download: name, 'aria-label': `Download ${name}` }, '↓');

function documentRow({ id }: ShownShop, file: RepositoryDocument, download = false): Markup {
  const path = documentPath(id, file.id);
  return element('li', {}, element('a', toRead(path, file, download), file.name), download && downloadLink(path, file));
}

function wallField(shop: ShownShop, id: string | undefined, { view, download }: ShopBlock): Markup {
  const file = shop.documents.find((one) => one.id === id);
  if (!file) return element('span', { class: 'sp-field is-empty' });
  const path = documentPath(shop.id, file.id);
  const isName = view === 'names';
  const look = file.cover
    ? element('img', { src: `${path}/cover?w=320&v=${encodeURIComponent(file.cover)}`, alt: '', loading: 'lazy' })
    : element('span', { class: 'sp-sheet' }, file.pdf ? 'PDF' : '…');
  return element(
    'span',
    { class: 'sp-field' },
    element(
      'a',
      { class: `sp-hung${isName ? ' is-name' : ''}`, ...toRead(path, file, download) },
      isName ? file.name : [look, element('small', {}, file.name)],
    ),
    download && downloadLink(path, file),
  );
}

type Draw = (block: ShopBlock, shop: ShownShop, share: number) => Content;

/** For a block that shows one of the shop's products; without it there is nothing to see. */
const ofItem =
  (draw: (item: ShopProduct, block: ShopBlock, shop: ShownShop, share: number) => Content): Draw =>
  (block, shop, share) => {
    const item = shop.products.find(({ slug }) => slug === block.product);
    return item ? draw(item, block, shop, share) : [];
  };

const itemPicture = ofItem(({ images, name }, { image = 0, fit, large }, _, share) => [
  picture(images[Math.min(image, images.length - 1)], { share, fit, large, alt: name }),
]);
const itemGallery = ofItem(({ images, name }, { fit, large }, _, share) => [
  strip(
    images.map((path) => picture(path, { share, fit, large, alt: name })),
    { name },
  ),
]);
const itemDocuments = ofItem(({ documents }) => [
  element(
    'ul',
    { class: 'sp-documents' },
    documents.map((title) => element('li', {}, title)),
  ),
]);

const captioned = (shop: string, item: ShopProduct, shown: Markup | undefined, href = ''): Markup =>
  element(
    'a',
    { class: 'sp-product', href: href || productAddress(shop, item) },
    shown,
    element('span', { class: 'sp-caption' }, element('strong', {}, item.name), price(item)),
  );

const toBasket = ({ slug }: ShopProduct, variant?: string): string =>
  `${CART}?product=${encodeURIComponent(slug)}${variant ? `&variant=${encodeURIComponent(variant)}` : ''}`;

function arrow(block: ShopBlock, shop: ShownShop): Content {
  const { id, slug, pages, page, live, isDraft } = shop;
  const target = arrowTarget(block.direction, slug, pages, (other) => isDraft || live.has(other));
  const colour = block.color || (page.backdrop || darkColour(page.background) ? '#ffffff' : '#1d1d1f');
  const drawing = element(
    'svg',
    { class: `sp-way${block.direction === 'back' ? ' is-back' : ''}`, viewBox: '0 0 120 60', 'aria-hidden': 'true' },
    WAY_PATHS.map((d) => element('path', { d })),
  );
  if (!target) return [];
  return [
    element(
      'a',
      { class: 'sp-arrow', href: linkFrom(shop, shopAddress(id, target.slug)), 'aria-label': target.name, style: style({ color: colour }) },
      drawing,
    ),
  ];
}

const HEADING_FROM = 40;

/** The largest words of a page are its title, other large ones its headings. */
export const titleOf = ({ page }: ShownShop): ShopBlock | undefined =>
  page.blocks.reduce<ShopBlock | undefined>(
    (title, block) => (block.type !== 'text' || block.parked || (title?.size ?? 0) >= (block.size ?? 0) ? title : block),
    undefined,
  );

function words(block: ShopBlock, shop: ShownShop): Content {
  const { text = '', motion, color, align, bold } = block;
  const look = `sp-say ${textLook(block)}${motion ? ` sp-motion-${motion}` : ''}`;
  const tag = titleOf(shop)?.id === block.id ? 'h1' : (block.size ?? 0) >= HEADING_FROM ? 'h2' : 'div';
  return [element(tag, { class: look, style: style({ color, 'text-align': align, 'font-weight': bold ? 700 : undefined }) }, text)];
}

function scroller({ products: asked }: ShopBlock, shop: ShownShop): Content {
  const products = asked?.length ? asked.flatMap((slug) => shop.products.find((item) => item.slug === slug) ?? []) : shop.products;
  const items = products.filter(({ images }) => !!images[0]);
  return [
    strip(
      items.map((item) => captioned(shop.id, item, picture(item.images[0], { share: 0.2 }))),
      { show: 5, name: 'Products' },
    ),
  ];
}

function carousel(block: ShopBlock, { carousels }: ShownShop, share: number): Content {
  const shown = carousels.find(({ id }) => id === block.carousel);
  return [picture(shown?.picture, { share }), shown?.title ? element('span', { class: 'sp-caption' }, shown.title) : undefined];
}

function wall(block: ShopBlock, shop: ShownShop): Content {
  const table = wallTable(block);
  const size = style({ '--columns': block.columns ?? 5, '--rows': table.length });
  const fields = table.flat().map((id) => wallField(shop, id, block));
  return [element('div', { class: 'sp-wall', style: size }, fields)];
}

function reader({ files = [], download }: ShopBlock, shop: ShownShop): Content {
  const shown = files.flatMap((id) => shop.documents.find((one) => one.id === id) ?? []);
  return [
    element(
      'ul',
      { class: 'sp-documents' },
      shown.map((file) => documentRow(shop, file, download)),
    ),
  ];
}

const DRAWN: Readonly<Record<BlockType, Draw>> = {
  product: ofItem((item, { link, fit }, shop, share) => [
    captioned(shop.id, item, picture(item.images[0], { share, fit }), linkFrom(shop, link)),
  ]),
  picture: (block, shop, share) => (holding(block) ? viewer(block, share) : itemPicture(block, shop, share)),
  gallery: (block, shop, share) => (holding(block) ? viewer(block, share) : itemGallery(block, shop, share)),
  scroller,
  carousel,
  model: ofItem((item, { fit }, { id }, share) => [
    element('a', { class: 'sp-product', href: productAddress(id, item) }, picture(item.images[0], { share, fit, alt: item.name })),
  ]),
  pricing: ofItem((item) => [
    element(
      'div',
      { class: 'sp-price' },
      element('strong', {}, item.name),
      element('span', {}, price(item)),
      element('a', { class: 'sp-act', href: toBasket(item) }, 'Add to basket'),
    ),
  ]),
  documents: (block, shop, share) =>
    walling(block) ? wall(block, shop) : reading(block) ? reader(block, shop) : itemDocuments(block, shop, share),
  text: words,
  button: ({ link, label }, shop) => [element('a', { class: 'sp-act', href: linkFrom(shop, link) }, label || 'More')],
  basket: ofItem((item, { variant, label }) => [element('a', { class: 'sp-act', href: toBasket(item, variant) }, label || 'Basket')]),
  checkout: ({ label }) => [element('a', { class: 'sp-act is-plain', href: CHECKOUT }, label || 'Basket')],
  nav: arrow,
};

export const blockContent: Draw = (block, shop, share) => DRAWN[block.type](block, shop, share);
