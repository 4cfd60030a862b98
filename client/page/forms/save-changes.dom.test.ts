import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ApiError } from '../asking/ask-server.ts';
import { type Change, withChanges } from '../rules/record-changes.ts';
import { saveChanges } from './save-changes.ts';

const before = {
  phone: '1',
  note: '',
  owners: [
    { id: 'a', shares: 1 },
    { id: 'b', shares: 2 },
  ],
};
const words = { nameOf: ({ path }: Change) => path.join(' ') };

/** A server that keeps a record as it does, and refuses what somebody else has changed. */
function keeping(kept: typeof before) {
  return async (changes: readonly Change[]) => {
    const { record, conflicts } = withChanges(kept, changes);
    if (conflicts.length > 0) throw new ApiError(409, { code: 'changed_meanwhile', conflicts });
    return record;
  };
}
const dialog = () => vi.waitUntil(() => document.querySelector('dialog'), { timeout: 5000 });

test('whoever changed the same thing says whose counts, also where the other one took it away', async () => {
  const after = { phone: '2', note: 'Mine', owners: [{ id: 'a', shares: 5 }, before.owners[1]!] };
  const kept = { ...before, phone: '3', owners: [before.owners[1]!] };
  const saved = saveChanges({ before, after }, keeping(kept), words);
  const asked = [...(await dialog()).querySelectorAll('fieldset')];
  expect(asked.map((choice) => choice.textContent)).toEqual([
    'phoneYours: 2Theirs: 3',
    'owners aYours: {"id":"a","shares":5}Theirs: removed',
  ]);
  await userEvent.click(asked[0]!.querySelector('[value="theirs"]')!);
  await userEvent.click(document.querySelector('dialog [type="submit"]')!);
  expect(await saved).toEqual({ phone: '3', note: 'Mine', owners: [before.owners[1], { id: 'a', shares: 5 }] });
  expect(document.querySelector('dialog')).toBeNull();
});

test('whoever is writing as the question comes does not answer it', async () => {
  const note = document.createElement('textarea');
  document.body.append(note);
  note.focus();
  const saved = saveChanges({ before, after: { ...before, phone: '2' } }, keeping({ ...before, phone: '3' }), words);
  const asked = dialog();
  await userEvent.keyboard('One{Enter}');
  const question = await asked;
  await userEvent.keyboard('{Enter}two');
  expect([question.isConnected, document.activeElement, note.value]).toEqual([true, question, 'One\n']);
  question.close();
  expect(await saved).toBeUndefined();
  note.remove();
});

test('who turns back has saved nothing', async () => {
  const saved = saveChanges({ before, after: { ...before, phone: '2' } }, keeping({ ...before, phone: '3' }), words);
  (await dialog()).close();
  expect(await saved).toBeUndefined();
});
