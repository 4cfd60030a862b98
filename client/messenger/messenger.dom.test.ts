import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { closeChat, createMessageGroup, loadTeamMessages, onTeamMessageSubmit, selectChat, stageTeamMessageFiles } from './chat.ts';
import { loadMessageDirectory } from './chat-list/directory.ts';
import { chatEntries } from './chat-list/entries.ts';
import { loadMessageLatest } from './chat-list/latest.ts';
import { startForward } from './conversation/message-actions.ts';
import { pollChat } from './conversation/poll.ts';
import { type Asked, drawings, member, message, messageTone, notices, posted, server, showChats, view } from './messenger.fixture.ts';
import { chatKey } from './place.ts';
import type { ChatMessage } from './services.ts';
import { installPosDemoInvitation } from './writing/pos-invitation.ts';
import { hasUnsent, leftWords } from './writing/unsent.ts';
import { beginDraft, endDraft } from './writing/writing-box.ts';
import './writing/writing.css';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));
vi.mock(import('./view.ts'), async () => {
  const { view } = await import('./messenger.fixture.ts');
  return { installMessagesWindow: () => view };
});

const open = (id: string): Promise<void> => selectChat(chatEntries().find(({ key }) => key.endsWith(id))!);
const box = (): HTMLTextAreaElement => $('#teamMessageBody');
/** Pages by conversation; what is posted is stored. */
function keepConversations(pages: Record<string, ChatMessage[]>): void {
  server.answer = ({ method, path, query, body }: Asked) => {
    if (method === 'POST' && path === '/api/messages') return { message: message('sent', { body: String(body.body), senderId: 'anna' }) };
    return path === '/api/messages' ? { messages: pages[query.target!] ?? [], stamp: 's' } : {};
  };
}

beforeEach(showChats);
afterEach(() => {
  closeChat();
  vi.restoreAllMocks();
});

test('a late answer is not drawn under another name', async () => {
  let answerLate = (_: object): void => {};
  const late = new Promise<object>((resolve) => {
    answerLate = resolve;
  });
  server.answer = ({ query }) => (query.target === 'direct:jonas' ? late : { messages: [message('from Marta')] });
  void open('jonas');
  await open('marta');
  answerLate({ messages: [message('from Jonas')] });
  await loadTeamMessages();
  expect(drawings).toEqual(['from Marta', 'from Marta']);
});

test('a poll draws what changed and sounds for a new message of somebody else alone', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const messages = [message('one')];
  const pages = { 'direct:jonas': messages };
  keepConversations(pages);
  await open('jonas');
  const polled = async (page: ChatMessage[]): Promise<number[]> => {
    pages['direct:jonas'] = page;
    const before = drawings.length;
    messageTone.mockClear();
    await pollChat();
    return [drawings.length - before, messageTone.mock.calls.length];
  };
  expect(await polled(messages)).toEqual([0, 0]);
  const liked = [message('one', { reactions: { anna: '👍' } })];
  expect(await polled(liked)).toEqual([1, 0]);
  expect(await polled([...liked, message('two')])).toEqual([1, 1]);
  expect(await polled([...liked, message('two'), message('mine', { senderId: 'anna' })])).toEqual([1, 0]);
  await open('marta');
  pages['direct:jonas'] = [message('three')];
  await open('jonas');
  expect(messageTone).not.toHaveBeenCalled();
  vi.useRealTimers();
});

const editing = (id: string) => ({ editing: id, who: 'Edit message', what: 'tpyo', picture: '' });

