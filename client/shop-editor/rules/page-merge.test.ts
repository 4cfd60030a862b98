/*
 * Follows a window's unsent work through three meetings with a page saved elsewhere: merging both,
 * picking kept changes that still count, and finding what was undone after a save without an
 * answer.
 */
import { expect, test } from 'vitest';
import { joined, stillMeant, takenBack } from './page-merge.ts';
import type { ShopBlock, ShopPageDraft } from './record.ts';

const block = (id: string, more: Partial<ShopBlock> = {}): ShopBlock => ({
  ...{ id, type: 'text', x: 0, y: 0, w: 100, h: 100, z: 1, full: false, background: '', link: '' },
  ...more,
});
const page = (...blocks: ShopBlock[]): ShopPageDraft => ({ background: '', blocks });

test('a window keeps its own work when it hears of another’s, and what both wrote stays open', () => {
  const known = page(block('a', { text: 'Old' }), block('b'), block('c', { text: 'Old' }));
  const theirs = page(block('a', { x: 9, text: 'Theirs' }), block('c', { text: 'Old', link: '/theirs' }), block('d'));
  const mine = page(block('a', { x: 40, text: 'Mine' }), block('b', { text: 'Mine' }), block('c', { text: 'Mine' }), block('e'));
  // Both changed `a`: the move to 40 simply wins, but the text is open, so `known` takes their `x:
  // 9` and keeps 'Old'. A later comparison with `page` still finds that text changed.
  expect(joined(known, mine, theirs)).toEqual({
    page: page(block('a', { x: 40, text: 'Mine' }), block('c', { text: 'Mine', link: '/theirs' }), block('d'), block('e')),
    known: page(block('a', { x: 9, text: 'Old' }), block('c', { text: 'Old', link: '/theirs' }), block('d')),
  });
});

test('a move that a tab has kept counts where its block still stands as it did', () => {
  const move = (id: string, field: string, from: number, to: number, sent?: number) => ({ path: ['blocks', id, field], from, to, sent });
  const words = { path: ['blocks', 'b', 'text'], from: 'Old', to: 'New' };
  const kept = [move('a', 'x', 0, 40), move('b', 'x', 0, 40), move('b', 'y', 0, 50), words, move('c', 'x', 0, 60, 30)];
  const saved = page(block('a'), block('b', { y: 7, text: 'Old' }), block('c', { x: 30 }));
  // `b` now has `y: 7` where its move began at 0, so both its moves fall, even the one of `x` that
  // still fits. Its words are no move and stay. `c` stands at 30, which is what was `sent`, so its
  // move stays.
  expect(stillMeant(saved, kept)).toEqual([kept[0], words, kept[4]]);
});

test('what was taken back after a save that nobody heard of is taken back where it came, and others’ work is not', () => {
  const known = page(block('a', { text: 'Old' }), block('b', { text: 'Old' }));
  const sent = { known, page: page(block('a', { text: 'New' }), block('b', { text: 'New' }), block('c')) };
  const heard = page(block('a', { text: 'Old' }), block('b', { text: 'Old' }), block('theirs'));
  const now = page(block('a', { text: 'Old' }), block('b', { text: 'Newer' }), block('theirs'));
  // `b` is left out because 'Newer' already differs from the page heard of, and `theirs` because
  // the save never touched it.
  expect(takenBack(sent, heard, now)).toEqual([
    { path: ['blocks', 'a', 'text'], from: 'New', to: 'Old' },
    { path: ['blocks', 'c'], from: block('c') },
  ]);
});
