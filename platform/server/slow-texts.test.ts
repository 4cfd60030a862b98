import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { withChanges } from '#page/rules/record-changes.ts';
import { documentText } from './base/words/document-text.ts';
import { wordFile } from './base/words/word-file.fixture.ts';
import { composeSheet } from './exchange/compose.ts';
import { guideAnswer } from './ixo/guide.ts';
import { chatAnswer } from './ixo/tasks.ts';
import { testPlatform } from './platform.fixture.ts';

const { signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const send = (bodyHtml: string) =>
  anna.post('/api/mail/send', {
    profile: 'member',
    to: 'second@zunt.example',
    body: 'x',
    bodyHtml,
    signatureRemoved: true,
    confirmation_phrase: 'SEND MAIL',
  });
const addContacts = (contacts: string) => anna.post('/api/contacts/import', `{"profile":"member","contacts":[${contacts}]}`);

const fields = Array.from({ length: 10_000 }, (_, place) => ({ path: [`field ${place}`], to: place }));
const chats = Array.from({ length: 300_000 }, (_, place) => `direct:${place}`);

const packed = new Uint8Array(wordFile('<w:p>'.repeat(4_000_000)));

/** For how long others had no answer at a stretch. A busy machine lengthens it, so it says something only beside that of a plain mail. */
async function heldUp(read: () => unknown) {
  const delay = monitorEventLoopDelay();
  delay.enable();
  await read();
  await setTimeout(20);
  delay.disable();
  return delay.max;
}

await send('x');

test.each([
  ['a Word file', () => documentText(packed)],
  ['a term sheet', () => composeSheet(`Issuer:${' '.repeat(3000)}x\u2028y`)],
  ['a question', () => guideAnswer({ message: `open ${'?'.repeat(20_000)} x`, area: '' })],
  ['a draft', () => chatAnswer('shorter', { body: `${' '.repeat(60_000)}x` })],
  ['a mail of nothing but tags', async () => expect((await send('<b>'.repeat(10_000_000))).status).toBe(413)],
  ['a mail of many tags', async () => expect((await send('<b>x</b>'.repeat(30_000))).status).toBe(200)],
  ['a million contacts', async () => expect((await addContacts(`${'{},'.repeat(1_000_000)}{}`)).status).toBe(413)],
  ['more contacts than an import takes', async () => expect((await addContacts(`${'{},'.repeat(1000)}{}`)).status).toBe(413)],
  ['a change of thousands of fields', () => withChanges({}, fields)],
  [
    'a list of more chats than anybody has',
    async () => expect((await anna.post('/api/messages/archived', { profile: 'member', archived: chats }, {}, 'PUT')).status).toBe(413),
  ],
])('%s that is made to be slow holds up nobody', async (_, read) => {
  const byPlainMail = await heldUp(() => send('some words '.repeat(20_000)));
  expect(await heldUp(read)).toBeLessThan(50 * byPlainMail);
});