test('what is written belongs to its chat, with the answer or edit in progress', async () => {
  keepConversations({});
  await open('jonas');
  box().value = 'half a thought';
  beginDraft(editing('m1'), 'tpyo');
  expect(box().value).toBe('tpyo');
  endDraft();
  expect(box().value).toBe('half a thought');
  beginDraft(editing('m1'), 'tpyo');
  await open('marta');
  expect([box().value, state.messageDraft]).toEqual(['', undefined]);
  box().value = 'For Marta';
  beginDraft({ replyTo: 'm7', who: 'Marta', what: 'When?', picture: '' });
  await open('jonas');
  expect([box().value, state.messageDraft?.editing]).toEqual(['tpyo', 'm1']);
  await open('marta');
  expect([box().value, state.messageDraft?.replyTo]).toEqual(['For Marta', 'm7']);
  await open('jonas');

  box().value = 'typo';
  server.answer = ({ method }) => (method === 'PATCH' ? { error: 'Messages can be changed for 15 minutes.', status: 409 } : {});
  await onTeamMessageSubmit();
  expect([notices(), box().value, state.messageDraft?.editing]).toEqual([['Messages can be changed for 15 minutes.'], 'typo', 'm1']);
  server.answer = ({ method }) => (method === 'PATCH' ? { message: message('m1', { body: 'typo' }) } : {});
  await onTeamMessageSubmit();
  expect([box().value, state.messageDraft, drawings.at(-1), posted()]).toEqual(['half a thought', undefined, 'm1: typo', []]);
});

test('a window that was not written in leaves alone what another one on the page keeps', async () => {
  keepConversations({});
  await open('jonas');
  box().value = 'half a thought';
  await open('marta');
  const [key] = Object.keys(sessionStorage).filter((one) => sessionStorage[one].includes('half a thought'));
  await open('jonas');
  sessionStorage[key!] = JSON.stringify({ text: 'a whole one' });
  await open('marta');
  await open('jonas');
  expect(box().value).toBe('a whole one');
  box().value = '';
  await open('marta');
  expect(sessionStorage[key!]).toBeUndefined();
});

test('what was refused comes back to its own chat, and mixes with nothing that is written in another', async () => {
  keepConversations({});
  await open('jonas');
  box().value = 'before';
  beginDraft(editing('m2'), 'later');
  server.answer = ({ method }) => (method === 'PATCH' ? { error: 'No.', status: 409 } : {});
  const sending = onTeamMessageSubmit();
  await open('marta');
  box().value = 'For Marta';
  await sending;
  expect([box().value, state.messageDraft]).toEqual(['For Marta', undefined]);
  await open('jonas');
  expect([box().value, state.messageDraft?.editing]).toEqual(['later', 'm2']);
  endDraft();
  expect(box().value).toBe('before');
});

test('what is written to go encrypted stays in the page’s memory', async () => {
  keepConversations({});
  const onDevice = () => JSON.stringify({ ...sessionStorage });
  await open('jonas');
  box().value = 'for everybody';
  await open('marta');
  expect(onDevice()).toContain('for everybody');
  state.messageSealed = true;
  await open('jonas');
  box().value = 'the code';
  await open('marta');
  expect(onDevice()).not.toMatch(/the code|for everybody/);
  await open('jonas');
  expect(box().value).toBe('the code');
  await open('marta');
  state.messageSealed = undefined;
  // The chats are closed, and opened again in the same page.
  const opened: typeof import('./writing/kept-writing.ts') = await import(
    /* @vite-ignore */ `${import.meta.resolve('./writing/kept-writing.ts')}?again`
  );
  expect(opened.readWritten(chatKey('direct:jonas')).text).toBe('the code');
  await open('jonas');
  box().value = '';
  state.messageSealed = undefined;
});

test('a slow forward goes to the chat that was chosen, and changes no chat that is opened meanwhile', async () => {
  keepConversations({});
  await open('jonas');
  startForward(message('m1'));
  let answerLate = (_: object): void => {};
  const late = new Promise<object>((resolve) => {
    answerLate = resolve;
  });
  server.answer = ({ path }) => (path.endsWith('/forward') ? late : {});
  await open('marta');
  expect([state.forwarding, state.messageTarget]).toEqual([undefined, 'direct:marta']);
  await open('jonas');
  box().value = 'a private line';
  answerLate({ message: message('m2') });
  await vi.waitFor(() => expect(notices()).toEqual(['Forwarded to marta']));
  expect([state.messageTarget, box().value]).toEqual(['direct:jonas', 'a private line']);
  expect(server.asked.find(({ path }) => path.endsWith('/forward'))!.body).toMatchObject({ target: 'direct:marta', from: 'direct:jonas' });
});

