import { expect, test } from 'vitest';
import { checkoutName, serviceLink } from './link-kinds.ts';

const at = (path: string) => new URL(path, 'https://zunt.example');

test.each([
  ['/press/media/report.pdf', 'document', '/documents/read?file=%2Fpress%2Fmedia%2Freport.pdf'],
  ['/marketplace/shop/asset/a/b/c.d.PDF', 'document', '/documents/read?file=%2Fmarketplace%2Fshop%2Fasset%2Fa%2Fb%2Fc.d.PDF'],
  ['/press/media/report.pdf?v=2', undefined, undefined],
  ['/press/media/a/report.pdf', undefined, undefined],
  ['/marketplace/hall/holvant/bank', 'zunt-bank', '/marketplace/hall/holvant/bank'],
  ['/admin/bank/holvant', 'zunt-bank-back', '/admin/bank/holvant'],
  ['/marketplace/hall/motor-show/', 'hall-motor-show', '/marketplace/hall/motor-show/'],
  ['/press/article/opening', 'article-opening', '/press/article/opening'],
  ['/marketplace/shop/atelier/exposition/lamp', 'product-atelier-lamp', '/marketplace/shop/atelier/exposition/lamp'],
  ['/marketplace/shop/Cart/items', undefined, undefined],
  ['/ixo/helper', 'ixo-helper', '/ixo/helper'],
  ['/exchange/market', undefined, undefined],
])('%s opens the window %s', (path, name, shown) => {
  const link = serviceLink(at(path));
  expect([link?.name, link && link.address.pathname + link.address.search]).toEqual([name, shown]);
});

test.each([
  ['/dezezir/checkout', 'dezezir-checkout-industrial-package'],
  ['/dezezir/checkout?programme=city&milestone=2', 'dezezir-checkout-city-2'],
  ['/marketplace/shop/checkout?x=1', 'dezezir-checkout-basket'],
  ['/marketplace/shop/cart', undefined],
])('the checkout %s opens %s', (path, name) => expect(checkoutName(at(path))).toBe(name));
