// A block as the page being designed shows it: what visitors see of it, and what its keeper has to know besides.
import { h } from '#ui/h.ts';
import { config, LABEL, named } from '../config.ts';
import { browsing, pagePictures, previewOf, thumb } from '../pictures.ts';
import { galleryView } from '../rules/content.ts';
import { held, hiddenOn, holding, reading, type ShopBlock } from '../rules/record.ts';
import { arrowColour, blockContent, leadsTo, type Maker, type ShownShop, wayArrow } from '../rules/shown-block.ts';
import { coverOf, docOf, product, state } from '../working-record.ts';

/** Of pictures that all stand there at once. */
const MOST_STILL = 60;

type Part = HTMLElement | SVGElement;

const DRAWING = new Set(['svg', 'path']);
/** Nothing on a page that is being designed can be pressed, and its headings are none of the editor's. */
const PLAIN: Readonly<Record<string, string>> = { a: 'span', button: 'span', h1: 'div', h2: 'div' };

const make: Maker<Part> = {
  element(tag, { class: look, style = {}, viewBox, d } = {}, ...children) {
    const isDrawing = DRAWING.has(tag);
    const part = isDrawing ? document.createElementNS('http://www.w3.org/2000/svg', tag) : document.createElement(PLAIN[tag] ?? tag);
    for (const [name, value] of Object.entries({ class: look, viewBox, d })) if (value) part.setAttribute(name, String(value));
    for (const [name, value] of Object.entries(style)) part.style.setProperty(name, String(value ?? ''));
    for (const child of children.flat())
      if (child !== undefined && child !== false) part.append(child instanceof Node ? child : String(child));
    return part;
  },
  picture: (path, { share, fit }) =>
    pagePictures.take(browsing(path, share < 1 ? 320 : 640), {
      class: fit === 'contain' ? 'is-contain' : '',
      preview: () => previewOf(path),
    }),
  passing: (path) => pagePictures.take(browsing(path, 640)),
  cover: (file) => pagePictures.take(thumb(coverOf(file), 320)),
  isStill: true,
};

/** The shop as its keeper's preview shows it. */
const shownShop = (): ShownShop => ({
  ...config.seller,
  products: state.repository,
  carousels: state.carousels,
  documents: state.documents,
  pages: state.pages,
  live: new Set(),
  isDraft: true,
  slug: state.pageSlug,
  page: state.page,
});

/** An entrance is played only once, when it was just chosen; what moves on does so here, too. */
const movesNow = ({ id, motion }: ShopBlock): boolean => !!motion && (!config.entrances.includes(motion) || state.playing === id);

function visitorsPart(block: ShopBlock): Part[] {
  const shown: ShopBlock = { ...block, motion: movesNow(block) ? block.motion : undefined };
  if (block.scroll === 'none') shown.pictures = block.pictures?.slice(0, MOST_STILL);
  const parts = blockContent({ ...make, block: shown, shop: shownShop(), share: 1 });
  if (shown.motion) parts[0]?.classList.add('is-shown');
  return parts;
}

const WITHOUT: Partial<Record<ShopBlock['type'], string>> = {
  gallery: 'No pictures',
  scroller: 'No products with pictures',
  documents: 'No documents',
};

/** Stands where visitors see nothing yet. */
function missing(block: ShopBlock): Part {
  const { type, label } = block;
  if (type === 'nav') {
    const style = { color: arrowColour(block, shownShop()) };
    return make.element('span', { class: 'sp-arrow pe-nowhere', style }, wayArrow(make, block.direction));
  }
  const hasItsOwn = type === 'scroller' || !!product(block.product);
  const ask = reading(block) ? 'Tick documents in the repository' : type === 'picture' ? 'Tick a picture' : 'Tick pictures';
  const words = holding(block) || reading(block) ? ask : (hasItsOwn && WITHOUT[type]) || label || LABEL[type];
  return h('span', { class: 'pe-none' }, words);
}

/** What the block holds and does beyond what is seen of it here. */
function more(block: ShopBlock): string {
  const item = product(block.product);
  if (block.type === 'model' && item) return item.model ? '3D' : 'No 3D model yet';
  if (block.type !== 'gallery') return '';
  if (!holding(block)) return item && item.images.length > 1 ? `1 / ${item.images.length}` : '';
  const count = held(block).length;
  if (block.style === 'carousel') return count > 0 ? `Carousel · ${count}` : '';
  const { show, hasMore } = galleryView(block);
  return hasMore ? `${show > 1 ? `1–${show}` : 1} / ${count}${block.scroll === 'auto' ? ' · by itself' : ''}` : '';
}

function tooltip(block: ShopBlock): string {
  if (block.type !== 'nav') return named(block);
  const target = leadsTo(block, shownShop());
  return `${named(block)} · ${target ? `to ${target.name}` : 'Extra page: no arrows'}`;
}

/** The block's node with what it holds. Where it stands is not its own business. */
export function blockNode(block: ShopBlock): HTMLElement {
  const { screen } = state;
  const isHidden = hiddenOn(block, screen);
  const parts = visitorsPart(block);
  const node = h(
    'div',
    {
      class: `pe-block sp-block is-${block.type}${isHidden ? ' is-off' : ''}`,
      dataset: { id: block.id },
      title: tooltip(block),
      role: 'option',
      'aria-selected': 'false',
      tabindex: 0,
    },
    isHidden && h('span', { class: 'pe-off' }, `Not on the ${screen}`),
    ...(parts.length > 0 ? parts : [missing(block)]),
    more(block) && h('span', { class: 'pe-count' }, more(block)),
  );
  if (block.type === 'text') node.style.setProperty('--s', String((screen && block[screen]?.size) || block.size || 0));
  return node;
}

/** Everything that the node's content depends on: while this stays the same, so does the node. */
export function contentMark(block: ShopBlock): string {
  const { x: _x, y: _y, w, h: high, z: _z, background: _background, phone: _phone, tablet: _tablet, link: _link, ...own } = block;
  const { screen } = state;
  const seen: unknown[] = [own, hiddenOn(block, screen) && screen];
  if (block.type === 'text') seen.push(screen && block[screen]?.size, state.playing === block.id);
  if (block.style === 'carousel') seen.push(w, high);
  if (block.type === 'nav') seen.push(leadsTo(block, shownShop()), arrowColour(block, shownShop()));
  if (block.type === 'carousel') seen.push(state.carousels);
  if (block.type === 'scroller') {
    const shown = block.products?.length ? block.products.map(product) : state.repository;
    seen.push(shown.map((item) => item && [item.name, item.price, item.currency, item.images[0]]));
  }
  if (block.product) seen.push(product(block.product));
  if (block.files) seen.push(block.files.map(docOf));
  return JSON.stringify(seen);
}
