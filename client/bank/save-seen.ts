// Staff save a record that a colleague may have open too. What only one of them changed stays; of what both changed they see both.

import { type Edit, type RecordWords, saveChanges } from '#page/forms/save-changes.ts';
import { type Change, withChanges } from '#page/rules/record-changes.ts';

const laidOver = <Of extends object>(record: Of, changes: Change[]): Of => withChanges(record, changes, { insist: true }).record;

/** Sends what is wanted, with what was seen of it. */
export async function saveSeen<Of extends object, Answer>(
  edit: Edit & { before: Of },
  send: (wanted: Of & { seen: Of }) => Promise<Answer>,
  words: RecordWords,
): Promise<Answer> {
  const { before } = edit;
  const answer = await saveChanges(
    edit,
    (changes) => {
      const seen = laidOver(
        before,
        changes.map(({ path, from }) => ({ path, to: from })),
      );
      return send({ ...laidOver(before, [...changes]), seen });
    },
    words,
  );
  if (!answer) throw new Error('Not saved. What you changed is still here.');
  return answer;
}
