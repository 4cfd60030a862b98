import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();

test('who has no documents applies in words, talks with the review team, and applies again when asked', async () => {
  const marta = await signedIn('third@zunt.example');
  const admin = await signedIn('admin@zunt.example');
  const application = { reason: 'Lost', declaration: 'I am Marta', residenceDescription: 'Graz', consent: true, language: 'en' };
  const apply = (more = {}) => marta.post('/kyc/api/assisted', { ...application, ...more });
  expect((await apply()).status).toBe(409);
  const profile = { legalName: 'Marta Keller', dateOfBirth: '1990-01-02', nationality: 'AT', residenceCountry: 'AT' };
  await marta.post('/kyc/api/profile', profile, {}, 'PUT');
  expect((await apply({ consent: false })).status).toBe(400);
  // The second time because the answer was lost.
  for (const _ of 'ab')
    expect((await apply({ requestId: 'applied' })).body).toMatchObject({
      state: 'review',
      missing: [],
      open: { id: false },
      assisted: { route: 'no-documents' },
    });
  expect((await apply()).status).toBe(409);

  const staff = '/admin/api/kyc/third';
  const question = { text: 'Who knows you?', requestId: 'the-first-question' };
  for (let time = 0; time < 2; time += 1) await admin.post(`${staff}/assisted/messages`, question);
  expect((await marta.post(`${staff}/assisted/messages`, question)).status).toBeGreaterThanOrEqual(401);
  expect((await marta.get('/kyc/api/status')).body.assisted.messages).toMatchObject([{ role: 'reviewer', text: 'Who knows you?' }]);
  const announced = async (): Promise<number> => (await marta.get('/api/messages/relay-inbox?profile=third')).body.messages.length;
  expect(await announced()).toBe(1);
  const { seen } = (await admin.get(staff)).body;
  await marta.post('/kyc/api/assisted/messages', { text: 'My sister', requestId: 'the-first-answer' });
  expect((await admin.post(`${staff}/decision`, { decision: 'reject', note: 'Say more', steps: [], seen })).status).toBe(409);
  await admin.post(`${staff}/decision`, { decision: 'reject', note: 'Say more', steps: [] });
  expect([(await apply({ declaration: 'I am Marta of Graz' })).body.state, await announced()]).toEqual(['review', 0]);
  expect((await admin.get(staff)).body.assisted).toMatchObject({
    declaration: 'I am Marta of Graz',
    submissionHistory: [{ declaration: 'I am Marta', profile: { legalName: 'Marta Keller' } }],
  });
  await admin.post(`${staff}/decision`, { decision: 'reject', note: 'Show your face', steps: ['bio'] });
  expect((await marta.get('/kyc/api/status')).body).toMatchObject({ missing: ['bio'], open: { id: false, address: false, bio: true } });
  expect(await announced()).toBe(1);
  await admin.post(`${staff}/decision`, { decision: 'approve', note: '', steps: [] });
  expect((await marta.get('/kyc/api/status')).body.state).toBe('operative');
});
