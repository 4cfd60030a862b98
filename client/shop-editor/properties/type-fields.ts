// The fields that a block of each type has of its own.
import { h } from '#ui/h.ts';
import { arrange } from '../canvas/arrangement.ts';
import { config } from '../config.ts';
import { hub } from '../hub.ts';
import { browsing, panelPictures } from '../pictures.ts';
import { type BlockType, geo, held, holding, reading } from '../rules/record.ts';
import { keepEarlier } from '../saving/earlier.ts';
import { changed } from '../saving/saving.ts';
import { product, state } from '../working-record.ts';
import { documentFields } from './document-fields.ts';
import { looks } from './looks-chooser.ts';
import {
  actionButton,
  asNumber,
  type BlockOf,
  bound,
  choice,
  colour,
  field,
  group,
  numberInput,
  type PanelChoices,
  type PanelRow,
  tickBox,
  upTo,
  wordsInput,
} from './panel-fields.ts';

const row = (key: string, draw: () => HTMLElement, mark?: unknown): PanelRow => ({ key, mark, draw });

const FITS: PanelChoices = [
  ['cover', 'Fill'],
  ['contain', 'Whole'],
];
const pictureFit = (of: BlockOf): PanelRow => row('fit', () => field('Picture fit', choice(of, 'fit', FITS, 'cover')));

function heldPictures(of: BlockOf): HTMLElement {
  const pictures = held(of());
  const shown = pictures.map((path) =>
    h(
      'span',
      { class: 'pe-held' },
      panelPictures.take(browsing(path, 160)),
      h('button', { type: 'button', title: 'Take out', 'aria-label': 'Take out', onclick: () => hub.tick?.(of(), path, false) }, '×'),
    ),
  );
  const label = of().type === 'picture' ? 'Picture' : `Pictures · ${pictures.length}`;
  return group(label, shown.length > 0 ? h('div', { class: 'pe-thumbs' }, shown) : h('span', { class: 'quiet' }, 'No images'));
}

/** The first picture moves behind the whole page. */
function toBackground(of: BlockOf): void {
  const block = of();
  keepEarlier();
  state.page.backdrop = held(block)[0];
  state.page.blocks = state.page.blocks.filter((other) => other !== block);
  state.selected = '';
  changed();
}

function viewerFields(of: BlockOf): PanelRow[] {
  const block = of();
  const isGallery = block.type === 'gallery';
  const isRow = isGallery && block.style !== 'carousel';
  const atATime = () =>
    h(
      'div',
      { class: 'pe-two' },
      field('At a time', choice(of, 'show', upTo(config.atATime), 1, { read: asNumber })),
      field('Scroll', choice(of, 'scroll', config.scrolls, 'hand')),
    );
  const styles: PanelChoices = [
    ['row', 'Row'],
    ['carousel', 'Carousel'],
  ];
  return [
    row('held', () => heldPictures(of), held(block)),
    ...(isRow ? [row('at a time', atATime)] : []),
    ...(isGallery ? [row('style', () => field('Style', choice(of, 'style', styles, 'row')))] : []),
    row('large', () => tickBox(of, 'large', 'Opens large')),
    row('plain', () => tickBox(of, 'plain', 'Decoration')),
    ...(held(block).length > 0 ? [row('to background', () => actionButton('Page background', () => toBackground(of)))] : []),
    ...(isGallery && !isRow ? [] : [pictureFit(of)]),
  ];
}

