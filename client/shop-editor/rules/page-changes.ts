// What one window changed on a page. Laid over the page as another window saved it meanwhile, nobody's work is lost; laid over it twice,
// as after an answer that never came, it changes nothing more.
import type { ShopBlock, ShopPageDraft } from './record.ts';

/** The fields that were set; null for those that were taken away. */
type Fields<Of> = { [Name in keyof Of]?: Of[Name] | null };

export interface PageChanges {
  page: Fields<Omit<ShopPageDraft, 'blocks'>>;
  /** By id: what was set on a block, or null for one that was taken away. */
  blocks: Record<string, Fields<ShopBlock> | null>;
}

const isSame = (one: unknown, other: unknown): boolean => one === other || JSON.stringify(one) === JSON.stringify(other);

function fieldChanges<Of extends object>(before: Of, after: Of): Fields<Of> {
  const changes: Fields<Of> = {};
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof Of>) {
    if (!isSame(before[name], after[name])) changes[name] = after[name] ?? null;
  }
  return changes;
}

function withFields<Of extends object>(old: Of, changes: Fields<Of>): Of {
  const changed = { ...old, ...changes } as Of;
  for (const name of Object.keys(changes) as (keyof Of)[]) if (changes[name] === null) delete changed[name];
  return changed;
}

const isEmpty = (changes: object): boolean => Object.keys(changes).length === 0;

/** Undefined when the two are alike. */
export function changesBetween(before: ShopPageDraft, after: ShopPageDraft): PageChanges | undefined {
  const { blocks: blocksBefore, ...pageBefore } = before;
  const { blocks: blocksAfter, ...pageAfter } = after;
  const page = fieldChanges(pageBefore, pageAfter);
  const known = new Map(blocksBefore.map((block) => [block.id, block]));
  const blocks: PageChanges['blocks'] = {};
  for (const block of blocksAfter) {
    const old = known.get(block.id);
    const changes = old ? fieldChanges(old, block) : block;
    if (!isEmpty(changes)) blocks[block.id] = changes;
    known.delete(block.id);
  }
  for (const id of known.keys()) blocks[id] = null;
  return isEmpty(page) && isEmpty(blocks) ? undefined : { page, blocks };
}

export function withChanges(page: ShopPageDraft, changes: PageChanges | undefined): ShopPageDraft {
  if (!changes) return page;
  const { blocks, ...rest } = page;
  const there = new Set(blocks.map(({ id }) => id));
  const kept = blocks.flatMap((block) => {
    const change = changes.blocks[block.id];
    return change === null ? [] : [change ? withFields(block, change) : block];
  });
  // A block that came to the page is named whole. What was changed on one that another window took away goes with it.
  const added = Object.entries(changes.blocks).flatMap(([id, change]) => (change?.type && !there.has(id) ? [change as ShopBlock] : []));
  return { ...withFields(rest, changes.page), blocks: [...kept, ...added] };
}
