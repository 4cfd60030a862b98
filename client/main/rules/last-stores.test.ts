import { expect, test } from 'vitest';
import { lastStores } from './last-stores.ts';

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