test('an answer is sent as one, and what was refused waits above the box', async () => {
  keepConversations({});
  await open('jonas');
  beginDraft({ replyTo: 'm7', who: 'Jonas', what: 'When?', picture: '' });
  box().value = ' At ten ';
  $('#teamMessageSend').focus();
  await onTeamMessageSubmit();
  expect(document.activeElement).toBe(box());
  await vi.waitFor(() => expect(posted()).toEqual(['direct:jonas: At ten']));
  expect(server.asked.find(({ method }) => method === 'POST')!.body).toMatchObject({ replyTo: 'm7', clientOwner: 'anna' });

  server.answer = ({ method }) => (method === 'POST' ? { error: 'Jonas has left.', status: 403 } : {});
  box().value = 'Still there?';
  await onTeamMessageSubmit();
  const line = () => document.querySelector('[data-chat-outbox] p');
  await vi.waitFor(() => expect(line()?.firstChild?.textContent).toBe('Jonas has left. · Still there?'));
  // Also in the desk's column, beside its three buttons.
  line()!.parentElement!.style.width = '200px';
  const words = line()!.querySelector('span')!;
  expect(words.scrollWidth).toBe(words.clientWidth);
  keepConversations({});
  [...line()!.querySelectorAll('button')].find(({ textContent }) => textContent === 'Retry')!.click();
  await vi.waitFor(() => expect(posted().slice(-2)).toEqual(['direct:jonas: Still there?', 'direct:jonas: Still there?']));
  await vi.waitFor(() => expect(line()).toBeNull());
});

const closes = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
const lines = () => [...document.querySelectorAll('[data-chat-outbox] p > span')].map(({ textContent }) => textContent);
const pressLine = (name: string) =>
  [...document.querySelectorAll('[data-chat-outbox] button')]
    .find(({ textContent }) => textContent === name)!
    .dispatchEvent(new MouseEvent('click'));

test('what waits for the line lies on the device, goes on from there, and after a day only when its writer says so', async () => {
  keepConversations({});
  await open('jonas');
  server.answer = ({ method }) => (method === 'POST' ? new TypeError('No line') : {});
  box().value = 'On my way';
  await onTeamMessageSubmit();
  await vi.waitFor(() => expect(posted()).toHaveLength(1));
  expect(closes()).toBe(true);
  const [key] = Object.keys(localStorage).filter((one) => localStorage[one].includes('On my way'));
  const row = JSON.parse(localStorage[key!]);
  const old = { ...row, id: 'old', order: row.order - 25 * 3_600_000, message: { ...row.message, body: 'Yesterday' } };
  // An earlier release kept it in its tab.
  sessionStorage[key!.replace(row.id, 'old')] = JSON.stringify(old);
  expect(hasUnsent()).toBe(true);
  keepConversations({});
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(posted().at(-1)).toBe('direct:jonas: On my way'));
  await vi.waitFor(() => expect(lines()).toEqual(['Not sent · Yesterday']));
  expect([...leftWords()]).toEqual([['direct:jonas', 'Yesterday']]);
  pressLine('Edit');
  expect([box().value, lines(), hasUnsent()]).toEqual(['Yesterday', [], false]);
});

test('files with their words wait on the device until their person is signed in again', async () => {
  keepConversations({});
  await open('jonas');
  server.answer = ({ method }) => (method === 'POST' ? { error: 'Somebody else is signed in.', status: 412 } : {});
  box().value = 'The plan';
  let sending: Promise<void> | undefined;
  $('#teamMessageForm').addEventListener('submit', (event) => {
    event.preventDefault();
    sending = onTeamMessageSubmit();
  });
  await stageTeamMessageFiles([new File(['a'], 'plan.txt')]);
  await vi.waitFor(() => expect(posted()).toHaveLength(1));
  await vi.waitFor(() => expect([closes(), box().value, hasUnsent()]).toEqual([true, '', true]));
  keepConversations({});
  dispatchEvent(new Event('online'));
  await sending;
  expect([posted().at(-1), hasUnsent()]).toEqual(['direct:jonas: The plan', false]);
});

