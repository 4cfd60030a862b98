import { expect, test } from 'vitest';
import {
  confirmed,
  type Entries,
  type FieldValue,
  type KeptDraft,
  latestRecords,
  type RegisterDraftEntry,
  reconciled,
  signatureOf,
  stamps,
  submitted,
  takenOver,
  typed,
  withSave,
} from './drafts.ts';

const words = (value: string): FieldValue[] => [{ key: 'issuer:1', type: 'text', value, checked: false }];
const entry = (value: string, more: Partial<RegisterDraftEntry> = {}): RegisterDraftEntry => ({
  ...typed(undefined, { key: 'plc|new', record: '', fields: words(value) }, 10),
  ...more,
});
const draft = (value: string, revision: number, operation = 'theirs'): KeptDraft => ({
  key: 'plc|new',
  record: '',
  fields: words(value),
  committed: false,
  revision,
  operation,
  updatedAt: '2026-12-23T09:41:00Z',
});
const only = (entries: Entries): RegisterDraftEntry => entries['plc|new']!;

test('a save is sent unchanged until it is taken, and what was typed meanwhile still waits', () => {
  const sending = withSave(entry('one'), 'first');
  const later = typed(sending, { key: 'plc|new', record: '', fields: words('two') }, 11);
  expect(withSave(later, 'second').pending).toBe(sending.pending);
  const taken = confirmed(later, sending.pending.version, { revision: 1, updatedAt: 'now' });
  expect(taken).toMatchObject({ dirty: true, revision: 1, fields: words('two') });
  expect(withSave(taken, 'second').pending.body).toMatchObject({ revision: 1, operation: 'second', fields: words('two') });
  expect(confirmed(taken, 11, { revision: 2, updatedAt: 'now' }).dirty).toBe(false);
});

test.each([
  ['nothing here', undefined, draft('theirs', 3), { dirty: false, revision: 3, fields: words('theirs') }],
  ['nothing new here', entry('old', { dirty: false, revision: 2 }), draft('theirs', 3), { dirty: false, fields: words('theirs') }],
  ['new words on what the server has', entry('mine', { revision: 3 }), draft('theirs', 3), { dirty: true, fields: words('mine') }],
  ['new words on something older', entry('mine', { revision: 2 }), draft('theirs', 3), { conflict: true, fields: words('mine') }],
  ['a save whose answer was lost', withSave(entry('mine'), 'lost'), draft('mine', 1, 'lost'), { dirty: false, revision: 1 }],
])('with %s, the server’s draft is looked at', (_, own, theirs, expected) =>
  expect(only(reconciled(own ? { 'plc|new': own } : {}, { 'plc|new': theirs }))).toMatchObject(expected),
);

test('a sent step is not put back; what was typed while it was sent belongs to the record it made', () => {
  const token = { key: 'plc|new', record: '', signature: signatureOf(words('sent')) };
  const clock = stamps(() => 20);
  const plain = submitted({ 'plc|new': entry('sent') }, token, 'a1', clock);
  expect(Object.keys(plain)).toEqual(['plc|new']);
  expect(only(plain)).toMatchObject({ committed: true, dirty: true, record: 'a1' });
  const changed = submitted({ 'plc|new': withSave(entry('sent, and more'), 'x') }, token, 'a1', clock);
  expect(only(changed).committed).toBe(true);
  expect(changed['plc|a1']).toMatchObject({ committed: false, record: 'a1', revision: 0, fields: words('sent, and more') });
  expect(changed['plc|a1']!.pending).toBeUndefined();
  // It goes on from what was sent, or the next save would take that for somebody else's.
  expect(changed['plc|a1']!.fields[0]!.was).toBe('sent');
  const [city] = words('Graz');
  const two = [...words('sent, and more'), { ...city!, key: 'city:1', was: '' }];
  const tokenOfTwo = { ...token, signature: signatureOf([...words('sent'), two[1]!]) };
  const { fields } = submitted({ 'plc|new': entry('', { fields: two }) }, tokenOfTwo, 'a1', clock)['plc|a1']!;
  expect(fields.map(({ same, was }) => [same, was])).toEqual([
    [undefined, 'sent'],
    [true, undefined],
  ]);
  // A record that is saved again keeps its own key.
  const again = submitted({ 'plc|new': entry('newer') }, { ...token, record: 'new' }, '', clock);
  expect(only(again)).toMatchObject({ committed: false, dirty: true });
});

test('what has a button of its own stays when the rest of its step is sent', () => {
  const price: FieldValue = { key: 'own-refPrice:1', type: 'text', value: '1,5', checked: false };
  const fields = [...words('sent'), price, { ...price, key: 'own-isin:1', value: '', same: true }];
  const token = { key: 'plc|a1', record: 'a1', signature: signatureOf(fields) };
  const after = submitted(
    { 'plc|a1': entry('', { key: 'plc|a1', record: 'a1', fields }) },
    token,
    '',
    stamps(() => 20),
  );
  expect(after['plc|a1']).toMatchObject({ committed: false, fields: [price] });
});

test('each tab opens what was worked on last, unless its address says otherwise', () => {
  const entries = { 'plc|new': entry('', { localAt: 5 }), 'plc|a1': entry('', { key: 'plc|a1', record: 'a1', localAt: 9 }) };
  expect(latestRecords(entries, {})).toEqual({ plc: 'a1' });
  expect(latestRecords(entries, { plc: '' })).toEqual({});
  // The one before it was answered later.
  const next = { 'plc|new-2': entry('', { key: 'plc|new-2', record: 'new-2', localAt: 5 }) };
  expect(latestRecords({ ...next, 'plc|new': entry('', { record: 'a1', committed: true, localAt: 9 }) }, {})).toEqual({ plc: 'new-2' });
});

test.each([
  ['own words stay', entry('mine'), entry('theirs', { revision: 4 }), true, false, false],
  ['what is being sent stays', entry('mine', { dirty: false }), entry('theirs'), false, true, false],
  ['something older is not taken', entry('mine', { dirty: false, revision: 2 }), entry('theirs', { revision: 1 }), false, false, false],
  [
    'words that the server has not heard yet stay',
    entry('theirs', { revision: 2 }),
    entry('older', { revision: 2, dirty: false }),
    false,
    false,
    false,
  ],
  ['the same is not taken again', entry('same'), entry('same'), false, false, false],
  [
    'nor is what came from the server meanwhile',
    entry('same', { dirty: false, operation: 'one' }),
    entry('same', { dirty: false }),
    false,
    false,
    false,
  ],
  ['newer words are taken', entry('mine', { dirty: false }), entry('theirs'), false, false, true],
])('from another window, %s', (_, own, theirs, mine, sending, taken) => {
  const asked = { isMine: () => mine, isSending: () => sending };
  expect('plc|new' in takenOver({ 'plc|new': own }, { 'plc|new': theirs }, asked)).toBe(taken);
});
