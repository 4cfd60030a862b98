// How shareholders are written and kept.
import { readAmount } from '#page/rules/amounts.ts';
import { type EntryEdits, editedEntries } from '#page/rules/entry-edits.ts';
import { SHARES } from './numbers.ts';
import type { CompanyHolder } from './records.ts';

export type HolderEdits = EntryEdits<CompanyHolder>;

/** A row without a name and shares is no shareholder. */
const isFilled = ({ name, shares }: CompanyHolder): boolean => !!(name.trim() || shares.trim());

/** What there is to save. */
export function editedHolders(edits: HolderEdits): { before: CompanyHolder[]; after: CompanyHolder[] } {
  const { before, after } = editedEntries(edits);
  return { before, after: after.filter(isFilled) };
}

export const emptyHolder = (id: string): CompanyHolder => ({ id, name: '', email: '', address: '', shares: '' });

/** As the register keeps what was written. */
export const keptHolder = (holder: CompanyHolder): CompanyHolder | undefined =>
  isFilled(holder)
    ? {
        ...holder,
        name: holder.name.trim(),
        email: holder.email.trim(),
        shares: readAmount(holder.shares, SHARES) ?? holder.shares,
      }
    : undefined;