function productFields(of: BlockOf): PanelRow[] {
  const block = of();
  const items: PanelChoices = [['', 'None yet'], ...state.repository.map(({ slug, name }) => [slug, name] as const)];
  const item = product(block.product);
  const rows = [row('product', () => field('Product', choice(of, 'product', items)), items)];
  if (block.type === 'basket' && item && item.variants.length > 0) {
    if (!item.variants.some(({ id }) => id === block.variant)) {
      // As the live page takes it.
      block.variant = (item.variants.find(({ available }) => available) ?? item.variants[0]!).id;
    }
    const variants = item.variants.map(({ id, name }) => [id, name] as const);
    rows.push(row('variant', () => field('Variant', choice(of, 'variant', variants)), variants));
  }
  if (block.type === 'picture' && item) {
    const numbers = item.images.map((_, index) => [String(index), `No. ${index + 1}`] as const);
    rows.push(row('image', () => field('Picture', choice(of, 'image', numbers, 0, { read: asNumber })), numbers.length));
  }
  if (['product', 'picture', 'gallery'].includes(block.type) && block.style !== 'carousel') rows.push(pictureFit(of));
  return rows;
}

function scrolledProducts(of: BlockOf): HTMLElement {
  const boxes = state.repository.map(({ slug, name }) => {
    const box = h('input', { type: 'checkbox' });
    bound(box, () => {
      box.checked = !!of().products?.includes(slug);
    });
    box.addEventListener('change', () => {
      const others = (of().products ?? []).filter((one) => one !== slug);
      of().products = box.checked ? [...others, slug] : others;
      changed();
    });
    return h('label', { class: 'tick' }, box, name);
  });
  return group('Products (none: all)', ...boxes);
}

const ALIGNS: PanelChoices = [
  ['left', 'Left'],
  ['center', 'Centre'],
  ['right', 'Right'],
];

function textFields(of: BlockOf): PanelRow[] {
  const { screen } = state;
  // On a phone or tablet the letters have a size of their own.
  const sized = (): { size?: number } => (screen ? geo(of(), screen) : of());
  return [
    row('text', () => field('Text', wordsInput(of, 'text', { rows: 3, maxlength: 2000 }))),
    row('size', () =>
      h(
        'div',
        { class: 'pe-two' },
        field('Size', numberInput(sized, 'size', { min: 1, before: arrange })),
        field('Align', choice(of, 'align', ALIGNS, 'left')),
      ),
    ),
    row('colour', () => group('Colour', colour(of, 'color', 'Colour'))),
    row('bold', () => tickBox(of, 'bold', 'Bold')),
    row('font', () => looks(of, 'font', 'Letters', config.fonts)),
    row('art', () => looks(of, 'art', 'Art', config.arts)),
    row('motion', () => looks(of, 'motion', 'Animation', config.motions)),
  ];
}

const WAYS: PanelChoices = [
  ['forward', 'Forward: the next page'],
  ['back', 'Back: the page before'],
];

const carouselRow = (of: BlockOf): PanelRow => {
  const shown = state.carousels.map(({ id, title }, index) => [id, title || `Carousel ${index + 1}`] as const);
  return row('carousel', () => field('Carousel', choice(of, 'carousel', [['', 'None yet'], ...shown])), shown);
};
const label = (of: BlockOf): PanelRow => row('label', () => field('Label', wordsInput(of, 'label', { maxlength: 60 })));

/** What the panel asks of each kind of block. */
const FIELDS: Readonly<Record<BlockType, (of: BlockOf) => PanelRow[]>> = {
  product: productFields,
  picture: (of) => (holding(of()) ? viewerFields(of) : productFields(of)),
  gallery: (of) => (holding(of()) ? viewerFields(of) : productFields(of)),
  scroller: (of) => [
    row(
      'products',
      () => scrolledProducts(of),
      state.repository.map(({ slug, name }) => [slug, name]),
    ),
  ],
  carousel: (of) => [carouselRow(of)],
  model: productFields,
  pricing: productFields,
  documents: (of) => (reading(of()) ? documentFields(of) : productFields(of)),
  text: textFields,
  button: (of) => [label(of)],
  basket: (of) => [...productFields(of), label(of)],
  checkout: (of) => [label(of)],
  nav: (of) => [
    row('direction', () => field('Leads', choice(of, 'direction', WAYS, 'forward'))),
    row('colour', () => group('Colour', colour(of, 'color', 'Colour'))),
  ],
};

export const typeFields = (of: BlockOf): PanelRow[] => FIELDS[of().type](of);
