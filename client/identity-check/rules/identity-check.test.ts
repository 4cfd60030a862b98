import { expect, test } from 'vitest';
import { KYC_STEP_NAMES, type KycStatus } from './kyc-status.ts';
import { sentItems } from './sent-items.ts';
import { rejectionLine, stepNote } from './step-words.ts';

const file = (contentType = 'image/jpeg') => ({ contentType, uploadedAt: '2026-12-22T10:00:00Z' });
const status = (changed: Partial<KycStatus> = {}): KycStatus => ({
  missing: [],
  open: { id: false, address: false, bio: false },
  types: { id: [], address: [] },
  documents: {},
  ...changed,
});
const day = () => 'today';

test('one tile for each paper, numbered where there are several; the bio scan has one for all its pictures', () => {
  const items = sentItems(
    status({
      documents: { id: { files: [file(), file('application/pdf')] }, address: { files: [file()] } },
      bio: { at: '2026-12-23T10:00:00Z', photos: 3 },
    }),
    KYC_STEP_NAMES,
    day,
  );
  expect(items.map(({ title, pdf, more }) => [title, pdf, more])).toEqual([
    ['Identity document · 1', false, false],
    ['Identity document · 2', true, false],
    ['Proof of address', false, false],
    ['Bio scan', false, false],
    ['Bio scan', false, true],
    ['Bio scan', false, true],
  ]);
});

test.each<[string, Partial<KycStatus>]>([
  ['Passed', { state: 'operative', decision: { decision: 'reject', steps: ['bio'] } }],
  ['Not accepted', { state: 'rejected', decision: { decision: 'reject', steps: ['bio'] } }],
  ['With the administrator', { state: 'review', decision: { decision: 'reject', steps: ['id'] } }],
  ['Done', { state: 'screening' }],
])('a bio scan is "%s"', (word, changed) => {
  const [item] = sentItems(status({ bio: { at: '2026-12-23T10:00:00Z', photos: 1 }, ...changed }), KYC_STEP_NAMES, day);
  expect(item!.detail).toBe(`today · ${word}`);
});

test('a step says why it is closed, and when it is to be sent again', () => {
  const sent = { documents: { id: { files: [file()] } } };
  const open = { id: true, address: false, bio: false };
  expect(stepNote(status({ open }), 'id', day)).toBe('');
  expect(stepNote(status({ open, ...sent }), 'id', day)).toBe('Send it again, as the administrator asks.');
  expect(stepNote(status(sent), 'id', day)).toMatch(/^Sent today - kept/);
  expect(stepNote(status(sent), 'address', day)).toBe('Next, once your identity document is sent.');
});

test('a refused check names what is to be sent again', () => {
  expect(rejectionLine(status({ state: 'rejected' }))).toBe('What to do: ask the administrator.');
  expect(rejectionLine(status({ state: 'rejected', decision: { decision: 'reject', steps: ['id', 'bio'], note: 'Too dark.' } }))).toBe(
    'What to do: Too dark. Send again: Identity document, Bio scan.',
  );
  expect(rejectionLine(status({ state: 'review', decision: { note: 'Too dark.' } }))).toBe('');
});