test('encrypted words that could not go put the lock on again, and no device keeps them', async () => {
  keepConversations({});
  await open('jonas');
  state.messageSealed = true;
  box().value = 'the code';
  server.answer = ({ method }) => (method === 'POST' ? { error: 'No.', status: 409 } : {});
  const sending = onTeamMessageSubmit();
  state.messageSealed = undefined;
  expect(closes()).toBe(false);
  await sending;
  expect([box().value, state.messageSealed]).toEqual(['the code', true]);
  expect(JSON.stringify([{ ...sessionStorage }, { ...localStorage }])).not.toContain('the code');
  box().value = '';
  state.messageSealed = undefined;
});

test('of two terminal invitations that were prepared at once each leaves its own chat, and only encrypted', async () => {
  keepConversations({});
  const invitation = installPosDemoInvitation();
  const prepare = async (name: string) => {
    await open(name);
    invitation.querySelector('input')!.value = `key of ${name}`;
    invitation.querySelector('button')!.click();
  };
  const send = async () => {
    const pressed = new SubmitEvent('submit', { bubbles: true, cancelable: true });
    if ($('#teamMessageForm').dispatchEvent(pressed)) await onTeamMessageSubmit();
  };
  await prepare('jonas');
  await prepare('marta');
  await send();
  await open('jonas');
  state.messageSealed = undefined;
  await send();
  expect([posted().length, notices().at(-1)]).toEqual([1, 'Use an ZUNT conversation and enable message encryption before sending.']);
  state.messageSealed = true;
  await send();
  await vi.waitFor(() => expect(posted()).toHaveLength(2));
  const sent = server.asked.filter(({ method, path }) => method === 'POST' && path === '/api/messages').map(({ body }) => body);
  for (const [place, name] of ['marta', 'jonas'].entries())
    expect(sent[place]).toMatchObject({ target: `direct:${name}`, body: expect.stringContaining(`key of ${name}`), sealed: true });
  state.messageSealed = undefined;
});

test('an edit that fails while its writer writes something else waits above the box', async () => {
  keepConversations({});
  await open('jonas');
  const refuse = () => {
    server.answer = ({ method }) => (method === 'PATCH' ? { error: 'No.', status: 409 } : {});
  };
  refuse();
  for (const [id, words] of [
    ['m1', 'first'],
    ['m2', 'second'],
  ] as const) {
    beginDraft(editing(id), words);
    const sending = onTeamMessageSubmit();
    box().value += ' more';
    await sending;
  }
  expect([box().value, state.messageDraft, lines()]).toEqual([' more more', undefined, ['Not changed · first', 'Not changed · second']]);
  await open('marta');
  expect(lines()).toEqual([]);
  await open('jonas');
  pressLine('Retry');
  expect([box().value, state.messageDraft?.editing, lines()]).toEqual(['first', 'm1', ['Not changed · second']]);
  pressLine('Discard');
  endDraft();
  expect([box().value, lines()]).toEqual([' more more', []]);
});

test('a picture that took its time leaves alone what is typed meanwhile', async () => {
  keepConversations({});
  await open('jonas');
  box().value = 'Look: ';
  const taking = stageTeamMessageFiles(Promise.resolve([new File(['a'], 'plan.txt')]));
  box().value = 'Look: I am n';
  box().dispatchEvent(new InputEvent('input', { bubbles: true, data: 'n' }));
  await taking;
  expect([posted(), box().value]).toEqual([['direct:jonas: '], 'Look: I am n']);
});

