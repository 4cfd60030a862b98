import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { state } from '#page/state.fixture.ts';
import { $ } from '../dom.ts';
import { server, showChats } from '../messenger.fixture.ts';
import type { ChatEntry } from '../rules/records.ts';
import { goOnWithLetters } from '../writing/go-on-writing.ts';
import { offerInviteChannels, sendCallLink, sendChatInvitation, showChatInvite } from './panel.ts';

vi.mock(import('../conversation/read.ts'), async (original) => ({ ...(await original()), loadTeamMessages: async () => {} }));

const entry = (id: string): ChatEntry => ({
  key: `direct:${id}`,
  kind: 'member',
  profileId: id,
  name: id,
  nickname: '',
  detail: '',
  phone: '+43660123',
  email: `${id}@zunt.example`,
});
function open(id: string): void {
  state.chatEntry = entry(id);
  state.messageTarget = `direct:${id}`;
  offerInviteChannels(state.chatEntry!);
  showChatInvite(true);
}
function write(title: string, at = '2031-03-05T10:00'): void {
  $('#chatInviteTitle').value = title;
  $('#chatInviteAt').value = at;
}
const asked = (path: string, method = 'POST') => server.asked.filter((one) => one.path === path && one.method === method);

const INVITATIONS = '/api/meeting-invitations';
let mail: () => object | Error;
let made: string[];
beforeEach(() => {
  showChats();
  made = [];
  mail = () => ({ sent: 1 });
  server.answer = ({ method, path, body }) => {
    if (path === '/api/mail/send') return mail();
    if (path !== INVITATIONS || method !== 'POST') return {};
    const { requestId } = body as { requestId: string };
    if (!made.includes(requestId)) made.push(requestId);
    const id = `i${made.indexOf(requestId) + 1}`;
    return {
      invitation: { id, title: '', when: '', startsAt: '2031-03-05T10:00Z', status: 'open', invitee: {} },
      text: `${id} ${body.startsAt}`,
      email: {},
    };
  };
  open('jonas');
});
/** A device that is online again asks at once. */
const comeOnline = (): void => void dispatchEvent(new Event('online'));

test('an invitation whose mail may have arrived is kept, and the next press is about the same one', async () => {
  write('The lease', '');
  $('#chatInviteAt').focus();
  await userEvent.keyboard('030520311000AM');
  expect($('#chatInviteAt').value).toBe('2031-03-05T10:00');
  mail = () => new TypeError('No answer');
  const sending = sendChatInvitation('email');
  const hurrying = setInterval(comeOnline, 20);
  await sending;
  clearInterval(hurrying);
  mail = () => ({ sent: 1 });
  await sendChatInvitation('email');
  expect(new Set(asked('/api/mail/send').map(({ body }) => body.requestId))).toEqual(new Set(['i1']));
  expect([made.length, asked(`${INVITATIONS}/i1`, 'DELETE').length]).toEqual([1, 0]);

  // One that the server refused leads nobody anywhere.
  write('The keys');
  mail = () => ({ status: 400, error: 'No such address' });
  await sendChatInvitation('email');
  expect(asked(`${INVITATIONS}/i2`, 'DELETE')).toHaveLength(1);
});

test('what is written for one person stays in their chat, and the next title stays where an answer comes late', async () => {
  write('Warning talk');
  open('marta');
  expect($('#chatInviteTitle').value).toBe('');
  open('jonas');
  expect([$('#chatInviteTitle').value, $('#chatInviteAt').value]).toEqual(['Warning talk', '2031-03-05T10:00']);
  const sending = sendChatInvitation('message');
  write('The next one');
  await sending;
  expect([$('#chatInviteTitle').value, $('#chatInvitePanel').hidden]).toEqual(['The next one', false]);
  await sendChatInvitation('message');
  expect([$('#chatInviteTitle').value, $('#chatInvitePanel').hidden]).toEqual(['', true]);
});

test('Signal gets the words of the time that stands there', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  write('');
  await sendChatInvitation('signal');
  write('', '2031-03-06T10:00');
  await sendChatInvitation('signal');
  expect([asked(`${INVITATIONS}/i1`, 'DELETE').length, opened.mock.calls.length]).toEqual([1, 0]);
  await sendChatInvitation('signal');
  expect(copied).toHaveBeenCalledWith(expect.stringMatching(/^i2 2031-03-06/));
  expect(opened).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
});

test('a call link whose answer was lost is the same one at the next press', async () => {
  const { answer } = server;
  server.answer = (one) => {
    const given = answer(one);
    return one.path === INVITATIONS && asked(INVITATIONS).length <= 3 ? new TypeError('No answer') : given;
  };
  const sending = sendCallLink();
  const hurrying = setInterval(comeOnline, 20);
  await sending;
  clearInterval(hurrying);
  await sendCallLink();
  expect([made.length, asked(INVITATIONS).length]).toEqual([1, 4]);
});

test('with the lock on, an invitation to a member goes only if its writer agrees that it can be read', async () => {
  state.messageSealed = true;
  const question = vi.spyOn(window, 'confirm').mockReturnValue(false);
  write('Warning talk before dismissal');
  for (const channel of ['message', 'email', 'signal'] as const) await sendChatInvitation(channel);
  expect([question.mock.calls.length, made, $('#chatInviteTitle').value]).toEqual([3, [], 'Warning talk before dismissal']);
  question.mockReturnValue(true);
  await sendChatInvitation('message');
  expect(made).toHaveLength(1);
  state.messageSealed = undefined;
  vi.restoreAllMocks();
});

test('in Safari, which gives no button the keyboard, whoever opens an invitation and types names the meeting', async () => {
  showChatInvite(false);
  write('');
  goOnWithLetters();
  $('#chatInvite').firstElementChild!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  showChatInvite(true);
  await userEvent.keyboard('Lease');
  expect([$('#chatInviteTitle').value, $('#teamMessageBody').value]).toEqual(['Lease', '']);
});
