import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { testAuthenticator } from '../identity/authenticator.fixture.ts';
import { ORIGIN, testPlatform, type Visitor } from '../platform.fixture.ts';
import { decide } from './store.ts';

const { platform, signedIn } = testPlatform();
const PROFILE = { legalName: ' Anna Berg ', dateOfBirth: '1988-03-14', nationality: 'AT', residenceCountry: 'DE' };
let anna: Visitor;
let id: string;
let picture: string;

let requestId = '';
const send = (step: string, type: string, ...contents: string[]) =>
  anna.post(`/kyc/api/documents/${step}`, {
    type,
    requestId,
    files: contents.map((contentBase64, place) => ({ name: `${place}.jpg`, contentBase64 })),
  });

beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  id = (await anna.get('/api/mailboxes')).body.identity.id;
  const bytes = await sharp({ create: { width: 900, height: 600, channels: 3, background: '#7f172a' } })
    .jpeg()
    .toBuffer();
  picture = bytes.toString('base64');
});

test('each step opens the next one, closes with what was sent, and opens again when staff ask', async () => {
  expect((await send('id', 'passport', picture)).status).toBe(409);
  expect((await anna.post('/kyc/api/profile', { ...PROFILE, dateOfBirth: '1988-02-30' }, {}, 'PUT')).status).toBe(400);
  const { body: saved } = await anna.post('/kyc/api/profile', PROFILE, {}, 'PUT');
  expect([saved.profile.legalName, saved.missing, saved.open]).toEqual([
    'Anna Berg',
    ['id', 'address', 'bio'],
    { id: true, address: false, bio: false },
  ]);
  requestId = 'passport';
  // Browsers send a request again by themselves when its connection breaks off.
  await send('id', 'passport', picture, picture);
  const { body: sent } = await send('id', 'passport', picture, picture);
  requestId = '';
  expect([sent.documents.id.files.length, sent.open]).toEqual([2, { id: false, address: true, bio: false }]);
  expect((await send('id', 'passport', picture)).status).toBe(409);

  decide(platform.database, id, { decision: 'reject', steps: ['id'], note: 'Too dark.' });
  const { body: refused } = await anna.get('/kyc/api/status');
  expect([refused.state, refused.missing, refused.open.id]).toEqual(['rejected', ['id', 'address', 'bio'], true]);
  const { body: again } = await send('id', 'national-id', picture);
  expect([again.state, again.documents.id.type, again.documents.id.files.length, again.decision]).toEqual([
    'incomplete',
    'national-id',
    1,
    undefined,
  ]);
});

test('a refusal in words alone ends with the corrected details', async () => {
  const before = (await anna.get('/kyc/api/status')).body.state;
  decide(platform.database, id, { decision: 'reject', steps: [], note: 'Write your whole name.' });
  const { body: refused } = await anna.get('/kyc/api/status');
  expect([refused.state, refused.missing.includes('profile')]).toEqual(['rejected', true]);
  const { body: corrected } = await anna.post('/kyc/api/profile', { ...PROFILE, legalName: 'Anna Maria Berg' }, {}, 'PUT');
  expect([corrected.state, corrected.decision]).toEqual([before, undefined]);
});

test('papers are seen by their owner and nobody else', async () => {
  const small = await anna.get('/kyc/api/thumb/id/0');
  expect([small.status, small.headers.get('Content-Type')]).toEqual([200, 'image/webp']);
  expect((await anna.get('/kyc/api/file/id/0')).headers.get('Content-Type')).toBe('image/jpeg');
  expect((await anna.get('/kyc/api/file/id/1')).status).toBe(404);
  const elena = await signedIn('second@zunt.example');
  expect((await elena.get('/kyc/api/file/id/0')).status).toBe(404);
});

test('what is no picture or PDF is refused, and so is a fourth file; nothing of it is kept', async () => {
  expect((await send('address', 'utility-bill', picture, Buffer.from('<svg>').toString('base64'))).status).toBe(400);
  expect((await send('address', 'utility-bill', picture, picture, picture, picture)).body.error).toBe('At most 3 files');
  expect((await anna.get('/kyc/api/status')).body.documents.address.files).toEqual([]);
});

test('a bio scan needs a passkey that answers, and counts by itself only when the face did what was asked', async () => {
  const device = testAuthenticator(ORIGIN);
  const scan = async (changed: object = {}, setup = true) => {
    const { body: options } = await anna.post('/kyc/api/bio/options');
    expect(options.setup).toBe(setup);
    return anna.post('/kyc/api/bio', {
      challengeToken: options.token,
      credential: setup ? device.create(options) : device.confirm(options),
      setup,
      device: 'Mac',
      faceToken: options.faceToken,
      location: { latitude: 48.2, longitude: 16.4, accuracy: 12, observedAt: new Date().toISOString() },
      photos: Array.from({ length: 4 }, () => `data:image/jpeg;base64,${picture}`),
      presence: [1, 1, 1, 1],
      motion: 0.1,
      face: { seen: options.actions },
      ...changed,
    });
  };
  expect((await scan()).status).toBe(409);
  await send('address', 'utility-bill', picture);
  expect((await scan({ faceToken: 'left,right,blink 9999999999999 made-up' })).status).toBe(403);
  expect((await scan({ credential: testAuthenticator(ORIGIN).confirm({ token: '', options: { challenge: 'x' } }) })).status).toBe(403);

  const { body: unseen } = await scan({ presence: null, face: { seen: [] } });
  expect([unseen.state, unseen.bio.needsReview, unseen.bio.photos]).toEqual(['review', true, 4]);
  decide(platform.database, id, { decision: 'reject', steps: ['bio'] });
  // The passkey's name alone proves nothing.
  expect((await scan({ setup: true }, false)).status).toBe(409);
  expect((await scan({}, false)).body.bio.needsReview).toBe(false);
});

test('a verified member keeps the legal details that were verified', async () => {
  decide(platform.database, id, { decision: 'approve' });
  expect((await anna.post('/kyc/api/profile', { ...PROFILE, legalName: 'Somebody Else' }, {}, 'PUT')).status).toBe(409);
  decide(platform.database, id);
});
