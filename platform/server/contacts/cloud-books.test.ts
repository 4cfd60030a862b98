import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();

test('an address book elsewhere is read while its owner lets it, and by its own mailbox alone', async () => {
  const [anna, jonas] = [await signedIn('member@zunt.example'), await signedIn('second@zunt.example')];
  const sync = '/api/mailboxes/second/contact-sync';
  const run = (visitor = jonas) => visitor.post(`${sync}/google/run`, {});
  expect((await run()).status).toBe(409);
  const form = { 'Content-Type': 'application/x-www-form-urlencoded' };
  await jonas.post('/auth/contacts/google/answer', 'profile=second&answer=yes', form);
  expect([(await run(anna)).status, (await run()).status]).toEqual([403, 200]);
  expect((await jonas.get(sync)).body.google.lastSyncedAt).toBeTruthy();
  await jonas.post('/demo/contacts/withdrawn', { profile: 'second' });
  expect((await run()).status).toBe(409);
  expect((await jonas.get(sync)).body).toEqual({});
});
