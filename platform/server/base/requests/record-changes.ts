// Writes to a record that several people keep: each says what it changed and what it saw there.
import { type Change, withChanges } from '#page/rules/record-changes.ts';
import { refuse } from '../refusal.ts';
import { anything, type Field, list, record, text } from './fields.ts';

const MOST_CHANGES = 10_000;

const changes = list(record({ path: list(text), from: anything, to: anything, sent: anything }), MOST_CHANGES);

/** Only its shape is looked at here: what comes of it is read as a whole record. */
export const recordChanges: Field<Change[]> = (given, name) => {
  const read = changes(given, name);
  if (read.some(({ path }) => path.length === 0 || path.length > 12)) refuse(400, 'This request could not be read.', { field: name });
  return read;
};

/** The record with these changes. Where somebody else changed the same in the meantime, the person is asked whose counts. */
export function merged<Of extends object>(kept: Of, wanted: readonly Change[]): Of {
  const { record: next, conflicts } = withChanges(kept, wanted);
  if (conflicts.length > 0) refuse(409, 'Somebody else changed this in the meantime.', { code: 'changed_meanwhile', conflicts });
  return next;
}
