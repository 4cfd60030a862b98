// A block as the page being designed shows it: as close to the live page as can be drawn here.
import { h } from '#ui/h.ts';
import { config, LABEL, named } from '../config.ts';
import { browsing, pagePictures, previewOf, thumb } from '../pictures.ts';
import type { ShopProduct } from '../rules/answers.ts';
import { arrowTarget, carouselLoop, galleryView, price, textLook, WAY_PATHS, wallTable } from '../rules/content.ts';
import { darkColour } from '../rules/geometry.ts';
import { type BlockType, geo, held, hiddenOn, holding, reading, type ShopBlock, walling } from '../rules/record.ts';
import { coverOf, docOf, product, state } from '../working-record.ts';

type Content = (HTMLElement | SVGElement | undefined)[];

const MOST_SCROLLED = 12;
const MOST_STILL = 60;

const note = (text: string): HTMLElement => h('span', { class: 'pe-label pe-none' }, text);
const fitClass = ({ fit }: ShopBlock): string => (fit === 'contain' ? 'is-contain' : '');

const picture = (block: ShopBlock, path: string | undefined): HTMLElement | undefined =>
  path ? pagePictures.take(browsing(path, 640), { class: fitClass(block), preview: () => previewOf(path) }) : undefined;

const count = (text: string): HTMLElement => h('span', { class: 'pe-count' }, text);
const arrows = (): HTMLElement => h('span', { class: 'pe-arrows', 'aria-hidden': 'true' }, h('i', {}, '‹'), h('i', {}, '›'));

function withVariables(element: HTMLElement, variables: Record<string, string | number>): HTMLElement {
  for (const [name, value] of Object.entries(variables)) element.style.setProperty(name, String(value));
  return element;
}

function viewer(block: ShopBlock): Content {
  const pictures = held(block);
  if (pictures.length === 0) return [note(block.type === 'picture' ? 'Tick a picture' : 'Tick pictures')];
  if (block.type === 'picture') return [picture(block, pictures[0])];
  if (block.style === 'carousel') {
    const { w, h: high } = geo(block, state.screen);
    const loop = carouselLoop(pictures, { w: block.full && !state.screen ? config.width : w, h: high });
    const row = h(
      'div',
      { class: 'pe-run-row' },
      [...loop.pictures, ...loop.pictures].map((path) => pagePictures.take(browsing(path, 640))),
    );
    return [withVariables(h('div', { class: 'pe-run' }, row), { '--pe-run': `${loop.seconds}s` }), count(`Carousel · ${pictures.length}`)];
  }
  const { show, isStill, hasMore, count: all } = galleryView(block);
  const shown = pictures.slice(0, isStill ? MOST_STILL : show);
  const width = isStill || show > 1 ? 320 : 640;
  const row = h(
    'div',
    { class: `pe-view${isStill ? ' is-grid' : ''}` },
    shown.map((path) => pagePictures.take(browsing(path, width), { class: fitClass(block), preview: () => previewOf(path) })),
  );
  withVariables(row, { '--pe-show': show, ...(isStill && { '--pe-rows': Math.ceil(shown.length / show) }) });
  if (!hasMore) return [row];
  const place = show > 1 ? `1–${show} / ${all}` : `1 / ${all}`;
  return [row, arrows(), count(place + (block.scroll === 'auto' ? ' · by itself' : ''))];
}

function wallField(id: string | undefined, view: string | undefined): HTMLElement {
  if (!id) return h('span', { class: 'pe-wall-field is-empty' });
  const file = docOf(id);
  const name = file?.name ?? 'Document';
  if (view === 'names') return h('span', { class: 'pe-wall-field is-name' }, name);
  const cover = file && coverOf(file);
  return h(
    'span',
    { class: 'pe-wall-field' },
    cover ? pagePictures.take(thumb(cover, 320)) : h('span', { class: 'pe-wall-sheet' }, file?.pdf ? 'PDF' : '…'),
    h('small', {}, name),
  );
}

function wall(block: ShopBlock): Content {
  const table = wallTable(block);
  const fields = table.flat().map((id) => wallField(id, block.view));
  return [withVariables(h('div', { class: 'pe-wall' }, fields), { '--pe-cols': block.columns ?? 5, '--pe-rows': table.length })];
}

const listed = (names: string[], otherwise: string): HTMLElement =>
  names.length > 0
    ? h(
        'ul',
        { class: 'pe-docs' },
        names.map((name) => h('li', {}, name)),
      )
    : note(otherwise);

function text(block: ShopBlock): Content {
  const { motion } = block;
  const moves = !!motion && (!config.entrances.includes(motion) || state.playing === block.id);
  const say = h('div', { class: `pe-say ${textLook(block)}${moves ? ` sp-motion-${motion} is-shown` : ''}` }, block.text ?? '');
  const size = (state.screen && block[state.screen]?.size) || block.size || 0;
  withVariables(say, { '--pe-size': size });
  say.style.color = block.color ?? '';
  say.style.textAlign = block.align ?? '';
  say.style.fontWeight = block.bold ? '700' : '400';
  return [say];
}

const SVG = 'http://www.w3.org/2000/svg';

/** The drawing of a page arrow. */
function wayArrow(direction: ShopBlock['direction']): SVGSVGElement {
  const drawing = document.createElementNS(SVG, 'svg');
  drawing.setAttribute('class', `sp-way${direction === 'back' ? ' is-back' : ''}`);
  drawing.setAttribute('viewBox', '0 0 120 60');
  drawing.setAttribute('aria-hidden', 'true');
  for (const path of WAY_PATHS) {
    const chevron = document.createElementNS(SVG, 'path');
    chevron.setAttribute('d', path);
    drawing.append(chevron);
  }
  return drawing;
}

