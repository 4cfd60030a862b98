// The two pages of the example shop, as a seller would lay them out.
import type { ShopBlock, ShopPageDraft } from '#shop-editor/rules/record.ts';
import { shopPage } from './page-fields.ts';

const INK = '#2c2422';
const SOFT = '#6b5b53';
const TABLE = '/marketplace/shop/elena-rossi/page/table';
const FRONT = '/marketplace/shop/elena-rossi';

type Path = (picture: string) => string;
type Place = [x: number, y: number, w: number, h: number];

function page(background: string, blocks: [type: ShopBlock['type'], place: Place, more: Partial<ShopBlock>][]): ShopPageDraft {
  const placed = blocks.map(([type, [x, y, w, h], more], index) => ({
    id: (index + 1).toString(16).padStart(12, '0'),
    type,
    x,
    y,
    w,
    h,
    z: index + 1,
    full: false,
    background: '',
    link: '',
    ...more,
  }));
  // In the same form in which the editor's own pages are kept.
  return JSON.parse(JSON.stringify(shopPage({ background, blocks: placed }, 'page'))) as ShopPageDraft;
}

const words = (text: string, size: number, more: Partial<ShopBlock> = {}): Partial<ShopBlock> => ({
  text,
  size,
  color: INK,
  align: 'left',
  bold: false,
  ...more,
});

export const frontPage = (path: Path): ShopPageDraft =>
  page('#fbf8f5', [
    ['picture', [0, 0, 1440, 600], { full: true, src: path('stoneware-on-the-sill'), fit: 'cover' }],
    ['text', [120, 128, 620, 210], words('Stoneware\nfor every day', 84, { font: 'book' })],
    ['text', [120, 352, 480, 84], words('Thrown by hand in small numbers, fired twice, made to be used.', 24)],
    ['button', [120, 462, 300, 60], { label: 'See the whole table', link: TABLE }],
    ['text', [120, 660, 700, 84], words('Winter table', 52, { font: 'book' })],
    ['nav', [1176, 664, 144, 72], { direction: 'forward', color: INK }],
    ['product', [120, 776, 384, 470], { product: 'moon-jar', fit: 'cover' }],
    ['product', [528, 776, 384, 470], { product: 'jug-dusk-blue', fit: 'cover' }],
    ['product', [936, 776, 384, 470], { product: 'bowl-burgundy', fit: 'cover' }],
    ['picture', [120, 1336, 700, 560], { src: path('workshop-shelf'), fit: 'cover', large: true }],
    ['text', [880, 1396, 440, 150], words('One wheel,\none kiln', 52, { font: 'book' })],
    [
      'text',
      [880, 1566, 440, 190],
      words(
        'The clay rests for a year before it meets the wheel. Nothing here is poured or pressed, so no two pieces are quite alike.',
        22,
        {
          color: SOFT,
        },
      ),
    ],
    ['text', [880, 1780, 440, 60], words('Elena', 44, { font: 'hand', color: '#8a2137' })],
    ['scroller', [120, 1990, 1200, 300], { products: [] }],
    ['text', [120, 2370, 760, 60], words('Open on Sundays from ten to four. Coffee is on the stove.', 24, { color: SOFT })],
    ['checkout', [1120, 2372, 200, 56], { label: 'Your basket' }],
  ]);

export const tablePage = (path: Path): ShopPageDraft =>
  page('#f4f1ec', [
    ['nav', [72, 84, 144, 72], { direction: 'back', color: INK }],
    ['text', [320, 70, 800, 110], words('The table', 80, { font: 'book', align: 'center' })],
    ['text', [420, 186, 600, 70], words('Cups, bowls and beakers that stack, pour and last.', 24, { align: 'center', color: SOFT })],
    [
      'gallery',
      [120, 300, 792, 660],
      {
        pictures: ['table-for-two', 'cups-at-noon', 'three-bottles', 'vase-with-eucalyptus'].map(path),
        show: 1,
        scroll: 'hand',
        large: true,
        fit: 'cover',
      },
    ],
    ['product', [936, 300, 384, 318], { product: 'beaker-midnight', fit: 'cover' }],
    ['product', [936, 642, 384, 318], { product: 'cup-and-saucer', fit: 'cover' }],
    ['text', [120, 1090, 800, 70], words('Made for soup', 46, { font: 'book' })],
    ['picture', [120, 1186, 588, 520], { product: 'soup-bowl', image: 0, fit: 'cover' }],
    ['pricing', [732, 1186, 588, 240], { product: 'soup-bowl', background: '#ffffff' }],
    [
      'documents',
      [732, 1450, 588, 256],
      { files: ['caring-for-stoneware', 'our-clays-and-glazes', 'delivery-and-returns'], download: true, background: '#ffffff' },
    ],
    [
      'gallery',
      [120, 1786, 1200, 392],
      { pictures: ['dish-teal', 'bowl-teal', 'beaker-rose'].map(path), show: 3, scroll: 'none', large: true, fit: 'cover' },
    ],
    ['button', [588, 2250, 264, 60], { label: 'Back to the front', link: FRONT }],
  ]);
