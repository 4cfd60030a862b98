// What each tool puts onto a page.
import type { RoraZaderodConfig } from './answers.ts';
import { shopAddress } from './content.ts';
import { type BlockType, clamp, type ShopBlock, topZ } from './record.ts';

interface Tool {
  type: BlockType;
  w: number;
  h: number;
  /** Where it shows one of the shop's products, it begins with the first. */
  ofProduct?: true;
  /** What it holds from the start; `from` is the picture or document that it was made of. */
  own?(from: string, seller: RoraZaderodConfig['seller']): Partial<ShopBlock>;
}

/** What a new text says until something is written there. */
export const FIRST_WORDS = 'Write here';

const TOOLS: Record<string, Tool> = {
  product: { type: 'product', w: 360, h: 440, ofProduct: true, own: () => ({ fit: 'cover' }) },
  picture: { type: 'picture', w: 480, h: 360, own: (from) => ({ ...(from && { src: from }), fit: 'cover' }) },
  gallery: {
    type: 'gallery',
    w: 640,
    h: 480,
    own: (from) => ({ pictures: from ? [from] : [], show: 1, scroll: 'hand', large: true, fit: 'cover' }),
  },
  scroller: { type: 'scroller', w: 1200, h: 320, own: () => ({ products: [] }) },
  carousel: { type: 'carousel', w: 720, h: 520 },
  model: { type: 'model', w: 640, h: 480, ofProduct: true },
  pricing: { type: 'pricing', w: 360, h: 240, ofProduct: true },
  documents: { type: 'documents', w: 560, h: 640, own: (from) => ({ files: from ? [from] : [], download: false }) },
  wall: { type: 'documents', w: 960, h: 1000, own: () => ({ files: [], download: false, style: 'wall', columns: 5, rows: 10 }) },
  text: { type: 'text', w: 600, h: 120, own: () => ({ text: FIRST_WORDS, size: 32, color: '', align: 'left', bold: false }) },
  art: {
    type: 'text',
    w: 720,
    h: 130,
    own: (_, { name }) => ({ text: name, size: 56, color: '', align: 'center', bold: true, art: 'gold', motion: 'shimmer' }),
  },
  button: { type: 'button', w: 240, h: 56, own: (_, { id }) => ({ label: 'More', link: shopAddress(id) }) },
  basket: { type: 'basket', w: 240, h: 56, ofProduct: true, own: () => ({ label: 'Into the basket' }) },
  checkout: { type: 'checkout', w: 200, h: 56, own: () => ({ label: 'Basket' }) },
  forward: { type: 'nav', w: 160, h: 80, own: () => ({ direction: 'forward', color: '' }) },
  back: { type: 'nav', w: 160, h: 80, own: () => ({ direction: 'back', color: '' }) },
};

export interface NewBlock {
  id: string;
  tool: string;
  /** The point on which it is centred, in the units of the computer's page. */
  at: { x: number; y: number };
  from?: string;
  blocks: readonly ShopBlock[];
  firstProduct?: string;
  config: Pick<RoraZaderodConfig, 'width' | 'seller'>;
}

/** In front of every other block, or undefined for a tool that nobody knows. */
export function newBlock({ id, tool, at, from = '', blocks, firstProduct, config }: NewBlock): ShopBlock | undefined {
  const made = Object.hasOwn(TOOLS, tool) ? TOOLS[tool]! : undefined;
  if (!made) return undefined;
  const { type, w, h, ofProduct, own } = made;
  return {
    id,
    type,
    x: clamp(at.x - w / 2, 0, config.width - w),
    y: Math.max(0, Math.round(at.y - h / 2)),
    w,
    h,
    z: topZ(blocks) + 1,
    full: false,
    background: '',
    link: '',
    ...(ofProduct && firstProduct && { product: firstProduct }),
    ...own?.(from, config.seller),
  };
}
