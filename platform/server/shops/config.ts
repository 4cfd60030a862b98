import type { RoraZaderodConfig } from '#shop-editor/rules/answers.ts';
import { ARTS, ENTRANCES, FONTS, MOTIONS, SCROLLS } from '#shop-editor/rules/looks.ts';
import { PAGE_WIDTH, SCREEN_WIDTH } from '#shop-editor/rules/screen-rule.ts';
import { WALL } from './page-fields.ts';
import { MOST_PAGES } from './pages.ts';
import type { Shop } from './shops.ts';

export const editorApi = (shop: string): string => `/marketplace/api/shop-editor/${encodeURIComponent(shop)}`;

/** What the editor offers for a shop. */
export const editorConfig = ({ id, name }: Shop): RoraZaderodConfig => ({
  api: editorApi(id),
  width: PAGE_WIDTH,
  types: [
    ['product', 'Product'],
    ['picture', 'Picture'],
    ['gallery', 'Gallery'],
    ['scroller', 'Product scroller'],
    ['carousel', 'Carousel'],
    ['model', '3D model'],
    ['pricing', 'Pricing'],
    ['documents', 'Document reader'],
    ['text', 'Text'],
    ['button', 'Button'],
    ['basket', 'Basket button'],
    ['checkout', 'Checkout'],
    ['nav', 'Page arrow'],
  ],
  tools: [
    ['product', 'Product'],
    ['picture', 'Picture'],
    ['gallery', 'Gallery'],
    ['scroller', 'Scroller'],
    ['carousel', 'Carousel'],
    ['model', 'Model'],
    ['pricing', 'Pricing'],
    ['documents', 'Documents'],
    ['wall', 'Wall'],
    ['text', 'Text'],
    ['art', 'Art'],
    ['button', 'Button'],
    ['basket', 'Basket'],
    ['checkout', 'Checkout'],
    ['back', 'Back'],
    ['forward', 'Forward'],
  ],
  seller: { id, name },
  screens: SCREEN_WIDTH,
  maxHeld: 200,
  maxPages: MOST_PAGES,
  entrances: ENTRANCES,
  atATime: 6,
  scrolls: SCROLLS,
  linked: ['product', 'picture', 'text', 'button'],
  wallColumns: WALL.columns,
  wallRows: WALL.rows,
  fonts: FONTS,
  arts: ARTS,
  motions: MOTIONS,
});
