import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { member, notices, server } from '../messenger.fixture.ts';
import { messagesWindow } from '../the-view.ts';
import { showChatWindow, state } from '../view.fixture.ts';
import { newChat } from './new-chat.ts';
import '../chat.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));

const sheet = (): HTMLElement => document.querySelector<HTMLElement>('#chatNew')!;
const find = (label: string): HTMLElement | null => sheet().querySelector(`[aria-label="${label}"], [title="${label}"]`);
const press = (label: string): void => find(label)!.click();
/** The names are drawn as they come into sight. */
async function beginGroup(): Promise<void> {
  newChat(true);
  press('New group');
  await vi.waitFor(() => expect(find('Tick marta')).not.toBe(null));
}
const isShown = (label: string): boolean => sheet().querySelector<HTMLElement>(`[aria-label="${label}"]`)!.checkVisibility();
const asked = (path: string) => server.asked.filter((one) => one.method !== 'GET' && one.path.startsWith(path));
const group = { id: 'g', name: 'Tower', memberProfileIds: ['anna', 'jonas'] };

beforeAll(async () => {
  showChatWindow();
  await messagesWindow();
});
beforeEach(async () => {
  server.answer = ({ path, body }) =>
    path.startsWith('/api/message-groups')
      ? { group: { ...group, ...body, id: path.endsWith('members') ? 'g' : 'new' } }
      : { messages: [] };
  Object.assign(state, {
    messageDirectory: [member('jonas'), member('marta')],
    messageGroups: [group],
    chatEntry: undefined,
    lastChat: undefined,
  });
  await beginGroup();
  server.asked = [];
});

test('two ticks make a new group, also beside another one, which they join only when asked to', async () => {
  press('Tick jonas');
  press('Tick marta');
  expect(isShown('Forward card')).toBe(false);
  press('Make group');
  await vi.waitFor(() => expect(state.chatEntry?.key).toBe('group:new'));
  expect(asked('/api/message-groups')[0]!.body).toMatchObject({ name: 'jonas, marta', memberProfileIds: ['jonas', 'marta'] });
  expect([sheet().hidden, state.chatTicked.size]).toEqual([true, 0]);

  state.chatEntry = undefined;
  state.lastChat = 'group:g';
  await beginGroup();
  press('Tick marta');
  expect(sheet().querySelector('.chat-pick-beside')!.textContent).toBe('To Tower');
  press('Make group');
  await vi.waitFor(() => expect(asked('/api/message-groups')[1]).toMatchObject({ path: '/api/message-groups', method: 'POST' }));

  // The group that was open last is out of sight.
  const question = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValue(true);
  await vi.waitFor(() => expect(sheet().hidden).toBe(true));
  state.chatEntry = undefined;
  state.lastChat = 'group:g';
  await beginGroup();
  press('Tick marta');
  press('Add to the group');
  expect(question).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(sheet().querySelector('.is-busy')).toBe(null));
  expect(asked('/api/message-groups')).toHaveLength(2);
  press('Add to the group');
  await vi.waitFor(() => expect(asked('/api/message-groups')[2]!.path).toBe('/api/message-groups/g/members'));
  await vi.waitFor(() => expect(sheet().hidden).toBe(true));
});

test('what is made late opens nothing under whoever writes by then, and leaves the next choice alone', async () => {
  const late: (() => void)[] = [];
  const { answer } = server;
  server.answer = (one) => (one.method === 'GET' ? answer(one) : new Promise((resolve) => late.push(() => resolve(answer(one)))));
  state.messageGroups = [];
  press('Tick jonas');
  press('Make group');
  await vi.waitFor(() => expect(late).toHaveLength(1));
  press('Tick marta');
  late[0]!();
  await vi.waitFor(() => expect(notices().at(-1)).toBe('"jonas" is in your chats now'));
  expect([state.chatEntry, sheet().hidden, [...state.chatTicked]]).toEqual([undefined, false, ['marta']]);
  expect(find('Tick jonas')!.ariaPressed).toBe('false');
  newChat(false);
});

test('a conference that was begun is the same one for those whom it did not reach, and no other one later', async () => {
  const rooms = (): unknown[] =>
    asked('/api/meeting-invitations').flatMap(({ path, body }) => (path.endsWith('invitations') ? body.room : []));
  let isBroken = true;
  const { answer } = server;
  server.answer = (one) => {
    if (one.method === 'GET' || one.path !== '/api/meeting-invitations') return answer(one);
    const { profileId } = one.body.invitee as { profileId: string };
    return isBroken && profileId === 'marta'
      ? { status: 409, error: 'Not now.' }
      : { invitation: { id: profileId, invitee: {} }, text: '', email: {} };
  };
  const at = (): HTMLInputElement => find('Day and time') as HTMLInputElement;
  press('Tick jonas');
  press('Tick marta');
  at().value = '2031-03-05T10:00';
  press('Send the invitation');
  await vi.waitFor(() => expect(notices().at(-1)).toBe('Not now.'));
  await vi.waitFor(() => expect(sheet().querySelector('.is-busy')).toBe(null));
  isBroken = false;
  press('Tick jonas');
  press('Tick marta');
  at().value = '2031-03-07T10:00';
  press('Send the invitation');
  await vi.waitFor(() => expect(notices().at(-1)).toBe('Invitation sent'));
  const [first, second, later] = rooms();
  expect([first === second, first === later]).toEqual([true, false]);
});

test('a card that could not be sent is sent again alone', async () => {
  state.lastChat = 'group:g';
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  let isBroken = true;
  const answer = server.answer;
  server.answer = (one) => (isBroken && one.body.member === 'marta' ? { status: 409, error: 'Not now.' } : answer(one));
  press('Tick jonas');
  press('Tick marta');
  press('Forward card');
  await vi.waitFor(() => expect(notices().at(-1)).toBe('Not now.'));
  isBroken = false;
  await vi.waitFor(() => expect(sheet().querySelector('.is-busy')).toBe(null));
  press('Forward card');
  await vi.waitFor(() => expect(sheet().hidden).toBe(true));
  expect(asked('/api/messages').flatMap(({ body }) => body.member ?? [])).toEqual(['jonas', 'marta', 'marta']);
  expect($('#chatContacts').classList.contains('is-new')).toBe(false);
});

test('a letter brings its people into sight, below what can be done with them', async () => {
  state.messageDirectory = ['marta', ...'abcdefghijklnopqrstuvwxyz'].map(member);
  newChat(false);
  await beginGroup();
  sheet().querySelector<HTMLElement>('.chat-new-index [data-letter="M"]')!.click();
  const { top } = find('Tick marta')!.getBoundingClientRect();
  expect(top).toBeGreaterThan(sheet().querySelector('.chat-pick')!.getBoundingClientRect().bottom);
});
