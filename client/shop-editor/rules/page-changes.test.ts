/*
 * Takes the differences between an old page and mine, lays them over a page that another window
 * saved meanwhile, and then looks at the differences alone. The makers fill in a plain block, so a
 * case names only the fields that matter.
 */
import { expect, test } from 'vitest';
import { changesBetween, withChanges } from './page-changes.ts';
import type { ShopBlock, ShopPageDraft } from './record.ts';

const block = (id: string, more: Partial<ShopBlock> = {}): ShopBlock => ({
  id,
  type: 'text',
  x: 0,
  y: 0,
  w: 100,
  h: 100,
  z: 1,
  full: false,
  background: '',
  link: '',
  ...more,
});
const page = (...blocks: ShopBlock[]): ShopPageDraft => ({ background: '', blocks });

test('two windows change one page, and nobody’s work is lost', () => {
  const before = page(block('a', { phone: { x: 1, y: 1, w: 50, h: 50 } }), block('b'), block('c'));
  const theirs = { ...page(block('a', { text: 'Theirs', phone: before.blocks[0]!.phone }), block('c'), block('d')), background: '#ffffff' };
  const mine = { ...page(block('a', { x: 40 }), block('b', { x: 9 }), block('e')), instruction: 'Calm' };
  // For `a` this holds `x: 40` and a null `phone`, for `b` only `x: 9`, for `c` null, and `e`
  // whole. Theirs lacks `b`, and its change names no type, so `b` is not brought back.
  const changes = changesBetween(before, mine);
  const both = withChanges(theirs, changes);
  expect(both).toEqual({
    background: '#ffffff',
    instruction: 'Calm',
    blocks: [block('a', { x: 40, text: 'Theirs' }), block('d'), block('e')],
  });
  // Sent again, because the answer was lost.
  expect(withChanges(both, changes)).toEqual(both);
});

test('pages that are alike have no changes between them', () => {
  expect(changesBetween(page(block('a')), page(block('a')))).toBeUndefined();
  expect(changesBetween({ ...page(), backdrop: '/a.webp' }, page())).toEqual({ page: { backdrop: null }, blocks: {} });
});
