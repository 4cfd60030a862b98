import type { RoraZaderodConfig } from '#shop-editor/rules/answers.ts';
import { BLOCK_KINDS, BLOCK_TYPES, WALL } from '#shop-editor/rules/block-kinds.ts';
import { ARTS, ENTRANCES, FONTS, MOTIONS, SCROLLS } from '#shop-editor/rules/looks.ts';
import { PAGE_WIDTH, SCREEN_WIDTH } from '#shop-editor/rules/screen-rule.ts';
import { MOST_PAGES } from './pages.ts';
import type { Shop } from './shops.ts';

export const editorApi = (shop: string): string => `/marketplace/api/shop-editor/${encodeURIComponent(shop)}`;

/** What the editor offers for a shop. */
export const editorConfig = ({ id, name }: Shop, shops: readonly Shop[]): RoraZaderodConfig => ({
  api: editorApi(id),
  width: PAGE_WIDTH,
  types: BLOCK_TYPES.map((type) => [type, BLOCK_KINDS[type].label]),
  tools: BLOCK_TYPES.flatMap((type) => Object.entries(BLOCK_KINDS[type].tools).map(([tool, { label }]) => [tool, label] as const)),
  seller: { id, name },
  shops,
  screens: SCREEN_WIDTH,
  maxHeld: 200,
  maxPages: MOST_PAGES,
  entrances: ENTRANCES,
  atATime: 6,
  scrolls: SCROLLS,
  linked: BLOCK_TYPES.filter((type) => BLOCK_KINDS[type].takesLink),
  wallColumns: WALL.columns,
  wallRows: WALL.rows,
  fonts: FONTS,
  arts: ARTS,
  motions: MOTIONS,
});
