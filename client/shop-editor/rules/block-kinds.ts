// What a shop's page is made of: one entry for each kind of block. The editor, the server and the visitors' page read it here; how a kind is
// drawn, and what its panel asks for, stands beside each of them under the same name.
import type { IconName } from '#ui/icon-names.ts';
import type { RoraZaderodConfig } from './answers.ts';
import { shopAddress } from './content.ts';
import type { BlockType, Box, ShopBlock } from './record.ts';

type Common = keyof Box | 'id' | 'type' | 'z' | 'full' | 'background' | 'link' | 'parked' | 'plain' | 'phone' | 'tablet';
type OwnField = Exclude<keyof ShopBlock, Common>;

/** What a field can hold: a list names its only values, `most` a number from 1 on. */
export type FieldShape =
  | 'word'
  | 'words'
  | 'address'
  | 'colour'
  | 'number'
  | 'flag'
  | 'list of words'
  | 'list of addresses'
  | readonly string[]
  | { most: number };

/** The largest table that documents hang in. */
export const WALL = { columns: 10, rows: 20 };

export const FIELD_SHAPES: Readonly<Record<OwnField, FieldShape>> = {
  src: 'address',
  product: 'word',
  image: 'number',
  fit: ['cover', 'contain'],
  large: 'flag',
  pictures: 'list of addresses',
  show: 'number',
  scroll: 'word',
  style: 'word',
  variant: 'word',
  label: 'word',
  products: 'list of words',
  carousel: 'word',
  files: 'list of words',
  download: 'flag',
  columns: { most: WALL.columns },
  rows: { most: WALL.rows },
  view: 'word',
  folder: 'word',
  text: 'words',
  size: 'number',
  color: 'colour',
  align: ['left', 'center', 'right'],
  bold: 'flag',
  font: 'word',
  art: 'word',
  motion: 'word',
  direction: ['forward', 'back'],
};

interface Tool {
  label: string;
  icon: IconName;
  w: number;
  h: number;
  /** What the block holds from the start; `from` is the picture or document that it was made of. */
  own?(from: string, seller: RoraZaderodConfig['seller']): Partial<ShopBlock>;
}

interface BlockKind {
  label: string;
  /** What it holds besides the fields of every block. */
  fields: readonly OwnField[];
  /** The tools that make one, in the order of their strip. */
  tools: Readonly<Record<string, Tool>>;
  /** Its height on a phone that nobody arranged, for a width there. Without one it keeps its proportions. */
  phoneHeight?(block: ShopBlock, width: number): number | undefined;
  /** It can show one of the shop's products, and begins with the first where it has no other way to be filled. */
  ofProduct?: 'from the start' | 'if chosen';
  /** Visitors press it: a button, whatever it leads to. */
  isAction?: true;
  /** The seller can let it lead somewhere. */
  takesLink?: true;
  /** Reads as belonging to the block above it. */
  follows?: true;
}

/** What a new text says until something is written there. */
export const FIRST_WORDS = 'Write here';

/** A text's letters on a phone. */
export const phoneSize = ({ size = 0 }: ShopBlock): number => Math.round(Math.min(47, Math.max(15, size * 0.6)));

function textHeight(block: ShopBlock, width: number): number {
  const size = phoneSize(block);
  const across = Math.max(1, Math.floor((width - 20) / (size * 0.52)));
  const lines = (block.text ?? '').split('\n').reduce((sum, piece) => sum + Math.max(1, Math.ceil(piece.length / across)), 0);
  return Math.round(lines * size * 1.25 + 16);
}

function galleryHeight({ style, pictures, scroll, show = 1 }: ShopBlock, width: number): number | undefined {
  if (style === 'carousel') return 422;
  if (!pictures || scroll !== 'none') return show > 1 ? 242 : undefined;
  const across = show === 1 ? 1 : 2;
  const rows = Math.ceil(Math.max(1, pictures.length) / across);
  return Math.round(rows * ((width - (across - 1) * 8) / across) * (4 / 3) + (rows - 1) * 8);
}

function documentsHeight({ style, files }: ShopBlock, width: number): number {
  if (style !== 'wall') return 633;
  return Math.max(160, Math.ceil((files?.length || 1) / 3) * Math.round(((width - 12) / 3) * (4 / 3) + 24));
}

const actionHeight = (): number => 48;

