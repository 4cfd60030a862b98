// A shop's page as visitors see it: each block with its place on a computer, a tablet and a phone, laid out by the rule that the editor
// shows them by. The page's sheet picks the one that fits the window.
import { FRONT_PAGE, LIGHT_INK, ownPicture, shopAddress } from '#shop-editor/rules/content.ts';
import { homeMark, onDark, pageEnd, type View } from '#shop-editor/rules/geometry.ts';
import { type Box, geo, onPage, type Screen, type ScreenPlacement, type ShopBlock, type ShownScreen } from '#shop-editor/rules/record.ts';
import { PAGE_WIDTH, SCREEN_WIDTH, ZUNT_SCREENS } from '#shop-editor/rules/screen-rule.ts';
import { blockContent, linkFrom, productAddress, type ShownShop, titleOf } from '#shop-editor/rules/shown-block.ts';
import { element, type Markup, markupOf } from './element.ts';

const SCREENS: Screen[] = ['tablet', 'phone'];
const VIEWS: View[] = [{ screen: '', width: PAGE_WIDTH }, ...SCREENS.map((screen) => ({ screen, width: SCREEN_WIDTH[screen] }))];
/** The names of a screen's measures in the page's sheet begin with this. */
const mark = (screen: ShownScreen): string => `--${screen ? screen[0] : 'c'}`;

/** Every block with a place on every screen. */
function arranged(blocks: readonly ShopBlock[]): ShopBlock[] {
  const shown = onPage(blocks);
  const places = SCREENS.map((screen) => ({ screen, ...ZUNT_SCREENS.screenLayout(shown, screen) }));
  return shown.map((block) => ({ ...block, ...Object.fromEntries(places.map(({ screen, at }) => [screen, at.get(block.id)])) }));
}

function measures(block: ShopBlock): Record<string, number | undefined> {
  return Object.fromEntries(
    VIEWS.flatMap(({ screen }) => {
      const { x, y, w, h, size } = geo(block, screen) as Box & Pick<ScreenPlacement, 'size'>;
      const name = mark(screen);
      return [
        [`${name}x`, x],
        [`${name}y`, y],
        [`${name}w`, w],
        [`${name}h`, h],
        [`${name}s`, block.type === 'text' ? size || block.size : undefined],
      ];
    }),
  );
}

/** What a press on the whole block opens: the seller's link, or the product that a picture shows. */
function leadsTo({ type, link, product, large }: ShopBlock, shop: ShownShop): string {
  if (type !== 'picture' && type !== 'text') return '';
  const item = type === 'picture' && !large && shop.products.find(({ slug }) => slug === product);
  return linkFrom(shop, link) || (item ? productAddress(shop.id, item) : '');
}

/** A picture that leads somewhere says where: it has no words of its own. */
const nameOf = ({ type, link, product }: ShopBlock, { id, pages }: ShownShop): string | undefined =>
  type === 'picture' && !product ? ([FRONT_PAGE, ...pages].find(({ slug }) => shopAddress(id, slug) === link)?.name ?? link) : undefined;

function drawBlock(block: ShopBlock, shop: ShownShop, inks: Record<string, string>): Markup {
  const hidden = SCREENS.filter((screen) => block[screen]?.hidden).map((screen) => ` not-on-${screen}`);
  const link = leadsTo(block, shop);
  // A press does one thing: what leads somewhere does not open large as well.
  const content = blockContent({
    ...markupOf(shop.id),
    block: link ? { ...block, large: false } : block,
    shop,
    share: block.full ? 1 : block.w / PAGE_WIDTH,
  });
  return element(
    'div',
    {
      class: `sp-block is-${block.type}${block.full ? ' is-full' : ''}${hidden.join('')}`,
      style: { ...measures(block), ...inks, 'z-index': block.z, background: block.background },
    },
    link ? element('a', { class: 'sp-link', href: link, 'aria-label': nameOf(block, shop) }, content) : content,
  );
}

const HOUSE = ['M3 10.500 12 3l9 7.500V20a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1Z', 'M9 21v-7h6v7'];

/** The way home, once for each screen that has one. */
function homes(page: { background: string; backdrop?: string }, blocks: readonly ShopBlock[]): (Markup | undefined)[] {
  return VIEWS.map((view) => {
    const home = homeMark({ ...page, blocks }, view);
    return (
      home &&
      element(
        'a',
        {
          class: `sp-home on-${view.screen || 'computer'}${home.isDark ? ' is-dark' : ''}`,
          href: '/marketplace',
          'aria-label': 'ZUNT Land',
          style: { '--x': home.x, '--y': home.y },
        },
        element(
          'svg',
          { viewBox: '0 0 24 24', 'aria-hidden': 'true' },
          HOUSE.map((d) => element('path', { d })),
        ),
      )
    );
  });
}

export function drawPage(shop: ShownShop): Markup {
  const { background, backdrop } = shop.page;
  const blocks = arranged(shop.page.blocks);
  const light = VIEWS.map((view) => ({ ink: `${mark(view.screen)}ink`, on: onDark({ background, backdrop, blocks }, view) }));
  const inksOf = (block: ShopBlock) => Object.fromEntries(light.filter(({ on }) => on.has(block)).map(({ ink }) => [ink, LIGHT_INK]));
  const heights = VIEWS.map(({ screen }) => [`${mark(screen)}high`, pageEnd(blocks, screen)]);
  return element(
    'main',
    {
      class: 'sp',
      style: {
        'background-color': background,
        'background-image': ownPicture(backdrop) && `url("${encodeURI(ownPicture(backdrop))}?w=2560")`,
      },
    },
    !titleOf(shop) && element('h1', { class: 'visually-hidden' }, shop.name),
    element(
      'div',
      { class: 'sp-page', style: Object.fromEntries(heights) },
      blocks.map((block) => drawBlock(block, shop, inksOf(block))),
      homes(shop.page, blocks),
    ),
  );
}
