import { expect, test } from 'vitest';
import { afterSave, type EntryEdits, editedEntries, newEntries, withEdit } from './entry-edits.ts';
import { changesBetween } from './record-changes.ts';

interface Owner {
  id: string;
  shares: string;
}
const owner = (id: string, shares: string): Owner => ({ id, shares });
const [anna, marta] = [owner('anna', '400'), owner('marta', '100')];

test('only what was changed is told, measured against what was seen first', () => {
  let edits: EntryEdits<Owner> = withEdit({}, 'anna', anna, owner('anna', '5'));
  // The list has changed meanwhile, and the person goes on writing.
  edits = withEdit(edits, 'anna', owner('anna', '400000'), owner('anna', '500'));
  edits = withEdit(edits, 'elena', undefined, owner('elena', '7'));
  edits = withEdit(edits, 'marta', marta, undefined);
  const { before, after } = editedEntries(edits);
  expect(changesBetween({ owners: before }, { owners: after })).toEqual([
    { path: ['owners', 'anna', 'shares'], from: '400', to: '500' },
    { path: ['owners', 'marta'], from: marta },
    { path: ['owners', 'elena'], to: owner('elena', '7') },
  ]);
  expect(newEntries(edits)).toEqual([owner('elena', '7')]);
  expect(withEdit(withEdit({}, 'anna', anna, undefined), 'anna', anna, anna)).toEqual({});
});

test('what is written while a save is on its way goes on from what was saved', () => {
  const sent = withEdit(withEdit({}, 'anna', anna, owner('anna', ' 5 ')), 'marta', marta, undefined);
  const now = withEdit(sent, 'anna', anna, owner('anna', '50'));
  expect(afterSave(now, sent, ({ id, shares }) => owner(id, shares.trim()))).toEqual({
    anna: { was: owner('anna', '5'), now: owner('anna', '50') },
  });
});

test('what somebody takes back while it is being saved is taken back by the next save', () => {
  const kept = (written: Owner): Owner => written;
  const [less, elena] = [owner('anna', '5'), owner('elena', '7')];
  const sent = withEdit(withEdit(withEdit({}, 'anna', anna, less), 'marta', marta, undefined), 'elena', undefined, elena);
  const now = withEdit(withEdit(withEdit(sent, 'anna', anna, anna), 'marta', marta, marta), 'elena', undefined, undefined);
  expect(now).toEqual({});
  expect(afterSave(now, sent, kept)).toEqual({ anna: { was: less, now: anna }, marta: { now: marta }, elena: { was: elena } });
});
