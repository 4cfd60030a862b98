import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';
import { draftOwner } from './drafts.ts';

const DRAFTS = '/exchange/register/drafts';
const { signedIn } = testPlatform();

test('a draft is kept with its revision, each save once, and never among somebody else’s', async () => {
  const anna = await signedIn('member@zunt.example');
  const jonas = await signedIn('second@zunt.example');
  const save = (revision: number, operation: string, value: string, visitor = anna, query = '') =>
    visitor.post(
      DRAFTS + query,
      { key: 'plc|new', fields: [{ key: 'issuer:1', type: 'text', value, checked: false }], revision, operation },
      {},
      'PUT',
    );
  expect((await save(0, 'one', 'Vela')).body.draft.revision).toBe(1);
  expect((await save(0, 'one', 'Vela')).body.draft.revision).toBe(1);
  expect((await save(0, 'two', 'Other')).status).toBe(409);
  expect((await save(1, 'three', 'Velasund')).body.draft).toMatchObject({ revision: 2, operation: 'three' });
  expect((await save(0, 'four', 'Anna’s', jonas, `?owner=${draftOwner('member')}`)).status).toBe(403);
  expect((await jonas.get(DRAFTS)).body).toEqual({ owner: draftOwner('second'), drafts: {} });
  expect((await anna.get(DRAFTS)).body.drafts['plc|new'].fields[0].value).toBe('Velasund');
});
