import { expect, test } from 'vitest';
import { lastStores, withVisit } from './last-stores.ts';

const store = (path: string, more: object = {}) => ({ path, name: 'Lantern', ...more });

test('the first three valid stores are shown, with small pictures of this site alone', () => {
  const noted = [
    store('/marketplace/shops/x'),
    store('/marketplace/shop/'),
    store('/marketplace/shop/a', { picture: '/a.jpg?v=1', title: 'Lights' }),
    store('/marketplace/shop/b/lamps?x=1', { picture: '//elsewhere.example/b.jpg', title: 'Lantern' }),
    null,
    store('/marketplace/shop/c', { name: 'x'.repeat(90), picture: '/c.jpg' }),
    store('/marketplace/shop/d'),
  ];
  expect(lastStores(JSON.stringify(noted))).toEqual([
    { path: '/marketplace/shop/a', name: 'Lantern', title: 'Lantern · Lights', picture: '/a.jpg?v=1&w=320' },
    { path: '/marketplace/shop/b/lamps?x=1', name: 'Lantern', title: 'Lantern', picture: '' },
    { path: '/marketplace/shop/c', name: 'x'.repeat(80), title: 'x'.repeat(80), picture: '/c.jpg?w=320' },
  ]);
});

test.each([null, '', '{', '{}', '"text"', '[1]'])('%j holds no store', (noted) => expect(lastStores(noted)).toEqual([]));

test('a store that is visited again comes first, and three are remembered as they were noted', () => {
  const visit = (noted: string | null, store: string): string =>
    withVisit(noted, { path: `/marketplace/shop/${store}`, name: store, picture: `/${store}.webp` });
  const noted = ['a', 'b', 'c', 'a', 'd'].reduce(visit, 'damaged' as string | null);
  expect(lastStores(noted).map(({ name, picture }) => `${name} ${picture}`)).toEqual([
    'd /d.webp?w=320',
    'a /a.webp?w=320',
    'c /c.webp?w=320',
  ]);
});