test('files leave at once with the words in the box, as many as a message carries', async () => {
  keepConversations({});
  await open('jonas');
  $('#teamMessageForm').addEventListener('submit', (event) => {
    event.preventDefault();
    void onTeamMessageSubmit();
  });
  box().value = 'The plans';
  const files = Array.from({ length: 32 }, (_, index) => new File(['a'], `${index}.txt`));
  const film = new File(['a'], 'film.mp4', { type: 'video/mp4' });
  Object.defineProperty(film, 'size', { value: 70_000_000 });
  await stageTeamMessageFiles([film, ...files]);
  expect(notices()).toEqual(['Not attached: film.mp4 (larger than 64 MB), 2 more - a message carries up to 30 attachments']);
  await vi.waitFor(() => expect(posted()).toEqual(['direct:jonas: The plans']));
  const { attachments } = server.asked.find(({ method }) => method === 'POST')!.body as { attachments: object[] };
  expect([attachments.length, attachments[29]]).toEqual([30, { media: 'media of 29.txt', name: '29.txt' }]);
  await vi.waitFor(() => expect(state.messageAttachments).toEqual([]));

  beginDraft(editing('m1'), 'half an edit');
  await stageTeamMessageFiles([new File(['a'], 'plan.txt')]);
  expect([posted().at(-1), box().value, state.messageDraft?.editing]).toEqual(['direct:jonas: ', 'half an edit', 'm1']);
});

test('somebody outside the platform is written to by mail or link, and a text that did not go stays', async () => {
  const guest = (id: string, more: object) => ({ id, name: id, ...more }) as (typeof state.contacts)[number];
  Object.assign(state, { contacts: [guest('Claire', { email: 'claire@elsewhere.example' }), guest('Sophie', { mobilePhone: '12' })] });
  const shownWays = () =>
    [...document.querySelectorAll<HTMLElement>('[data-send-way]')].flatMap(({ hidden, dataset }) => (hidden ? [] : dataset.sendWay));
  await open('Sophie');
  expect([shownWays(), $('#teamMessageForm').hidden]).toEqual([[], true]);
  await open('Claire');
  expect([shownWays(), $('#teamMessageForm').hidden]).toEqual([['email'], false]);
  expect($('#conversationState').textContent).toContain('goes to their phone or email');

  const text = `${'Long '.repeat(20)}\nand more`;
  box().value = text;
  server.answer = () => ({ sent: 0, skipped: true });
  await onTeamMessageSubmit();
  expect([notices(), box().value]).toEqual([['This exact message was already sent; duplicate delivery was stopped'], text]);
  server.answer = () => ({ sent: 1 });
  const sending = onTeamMessageSubmit();
  // Who writes on while it is on its way begins the next one.
  box().value += 'One more thing';
  // Until then they stand nowhere else.
  expect(closes()).toBe(false);
  await sending;
  expect([notices().at(-1), box().value, posted()]).toEqual(['Sent to Claire', 'One more thing', []]);
  expect(server.asked.at(-1)!.body).toMatchObject({ to: 'claire@elsewhere.example', subject: 'Long '.repeat(16), body: text });
});

test('a group that somebody else made, and a new member, are met with their first message', async () => {
  const latest = { 'direct:jonas': {}, 'group:new': {}, 'direct:newcomer': {}, 'direct:gone': {} };
  const directory = { users: [member('jonas'), member('newcomer')], groups: [{ id: 'new', name: 'Stairs', memberProfileIds: ['anna'] }] };
  server.answer = ({ path }) => (path === '/api/messages/latest' ? { latest } : directory);
  await loadMessageLatest();
  await loadMessageLatest();
  expect(chatEntries().map(({ key }) => key)).toEqual(['direct:jonas', 'direct:newcomer', 'group:new']);
  expect(server.asked.filter(({ path }) => path === '/api/message-directory')).toHaveLength(1);
});

test('whom somebody else brought into the open group counts at the next look', async () => {
  state.messageGroups = [{ id: 'g', name: 'Winter', memberProfileIds: ['anna', 'jonas'] }];
  let memberProfileIds = ['anna', 'jonas'];
  server.answer = ({ path }) => (path === '/api/messages' ? { messages: [], stamp: String(memberProfileIds), memberProfileIds } : {});
  await open('g');
  memberProfileIds = ['anna', 'jonas', 'marta'];
  await pollChat();
  expect(chatEntries().find(({ key }) => key === 'group:g')!.detail).toBe('3 members');
});

