// A shop page as it is kept: one record for the editor, the server and the live page.

export type Screen = 'phone' | 'tablet';
/** Empty is the computer's page, on which every block has its own place. */
export type ShownScreen = Screen | '';

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Where a block stands on a phone or a tablet, in the units of that screen. */
export interface ScreenPlacement extends Box {
  /** Of a text: its letters there. */
  size?: number;
  hidden?: boolean;
}

/** `block-kinds.ts` says what each of them is. */
export type BlockType =
  | 'product'
  | 'picture'
  | 'gallery'
  | 'scroller'
  | 'carousel'
  | 'model'
  | 'pricing'
  | 'documents'
  | 'text'
  | 'button'
  | 'basket'
  | 'checkout'
  | 'nav';

/** A block holds the fields of its own type that were set. */
export interface ShopBlock extends Box {
  id: string;
  type: BlockType;
  /** Higher stands in front. */
  z: number;
  /** Spans the whole width of the computer's page. */
  full: boolean;
  background: string;
  link: string;
  /** Waits on the scratchpad: kept with the draft, never shown live. */
  parked?: boolean;
  /** A decoration, which phones leave out. */
  plain?: boolean;
  phone?: ScreenPlacement;
  tablet?: ScreenPlacement;

  src?: string;
  product?: string;
  image?: number;
  fit?: 'cover' | 'contain';
  large?: boolean;
  pictures?: string[];
  show?: number;
  scroll?: string;
  style?: string;
  variant?: string;
  label?: string;
  products?: string[];
  carousel?: string;
  files?: string[];
  download?: boolean;
  columns?: number;
  rows?: number;
  view?: string;
  folder?: string;
  text?: string;
  size?: number;
  color?: string;
  align?: string;
  bold?: boolean;
  font?: string;
  art?: string;
  motion?: string;
  direction?: 'forward' | 'back';
}

export interface ShopPageDraft {
  background: string;
  /** The path of the picture behind every block. */
  backdrop?: string;
  /** What the seller asks of the assistant for this page. */
  instruction?: string;
  blocks: ShopBlock[];
}

export const emptyPage = (): ShopPageDraft => ({ background: '', blocks: [] });

/** A copy that no change of the page reaches: places are changed where they lie, lists are replaced. */
export const copyPage = (page: ShopPageDraft): ShopPageDraft => ({
  ...page,
  blocks: page.blocks.map((block) => ({
    ...block,
    ...(block.phone && { phone: { ...block.phone } }),
    ...(block.tablet && { tablet: { ...block.tablet } }),
  })),
});

export const LEAST_SIDE = 24;

/** A whole number between the two; the higher bound wins where they cross. */
export const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(Math.round(value), low), high);

export const onPage = (blocks: readonly ShopBlock[]): ShopBlock[] => blocks.filter(({ parked }) => !parked);

export const topZ = (blocks: readonly ShopBlock[]): number => blocks.reduce((top, { z }) => Math.max(top, z), 0);

/** The block's box on the screen shown: every move and size changes this and nothing else. */
export const geo = (block: ShopBlock, screen: ShownScreen): ShopBlock | ScreenPlacement => (screen && block[screen]) || block;

export const hiddenOn = (block: ShopBlock, screen: ShownScreen): boolean => !!screen && !!block[screen]?.hidden;

/** Whether a block holds pictures of the shop's repository itself. */
export const holding = (block: ShopBlock): boolean =>
  (block.type === 'picture' && !block.product) || (block.type === 'gallery' && !!block.pictures);

export const held = (block: ShopBlock): string[] =>
  block.type === 'picture' ? (block.src ? [block.src] : []) : block.type === 'gallery' ? (block.pictures ?? []) : [];

export const reading = ({ type, files }: ShopBlock): boolean => type === 'documents' && !!files;

export const walling = (block: ShopBlock): boolean => reading(block) && block.style === 'wall';

/** The key of a block's name among the labels of types and tools. */
export const nameKey = (block: ShopBlock): string =>
  walling(block) ? 'wall' : block.type === 'nav' ? (block.direction ?? 'forward') : block.type;
