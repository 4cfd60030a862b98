// Which rows the owners' step has. The list is a field of the step like any other, so the drafts keep it; without it a redraw would put
// what was typed into the wrong rows, or drop it.
import type { FieldValue } from './drafts.ts';

/** An owner of the address book, or the how many-th who is registered here. */
export type OwnerRow = 'card' | `new-${number}`;

export const ROWS = 'ownerRows';

/** The rows of a step that was changed and not saved; nothing when it was not. */
export function keptRows(unsent: readonly FieldValue[]): OwnerRow[] | undefined {
  const kept = unsent.find(({ key }) => key === `${ROWS}:1`);
  return kept && (kept.value.split(' ').filter((row) => /^(?:card|new-\d+)$/.test(row)) as OwnerRow[]);
}

export const numberOf = (row: OwnerRow): number => Number(row.slice('new-'.length)) || 0;
