import { expect, test } from 'vitest';
import { readLetterDraft } from './draft.ts';

const EMPTY = { documentName: '', placed: [], templateId: '', recipientId: '', filingKey: '', savedAt: '' };

test.each([
  [
    { html: '<p>Old</p>', savedAt: 'then' },
    { ...EMPTY, pages: ['<p>Old</p>'], savedAt: 'then' },
  ],
  [
    { pages: ['<p>One</p>', 2], placed: null, filingKey: {} },
    { ...EMPTY, pages: ['<p>One</p>', ''] },
  ],
  [{ documentName: 'No pages' }, undefined],
  [null, undefined],
])('the draft %j is read as %j', (stored, draft) => expect(readLetterDraft(JSON.stringify(stored))).toEqual(draft));

test.each([null, '', '{"pages":['])('%j is no draft', (stored) => expect(readLetterDraft(stored)).toBeUndefined());
