import sharp from 'sharp';
import { expect, test } from 'vitest';
import { testPlatform } from '../platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');

test('a card is its mailbox’s own; in a chat it stays as it was sent', async () => {
  const { cards } = (await anna.get('/api/business-cards?profile=member')).body;
  expect(cards[0]).toMatchObject({ id: 'card-berg', name: 'Anna Berg' });
  expect((await jonas.get(cards[0].view)).status).toBe(404);
  expect((await jonas.get('/api/business-cards?profile=member')).status).toBe(403);
  const send = (visitor: typeof anna, profile: string, target: string) =>
    visitor.post('/api/messages', { profile, target, businessCard: 'card-berg' });
  expect((await send(jonas, 'second', 'direct:member')).status).toBe(404);
  const { message } = (await send(anna, 'member', 'direct:second')).body;
  await anna.post('/api/business-cards/card-berg?profile=member', undefined, {}, 'DELETE');
  const shown = await jonas.get(`/api/message-card-view/${message.id}?profile=second&target=direct:member`);
  expect([shown.status, shown.headers.get('content-type')]).toEqual([200, 'text/html; charset=utf-8']);
  const marta = await signedIn('third@zunt.example');
  expect((await marta.get(`/api/message-card-view/${message.id}?profile=third&target=direct:member`)).status).toBe(404);
});

test('a card is made once, in one of the designs, and belongs to its mailbox', async () => {
  const card = { profile: 'second', requestId: 'made', name: ' Jonas ', lines: ['Counsel', ''], foot: 'x', design: 'night' };
  for (let time = 0; time < 2; time += 1) await jonas.post('/api/business-cards', card);
  const { cards } = (await jonas.get('/api/business-cards?profile=second')).body;
  expect(cards.map(({ name }: { name: string }) => name)).toEqual(['Jonas Weber', 'Jonas']);
  expect((await jonas.post('/api/business-cards', { ...card, design: '#fff', requestId: '' })).status).toBe(400);
  expect((await anna.post('/api/business-cards', card)).status).toBe(403);
});

test('the pictures of a turn become one that moves', async () => {
  const frame = async (colour: string) =>
    `data:image/png;base64,${(
      await sharp({ create: { width: 38, height: 26, channels: 4, background: colour } })
        .png()
        .toBuffer()
    ).toString('base64')}`;
  const turn = (frames: string[]) =>
    anna.post('/api/business-cards/card-private/turning', { profile: 'member', frames, delays: [900, 60] });
  const { status, headers } = await turn([await frame('#f00'), await frame('#00f')]);
  expect([status, headers.get('content-type')]).toEqual([200, 'image/gif']);
  expect((await turn(['data:image/svg+xml;base64,AA'])).status).toBe(400);
});
