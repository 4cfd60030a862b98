import '#composer/install.ts';
import '#messenger/install.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { actAs, speakingAs } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { mail, server, showMail, shownIds } from './mail.fixture.ts';
import { useMailboxOf, workAsHome, workAsShown } from './mailbox.ts';
import { chooseFromList } from './nav.ts';

beforeEach(() => showMail('A', 'B'));
afterEach(() => vi.restoreAllMocks());

const options = () => services.mail!.mailboxSelectOptions().map(({ value, text }) => [value, text]);

test('all mailboxes can be chosen together where there are several', () => {
  expect(options()).toEqual([
    ['all-mailboxes', 'All my mailboxes'],
    ['A', 'A — A@zunt.example'],
    ['B', 'B — B@zunt.example'],
  ]);
  showMail('A');
  expect([options(), services.mail!.combinedMail()]).toEqual([[['A', 'A — A@zunt.example']], false]);
});

test('in the list of all, the client works as the mailbox of the message in hand, and returns home', () => {
  state.messages = [mail('1', { profile: 'A' }), mail('2', { profile: 'B' })];
  useMailboxOf('2');
  // Calls, chats and contacts stay those of the chosen one; the assistant goes along.
  expect([state.profile, speakingAs(), document.body.dataset.ixoProfile]).toEqual(['B', 'A', 'B']);
  // A message that is being written keeps its mailbox.
  services.composer = { isOpen: () => true } as typeof services.composer;
  workAsHome();
  expect(state.profile).toBe('B');
  delete services.composer;
  workAsShown();
  expect(state.profile).toBe('A');
  state.selected = state.messages[1];
  workAsShown();
  expect(state.profile).toBe('B');
  state.allMailboxes = false;
  useMailboxOf('1');
  expect(state.profile).toBe('B');
});

test('whoever reads a mail of others among all goes on speaking for themselves', () => {
  state.messages = [mail('1', { profile: 'A' }), mail('2', { profile: 'B' })];
  state.mailboxes = state.mailboxes.map((mailbox) => ({ ...mailbox, isOthers: mailbox.id === 'B' || undefined }));
  useMailboxOf('2');
  expect([state.profile, speakingAs(), document.body.dataset.ixoProfile]).toEqual(['B', 'A', 'A']);
  // Chosen by itself, it is theirs to answer for.
  actAs('B', { chosen: true });
  expect([speakingAs(), document.body.dataset.ixoProfile]).toEqual(['B', 'B']);
});

test('another mailbox brings its own mail, and nothing of the last one stays', async () => {
  server.lists = { 'A inbox': { messages: [mail('a')] }, 'B inbox': { messages: [mail('b')] } };
  Object.assign(state, { allMailboxes: false, messageDirectory: ['old'] });
  $('#mailboxSelect').replaceChildren(...services.mail!.mailboxSelectOptions());
  await services.mail!.loadMessages();
  await services.mail!.switchActiveMailbox('B');
  expect(shownIds()).toEqual(['b']);
  expect(state).toMatchObject({ profile: 'B', homeProfile: 'B', messageDirectory: [] });
  expect($('#mailboxSelect').value).toBe('B');
  // Among all of them new words go out in one's own name.
  await chooseFromList('all-mailboxes');
  expect([speakingAs(), $('#mailboxSelect').value]).toEqual(['A', 'all-mailboxes']);
});
