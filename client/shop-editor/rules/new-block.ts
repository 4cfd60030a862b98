// What each tool puts onto a page.
import type { RoraZaderodConfig } from './answers.ts';
import { BLOCK_KINDS, BLOCK_TYPES } from './block-kinds.ts';
import { clamp, type ShopBlock, topZ } from './record.ts';

export const TOOLS = new Map(
  BLOCK_TYPES.flatMap((type) => Object.entries(BLOCK_KINDS[type].tools).map(([name, tool]) => [name, { type, ...tool }] as const)),
);

interface NewBlock {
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
  const made = TOOLS.get(tool);
  if (!made) return undefined;
  const { type, w, h, own } = made;
  const isOfProduct = BLOCK_KINDS[type].ofProduct === 'from the start';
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
    ...(isOfProduct && firstProduct && { product: firstProduct }),
    ...own?.(from, config.seller),
  };
}
