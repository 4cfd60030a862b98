// The orders in which the folder store shows its items.
import { kindOf, type Listed } from './cloud-entry.ts';

export const SORTS = ['name', 'kind', 'date', 'size', 'tags'] as const;
export type Sort = (typeof SORTS)[number];

// Made once: it takes longer to make than a folder to sort.
let collator: Intl.Collator | undefined;

/** As people read names: file 2 before file 10, and report equal to Report. */
export function cloudOrder(one: string, other: string): number {
  collator ??= new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
  return collator.compare(one, other);
}

const RULES: Record<Sort, (one: Listed, other: Listed) => number> = {
  name: () => 0,
  kind: (one, other) =>
    Number(other.kind === 'folder') - Number(one.kind === 'folder') ||
    (one.kind === 'folder' ? 0 : cloudOrder(kindOf(one.name), kindOf(other.name))),
  date: ({ modifiedAt: one = '' }, { modifiedAt: other = '' }) => (one === other ? 0 : one < other ? 1 : -1),
  size: (one, other) => Number(one.kind === 'folder') - Number(other.kind === 'folder') || (other.size || 0) - (one.size || 0),
  tags: ({ tags: one = [] }, { tags: other = [] }) =>
    Number(other.length > 0) - Number(one.length > 0) || cloudOrder(one[0] ?? '', other[0] ?? ''),
};

export function cloudSorted(entries: readonly Listed[], sort: string): Listed[] {
  const rule = Object.hasOwn(RULES, sort) ? RULES[sort as Sort] : RULES.name;
  return [...entries].sort((one, other) => rule(one, other) || cloudOrder(one.name, other.name));
}