test('a group is made of members alone', async () => {
  const answers = ['Winter', 'JONAS@zunt.example, jonas@zunt.example, somebody@else.example'];
  vi.spyOn(window, 'prompt').mockImplementation(() => answers.shift() ?? null);
  await createMessageGroup();
  expect([notices(), server.asked]).toEqual([['One or more email addresses are not authorised Z.U.N.T users'], []]);

  const group = { id: 'g', name: 'Winter', memberProfileIds: ['anna', 'jonas'] };
  server.answer = ({ path }) =>
    path === '/api/message-directory' ? { users: [member('anna'), member('jonas')], groups: [group] } : { group };
  answers.push('Winter', 'JONAS@zunt.example, jonas@zunt.example');
  await createMessageGroup();
  expect(server.asked[0]!.body).toMatchObject({ profile: 'anna', name: 'Winter', memberProfileIds: ['jonas'] });
  expect([state.messageTarget, $('#messageRecipient').value, state.messageDirectory.length]).toEqual(['group:g', 'group:g', 1]);
});

test('a group that is there late opens under nobody who writes by then', async () => {
  keepConversations({});
  await open('jonas');
  const group = { id: 'g', name: 'Winter', memberProfileIds: ['anna', 'marta'] };
  const answers = ['Winter', 'marta@zunt.example'];
  vi.spyOn(window, 'prompt').mockImplementation(() => answers.shift() ?? null);
  let answerLate = (_: object): void => {};
  const late = new Promise<object>((resolve) => {
    answerLate = resolve;
  });
  server.answer = ({ path, method }) =>
    method === 'POST' ? late : path === '/api/message-directory' ? { users: [member('jonas')], groups: [group] } : {};
  const making = createMessageGroup();
  await vi.waitFor(() => expect(server.asked.some(({ method }) => method === 'POST')).toBe(true));
  box().value = 'Between us: ';
  box().dispatchEvent(new InputEvent('input', { bubbles: true }));
  answerLate({ group });
  await making;
  expect([state.messageTarget, box().value, notices()]).toEqual(['direct:jonas', 'Between us: ', ['Private group created']]);
  expect(chatEntries().map(({ key }) => key)).toContain('group:g');
});

test('what the assistant sends to somebody outside stays in the box where a browser opens their messenger only for a press', async () => {
  const claire = { id: 'Claire', name: 'Claire', mobilePhone: '+43660123456' } as (typeof state.contacts)[number];
  state.contacts = [claire];
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(false);
  await open('Claire');
  box().value = 'See you at ten';
  await onTeamMessageSubmit();
  expect([notices(), box().value, opened.mock.calls]).toEqual([['Press "WhatsApp" above your message to send it'], 'See you at ten', []]);
});

test('somebody who has left is still the one whose chat is open once the directory was read again', async () => {
  const directory = { users: [member('marta')], former: [member('jonas')], groups: [] };
  server.answer = ({ path }) => (path === '/api/message-directory' ? directory : { messages: [] });
  await loadMessageDirectory();
  await open('jonas');
  await loadMessageDirectory();
  expect([state.chatEntry?.kind, state.messageTarget]).toEqual(['former', 'direct:jonas']);
});

test('an invitation that came since the page began is drawn with its answers', async () => {
  const invitation = { id: 'i1', code: 'c', title: 'The lease', when: '', startsAt: '2031-03-05T10:00Z', status: 'open', statusText: '' };
  const answers: Record<string, object> = {
    '/api/messages': { messages: [message('Join me', { invitation: { id: 'i1' } })] },
    '/api/meeting-invitations': { invitations: [invitation] },
  };
  server.answer = ({ path }) => answers[path] ?? {};
  const known: boolean[] = [];
  vi.spyOn(view, 'renderConversation').mockImplementation(
    (latest) => void (latest.length > 0 && known.push(state.meetingInvitations.has('i1'))),
  );
  await open('jonas');
  expect(known).toEqual([true]);
});
