import { beforeAll, expect, test } from 'vitest';
import type { KycListItem, KycReview } from '#identity-check/rules/review.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';

const { signedIn } = testPlatform();
const KYC = '/admin/api/kyc';
let pavel: Visitor;
beforeAll(async () => {
  pavel = await signedIn('admin@zunt.example');
});
const read = async (): Promise<KycReview> => (await pavel.get(`${KYC}/seller`)).body;
const decide = (body: object) => pavel.post(`${KYC}/seller/decision`, { note: '', steps: [], ...body });

test('staff see the papers of a check, and nobody else does', async () => {
  const { items } = (await pavel.get(KYC)).body as { items: KycListItem[] };
  expect(items).toMatchObject([{ id: 'seller', state: 'review', screening: 'hit', hits: 1, files: { id: [{ ravav: 0 }], bio: 1 } }]);
  const picture = `${KYC}/seller/thumb/id/0`;
  expect((await pavel.get(picture)).status).toBe(200);
  for (const who of ['member@zunt.example', 'seller@zunt.example']) {
    const member = await signedIn(who);
    for (const path of [KYC, `${KYC}/seller`, picture]) expect((await member.get(path)).status).toBeGreaterThanOrEqual(401);
  }
});

test('of two people at one review the later learns what the first decided, and all of it stays in the history', async () => {
  const { seen } = await read();
  expect((await decide({ decision: 'reject', seen })).status).toBe(400);
  expect((await decide({ decision: 'reject', note: 'Your card is cut off', steps: ['id'], seen })).status).toBe(200);
  expect((await decide({ decision: 'approve', seen })).body.error).toMatch(/^Pavel Novák decided on this meanwhile/);
  const rejected = await read();
  expect(rejected).toMatchObject({ state: 'rejected', decision: { decision: 'reject', steps: ['id'] } });
  const elena = await signedIn('seller@zunt.example');
  expect((await elena.get('/kyc/api/status')).body).toMatchObject({
    state: 'rejected',
    decision: { note: 'Your card is cut off' },
    missing: ['id'],
  });
  const asked = async () => (await elena.get('/marketplace/api/bank/holvant/me')).body.asked;
  const words = 'Your identity verification needs something more. Your card is cut off. Please send again: your identity document.';
  expect(await asked()).toEqual([words]);
  await decide({ decision: 'reset', seen: rejected.seen });
  expect(await asked()).toEqual([]);
  await decide({ decision: 'approve' });
  expect((await read()).decisionHistory!.map(({ decision, by }) => `${decision} ${by}`)).toEqual([
    'reject Pavel Novák',
    'reset Pavel Novák',
    'approve Pavel Novák',
  ]);
});
