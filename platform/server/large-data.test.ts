import { expect, test } from 'vitest';
import { testPlatform } from './platform.fixture.ts';
import { subsystems } from './subsystems.ts';

const { platform, signedIn } = testPlatform();

test('a busy member has thousands of mails, contacts and messages; nobody else reads them', async () => {
  for (const subsystem of subsystems) subsystem.seedMuch?.(platform);
  const [member, second, third] = await Promise.all(['member', 'second', 'third'].map((name) => signedIn(`${name}@zunt.example`)));
  expect((await member!.get('/api/contacts?profile=member')).body.contacts.length).toBeGreaterThan(1490);
  const { messages, more } = (await member!.get('/api/messages?profile=member&target=direct:second')).body;
  expect([messages.length, more, messages.at(-1).sentAt > messages[0].sentAt]).toEqual([100, true, true]);
  expect((await second!.get('/api/messages?profile=second&target=direct:member')).body.messages).toEqual(messages);
  expect((await third!.get('/api/messages?profile=member&target=direct:second')).status).toBe(403);
  expect((await third!.get('/api/contacts?profile=member')).status).toBe(403);
  expect((await member!.get('/api/mail?profile=member&folder=inbox&top=5000')).body.messages.length).toBeGreaterThan(1000);
});
