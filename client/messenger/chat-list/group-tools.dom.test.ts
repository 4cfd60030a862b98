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