/** In the order in which their tools stand. */
export const BLOCK_KINDS: Readonly<Record<BlockType, BlockKind>> = {
  product: {
    label: 'Product',
    fields: ['product', 'fit'],
    tools: { product: { label: 'Product', icon: 'i-package', w: 360, h: 440, own: () => ({ fit: 'cover' }) } },
    ofProduct: 'from the start',
    takesLink: true,
  },
  picture: {
    label: 'Picture',
    fields: ['src', 'product', 'image', 'fit', 'large'],
    tools: {
      picture: { label: 'Picture', icon: 'i-image', w: 480, h: 360, own: (from) => ({ ...(from && { src: from }), fit: 'cover' }) },
    },
    ofProduct: 'if chosen',
    takesLink: true,
  },
  gallery: {
    label: 'Gallery',
    fields: ['pictures', 'product', 'show', 'scroll', 'style', 'large', 'fit'],
    tools: {
      gallery: {
        ...{ label: 'Gallery', icon: 'i-images', w: 640, h: 480 },
        own: (from) => ({ pictures: from ? [from] : [], show: 1, scroll: 'hand', large: true, fit: 'cover' }),
      },
    },
    phoneHeight: galleryHeight,
    ofProduct: 'if chosen',
  },
  scroller: {
    label: 'Product scroller',
    fields: ['products'],
    tools: { scroller: { label: 'Scroller', icon: 'i-gallery-horizontal', w: 1200, h: 320, own: () => ({ products: [] }) } },
    phoneHeight: () => 300,
  },
  carousel: {
    label: 'Carousel',
    fields: ['carousel'],
    tools: { carousel: { label: 'Carousel', icon: 'i-gallery-horizontal-end', w: 720, h: 520 } },
    phoneHeight: () => 520,
  },
  model: {
    label: '3D model',
    fields: ['product'],
    tools: { model: { label: 'Model', icon: 'i-box', w: 640, h: 480 } },
    phoneHeight: (_, width) => width,
    ofProduct: 'from the start',
  },
  pricing: {
    label: 'Pricing',
    fields: ['product'],
    tools: { pricing: { label: 'Pricing', icon: 'i-tag', w: 360, h: 240 } },
    phoneHeight: () => 220,
    ofProduct: 'from the start',
    follows: true,
  },
  documents: {
    label: 'Document reader',
    fields: ['files', 'download', 'style', 'columns', 'rows', 'view', 'folder', 'product'],
    tools: {
      documents: { label: 'Documents', icon: 'i-files', w: 560, h: 640, own: (from) => ({ files: from ? [from] : [], download: false }) },
      wall: {
        label: 'Wall',
        icon: 'i-layout-grid',
        w: 960,
        h: 1000,
        own: () => ({ files: [], download: false, style: 'wall', columns: 5, rows: 10 }),
      },
    },
    phoneHeight: documentsHeight,
    ofProduct: 'if chosen',
  },
  text: {
    label: 'Text',
    fields: ['text', 'size', 'color', 'align', 'bold', 'font', 'art', 'motion'],
    tools: {
      text: {
        label: 'Text',
        icon: 'i-type',
        w: 600,
        h: 120,
        own: () => ({ text: FIRST_WORDS, size: 32, color: '', align: 'left', bold: false }),
      },
      art: {
        ...{ label: 'Art', icon: 'i-sparkles', w: 720, h: 130 },
        own: (_, { name }) => ({ text: name, size: 56, color: '', align: 'center', bold: true, art: 'gold', motion: 'shimmer' }),
      },
    },
    phoneHeight: textHeight,
    takesLink: true,
    follows: true,
  },
  button: {
    label: 'Button',
    fields: ['label'],
    tools: {
      button: {
        label: 'Button',
        icon: 'i-rectangle-horizontal',
        w: 240,
        h: 56,
        own: (_, { id }) => ({ label: 'More', link: shopAddress(id) }),
      },
    },
    phoneHeight: actionHeight,
    isAction: true,
    takesLink: true,
    follows: true,
  },
  basket: {
    label: 'Basket button',
    fields: ['product', 'variant', 'label'],
    tools: { basket: { label: 'Basket', icon: 'i-shopping-basket', w: 240, h: 56, own: () => ({ label: 'Into the basket' }) } },
    phoneHeight: actionHeight,
    ofProduct: 'from the start',
    isAction: true,
    follows: true,
  },
  checkout: {
    label: 'Checkout',
    fields: ['label'],
    tools: { checkout: { label: 'Checkout', icon: 'i-credit-card', w: 200, h: 56, own: () => ({ label: 'Basket' }) } },
    phoneHeight: actionHeight,
    isAction: true,
    follows: true,
  },
  nav: {
    label: 'Page arrow',
    fields: ['direction', 'color'],
    tools: {
      back: { label: 'Back', icon: 'i-chevrons-left', w: 160, h: 80, own: () => ({ direction: 'back', color: '' }) },
      forward: { label: 'Forward', icon: 'i-chevrons-right', w: 160, h: 80, own: () => ({ direction: 'forward', color: '' }) },
    },
    phoneHeight: () => 56,
  },
};

export const BLOCK_TYPES = Object.keys(BLOCK_KINDS) as BlockType[];

export const kindOf = ({ type }: Pick<ShopBlock, 'type'>): BlockKind => BLOCK_KINDS[type];