const arrowLeadsTo = (block: ShopBlock) => arrowTarget(block.direction, state.pageSlug, state.pages);
const arrowColour = ({ color }: ShopBlock): string =>
  color || (state.page.backdrop || darkColour(state.page.background) ? '#ffffff' : '#1d1d1f');

function arrow(block: ShopBlock): Content {
  const way = h('span', { class: `pe-way${arrowLeadsTo(block) ? '' : ' is-none'}` }, wayArrow(block.direction));
  way.style.color = arrowColour(block);
  return [way];
}

/** What a block shows that has nothing to show yet. */
const labelled = ({ type, label }: ShopBlock): Content => {
  const isAction = type === 'button' || type === 'basket';
  return [h('span', { class: `pe-label${isAction ? ' pe-act' : ''}` }, label || LABEL[type])];
};

/** For a block that shows one of the shop's products. */
const ofItem =
  (draw: (item: ShopProduct, block: ShopBlock) => Content) =>
  (block: ShopBlock): Content => {
    const item = product(block.product);
    return item ? draw(item, block) : labelled(block);
  };

const itemPicture = ofItem(({ images }, block) => [picture(block, images[Math.min(block.image ?? 0, images.length - 1)])]);
const itemGallery = ofItem(({ images }, block) =>
  images.length > 0
    ? [picture(block, images[0]), ...(images.length > 1 ? [arrows(), count(`1 / ${images.length}`)] : [])]
    : [note('No pictures')],
);
const itemDocuments = ofItem((item) => [listed(item.documents, 'No documents')]);

function reader({ files = [] }: ShopBlock): Content {
  const names = files.map((id) => docOf(id)?.name ?? 'Document');
  return [listed(names, 'Tick documents in the repository')];
}

function scroller({ products = [] }: ShopBlock): Content {
  const asked = products.length > 0 ? products.map(product) : state.repository;
  const shown = asked.flatMap((item) => item?.images[0] ?? []).slice(0, MOST_SCROLLED);
  if (shown.length === 0) return [note('No products with pictures')];
  return [
    h(
      'div',
      { class: 'pe-row-preview' },
      shown.map((path) => pagePictures.take(browsing(path, 320))),
    ),
  ];
}

function carousel(block: ShopBlock): Content {
  const shown = state.carousels.find(({ id }) => id === block.carousel);
  return [
    shown?.picture ? pagePictures.take(browsing(shown.picture, 640)) : note(shown?.title || 'Carousel'),
    shown?.title ? h('span', { class: 'pe-cap' }, shown.title) : undefined,
  ];
}

const DRAWN: Readonly<Record<BlockType, (block: ShopBlock) => Content>> = {
  product: ofItem((item, block) => [
    picture(block, item.images[0]),
    h('span', { class: 'pe-cap' }, h('strong', {}, item.name), price(item)),
  ]),
  picture: (block) => (holding(block) ? viewer(block) : itemPicture(block)),
  gallery: (block) => (holding(block) ? viewer(block) : itemGallery(block)),
  scroller,
  carousel,
  model: ofItem(({ images, model }, block) =>
    model ? [picture(block, images[0]), h('span', { class: 'pe-badge' }, '3D')] : [note('No 3D model yet')],
  ),
  pricing: ofItem((item) => [
    h(
      'div',
      { class: 'pe-price' },
      h('strong', {}, item.name),
      h('span', {}, price(item)),
      h('span', { class: 'pe-act pe-mini' }, 'Add to basket'),
    ),
  ]),
  documents: (block) => (walling(block) ? wall(block) : reading(block) ? reader(block) : itemDocuments(block)),
  text,
  button: labelled,
  basket: labelled,
  checkout: labelled,
  nav: arrow,
};

function tooltip(block: ShopBlock): string {
  if (block.type !== 'nav') return named(block);
  const target = arrowLeadsTo(block);
  return `${named(block)} · ${target ? `to ${target.name}` : 'Extra page: no arrows'}`;
}

/** The block's node with what it holds. Where it stands is not its own business. */
export function blockNode(block: ShopBlock): HTMLElement {
  const { screen } = state;
  const isHidden = hiddenOn(block, screen);
  return h(
    'div',
    {
      class: `pe-block is-${block.type}${isHidden ? ' is-off' : ''}`,
      dataset: { id: block.id },
      title: tooltip(block),
      role: 'option',
      'aria-selected': 'false',
      tabindex: 0,
    },
    isHidden && h('span', { class: 'pe-off' }, `Not on the ${screen}`),
    ...DRAWN[block.type](block).map((part) => part ?? false),
  );
}

/** Everything that the node's content depends on: while this stays the same, so does the node. */
export function contentMark(block: ShopBlock): string {
  const { x: _x, y: _y, w: _w, h: _h, z: _z, background: _background, phone: _phone, tablet: _tablet, link: _link, ...own } = block;
  const { screen } = state;
  const seen: unknown[] = [own, hiddenOn(block, screen) && screen];
  if (block.type === 'text') seen.push(screen && block[screen]?.size, state.playing === block.id);
  if (block.style === 'carousel') seen.push(geo(block, screen).w, geo(block, screen).h, screen);
  if (block.type === 'nav') seen.push(arrowLeadsTo(block), arrowColour(block));
  if (block.type === 'carousel') seen.push(state.carousels);
  if (block.type === 'scroller')
    seen.push((block.products?.length ? block.products.map(product) : state.repository).map((item) => item?.images[0]));
  if (block.product) seen.push(product(block.product));
  if (block.files) seen.push(block.files.map(docOf));
  return JSON.stringify(seen);
}
