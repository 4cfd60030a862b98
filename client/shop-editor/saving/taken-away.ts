// A block that somebody else took away while its words are being written stays under the writer's hands until they leave it.
import { isSame } from '#page/rules/record-changes.ts';
import { $ } from '../dom.ts';
import type { ShopBlock, ShopPageDraft } from '../rules/record.ts';
import { say } from '../status.ts';
import { find, state } from '../working-record.ts';

/** As this window knew it before. While it is only kept for its writer, nothing of it is saved. */
let kept: ShopBlock | undefined;

const isWriting = (): boolean => {
  const field = document.activeElement;
  return !!field && $('#peProps').contains(field) && field.matches('textarea, input[type="text"]');
};

/** Puts the block that is being written back into a page that has lost it. Gives what this window has seen of that page then. */
export function keepWritten(known: ShopPageDraft, merged: ShopPageDraft, seen: ShopPageDraft): ShopPageDraft {
  const place = state.page.blocks.findIndex(({ id }) => id === state.selected);
  const before = known.blocks.find(({ id }) => id === state.selected);
  if (!before || place < 0 || !isWriting() || merged.blocks.some(({ id }) => id === before.id)) return seen;
  kept = before;
  merged.blocks.splice(place, 0, structuredClone(state.page.blocks[place]!));
  say('Somebody else took this block away. It stays until you leave it.', true);
  return { ...seen, blocks: [...seen.blocks.filter(({ id }) => id !== before.id), before] };
}

/** The page without what is only kept for its writer. */
export const withoutWritten = (page: ShopPageDraft): ShopPageDraft =>
  kept ? { ...page, blocks: page.blocks.map((block) => (block.id === kept!.id ? kept! : block)) } : page;

/** The writer has left. What they wrote since is saved, which asks whose counts; else the block goes. True when there was one. */
export function letGo(): boolean {
  const before = kept;
  if (!before) return false;
  kept = undefined;
  const now = find(before.id);
  if (now && !isSame(now, before)) return true;
  state.page.blocks = state.page.blocks.filter(({ id }) => id !== before.id);
  if (state.known) state.known = { ...state.known, blocks: state.known.blocks.filter(({ id }) => id !== before.id) };
  if (state.selected === before.id) state.selected = '';
  return true;
}
