import { expect, test } from 'vitest';
import { arrowTarget, carouselLoop, downloadName, galleryView, price, wallTable } from './content.ts';
import { newBlock } from './new-block.ts';
import type { ShopBlock } from './record.ts';

const names = (count: number): string[] => Array.from({ length: count }, (_, index) => `d${index}`);
const config = { width: 1440, seller: { id: 'elena rossi', name: 'Elena Rossi Ceramics' } };
const made = (tool: string, x: number, y: number): ShopBlock => newBlock({ id: 'a', tool, at: { x, y }, blocks: [], config })!;

test('a carousel repeats its pictures until they fill it', () => {
  const { pictures, seconds } = carouselLoop(names(3), { w: 720, h: 520 });
  expect([pictures.length, seconds]).toEqual([9, 45]);
});

test.each([
  [
    { pictures: names(5), show: 2 },
    { show: 2, count: 5, isStill: false, hasMore: true },
  ],
  [
    { pictures: names(2), show: 4 },
    { show: 2, count: 2, isStill: false, hasMore: false },
  ],
  [
    { pictures: names(70), show: 3, scroll: 'none' },
    { show: 3, count: 70, isStill: true, hasMore: false },
  ],
])('a gallery of %j', (more, expected) => expect(galleryView({ ...made('gallery', 0, 0), ...more })).toEqual(expected));

test.each([
  [12, [5, 5, 2]],
  [60, Array(10).fill(5)],
  [0, Array(10).fill(0)],
])('a wall of %i documents has rows of %j', (count, expected) => {
  const table = wallTable({ ...made('wall', 0, 0), files: names(count) });
  expect(table.map((row) => row.filter(Boolean).length)).toEqual(expected);
  expect(table.every((row) => row.length === 5)).toBe(true);
});

test('visitors reach all documents of a wall that shows some of them', () => {
  const wall = { ...made('wall', 0, 0), files: names(12), columns: 3, rows: 2 };
  expect([wallTable(wall).flat().length, wallTable(wall, true).flat()]).toEqual([6, names(12)]);
});

test.each([
  [{ name: 'Care leaflet', ending: '.PDF', pdf: true }, 'Care leaflet.PDF'],
  [{ name: 'Care leaflet.pdf', ending: '.PDF', pdf: true }, 'Care leaflet.pdf'],
  [{ name: 'Care leaflet', pdf: true }, 'Care leaflet.pdf'],
  [{ name: 'Price list', ending: '.xlsx', pdf: false }, 'Price list.xlsx'],
  [{ name: 'Licence', pdf: false }, 'Licence'],
])('%j is downloaded as %s', (file, name) => expect(downloadName(file)).toBe(name));

test('arrows lead round the connected pages', () => {
  const pages = [
    { slug: 'a', name: 'A', extra: false },
    { slug: 'x', name: 'X', extra: true },
    { slug: 'b', name: 'B', extra: false },
  ];
  const way = (slug: string) => [arrowTarget('back', slug, pages)?.slug, arrowTarget('forward', slug, pages)?.slug];
  expect([way(''), way('a'), way('b'), way('x')]).toEqual([
    ['b', 'a'],
    ['', 'b'],
    ['a', ''],
    [undefined, undefined],
  ]);
  expect(arrowTarget('forward', '', [])?.name).toBe('Front page');
  expect(arrowTarget('forward', '', pages, (slug) => slug !== 'a')?.slug).toBe('b');
});

test('a price is in the product’s currency, else in euro, else plain', () => {
  expect([price({ price: 96, currency: '' }), price({ price: 9.5, currency: 'GBP' }), price({ price: 5, currency: 'shells' })]).toEqual([
    '€96.00',
    '£9.50',
    '5',
  ]);
});

test('a tool’s block is centred where it was let go, and stays on the page', () => {
  expect(made('text', 700, 300)).toMatchObject({ x: 400, y: 240, w: 600, h: 120, text: 'Write here', size: 32 });
  expect(made('button', 10, 10)).toMatchObject({ x: 0, y: 0, link: '/marketplace/shop/elena%20rossi' });
  const parked = { ...made('text', 0, 0), z: 8, parked: true };
  expect(newBlock({ id: 'b', tool: 'pricing', at: { x: 0, y: 0 }, blocks: [parked], firstProduct: 'jug', config })).toMatchObject({
    z: 9,
    product: 'jug',
  });
  expect(newBlock({ id: 'b', tool: 'constructor', at: { x: 0, y: 0 }, blocks: [], config })).toBeUndefined();
});
