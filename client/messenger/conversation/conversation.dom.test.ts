import { beforeAll, expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { loadTeamMessages, selectChat } from '../chat.ts';
import { chatEntries } from '../chat-list/entries.ts';
import { server } from '../messenger.fixture.ts';
import { message, picture } from '../rules/message.fixture.ts';
import type { ChatMessage } from '../rules/records.ts';
import { messagesWindow } from '../the-view.ts';
import { aFrame, kept, list, showChatWindow, shownIds } from '../view.fixture.ts';
import { deleteChosenMessage } from './message-actions.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));

const minute = (index: number): string => new Date(2026, 4, 4, 0, index).toISOString();
const talk = (count: number): ChatMessage[] =>
  Array.from({ length: count }, (_, index) => message(String(index), { sentAt: minute(index) }));
const top = (id: string): number => list().querySelector(`[data-message-id="${id}"]`)!.getBoundingClientRect().top;
const below = (): number => list().scrollHeight - list().scrollTop - list().clientHeight;

async function open(id: string, messages: ChatMessage[]): Promise<void> {
  kept[`direct:${id}`] = messages;
  await selectChat(chatEntries().find(({ key }) => key === `direct:${id}`)!);
}
async function receive(id: string, ...messages: ChatMessage[]): Promise<void> {
  kept[`direct:${id}`]!.push(...messages);
  await loadTeamMessages();
}
async function scrollTo(place: number): Promise<void> {
  list().scrollTop = place;
  await aFrame();
  await aFrame();
}

beforeAll(async () => {
  await page.viewport(1200, 700);
  showChatWindow();
});

test('what is read stays where it is; at the foot the conversation follows, and one’s own message is always shown', async () => {
  await open('jonas', talk(60));
  expect(below()).toBeLessThan(1);
  await scrollTo(list().scrollHeight - list().clientHeight - 300);
  const before = top('40');
  await receive('jonas', message('new', { sentAt: minute(61) }));
  expect(top('40')).toBeCloseTo(before, 0);
  await scrollTo(list().scrollHeight - list().clientHeight - 50);
  await receive('jonas', message('newer', { sentAt: minute(62) }));
  expect(below()).toBeLessThan(1);
  await scrollTo(100);
  await receive('jonas', message('mine', { sentAt: minute(63), senderProfileId: 'anna' }));
  expect(below()).toBeLessThan(1);
});

test('whoever reads further up stays there when what they sent before arrives, and keeps the keyboard in the buttons of a message', async () => {
  await open('jonas', talk(60));
  await scrollTo(900);
  const bubble = list().querySelector<HTMLElement>('[data-message-id="20"]')!;
  bubble.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  bubble.click();
  await scrollTo(900);
  const before = top('20');
  const button = document.querySelector<HTMLElement>('#chatActions button')!;
  button.focus();
  await receive('jonas', message('film', { sentAt: minute(61), senderProfileId: 'anna' }));
  expect(top('20')).toBeCloseTo(before, 0);
  expect(document.activeElement).toBe(button);
  bubble.click();
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
});

test('today’s messages are yesterday’s when the day is over, also in a chat that stays open', async () => {
  await open('marta', [message('late', { sentAt: new Date().toISOString() })]);
  const day = () => list().querySelector('.chat-day')!.textContent;
  expect(day()).toBe('Today');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
  document.dispatchEvent(new Event('visibilitychange'));
  expect(day()).toBe('Yesterday');
  vi.useRealTimers();
  // After a flight, all of them go by the new clock.
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  const time = () => list().querySelector('time')!.textContent;
  const before = time();
  await devtools.send('Emulation.setTimezoneOverride', { timezoneId: 'Pacific/Marquesas' });
  document.dispatchEvent(new Event('visibilitychange'));
  const after = time();
  await devtools.send('Emulation.setTimezoneOverride', { timezoneId: '' });
  expect(after).not.toBe(before);
});

test('what comes late in the newest messages leaves the view at their end', async () => {
  await open('jonas', talk(60));
  await aFrame();
  list()
    .querySelector('[data-message-id="57"]')!
    .append(Object.assign(document.createElement('div'), { style: 'height: 300px' }));
  await vi.waitFor(() => expect(below()).toBeLessThan(1));
  expect(top('59')).toBeGreaterThan(300);
});

test('a reaction or a deletion further up moves nothing once its buttons are gone', async () => {
  await open('jonas', talk(60));
  await scrollTo(900);
  const before = top('20');
  vi.spyOn(window, 'confirm').mockReturnValue(true);
  const { answer } = server;
  const cases: [Partial<ChatMessage>, () => unknown][] = [
    [{ reactions: { anna: '👍' } }, () => document.querySelector<HTMLElement>('[aria-label="React 👍"]')!.click()],
    [{ deletedAt: minute(70) }, deleteChosenMessage],
  ];
  for (const [changed, act] of cases) {
    const now = message('20', { sentAt: minute(20), ...changed });
    server.answer = (asked) => (asked.path.startsWith('/api/messages/20') ? { message: now } : answer(asked));
    list().querySelector<HTMLElement>('[data-message-id="20"]')!.click();
    await aFrame();
    await aFrame();
    void act();
    await vi.waitFor(() => expect(document.querySelector<HTMLElement>('#chatActions')!.hidden).toBe(true));
    await aFrame();
    await aFrame();
    expect(top('20')).toBeCloseTo(before, 0);
  }
  server.answer = answer;
});

test('older pages come in above without moving anything, all messages in order and none twice', async () => {
  await open('marta', talk(260));
  for (const first of ['160', '60']) {
    await scrollTo(40);
    const before = top(first);
    await vi.waitFor(() => expect(list().querySelector(`[data-message-id="${Number(first) - 1}"]`)).toBeTruthy());
    expect(top(first)).toBeCloseTo(before, 0);
  }
  await scrollTo(0);
  expect(shownIds()).toEqual(talk(260).map(({ id }) => id));
  const asked = server.asked.length;
  await scrollTo(10);
  expect(server.asked.length).toBe(asked);
});

test('a picture above that turns out to be larger moves nothing', async () => {
  const svg = (height: number) => `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='400' height='${height}'/>`;
  const sent = talk(40);
  sent.splice(20, 0, picture('tall', { sentAt: minute(20), attachments: [{ name: 'a', contentType: 'image/png', dataUrl: svg(390) }] }));
  const late: EventTarget[] = [];
  const hold = (event: Event): void => {
    event.stopImmediatePropagation();
    late.push(event.target!);
  };
  document.addEventListener('load', hold, { capture: true });
  await open('jonas', sent);
  await scrollTo(list().querySelector<HTMLElement>('[data-message-id="tall"]')!.offsetTop + 400);
  await vi.waitFor(() => expect(late).toHaveLength(1));
  const [size, before] = [list().scrollHeight, top('30')];
  document.removeEventListener('load', hold, { capture: true });
  late[0]!.dispatchEvent(new Event('load'));
  await vi.waitFor(() => expect(list().scrollHeight).not.toBe(size));
  expect(top('30')).toBeCloseTo(before, 0);
});

test('a bubble in which something plays stays the same one while it gets reactions and others write', async () => {
  const voice = message('voice', { sentAt: minute(1), attachments: [{ name: 'v', contentType: 'audio/wav', media: 'v', voice: true }] });
  await open('jonas', [voice]);
  const player = list().querySelector('audio');
  kept['direct:jonas'] = [{ ...voice, reactions: { anna: '👍' } }];
  await receive('jonas', message('next', { sentAt: minute(2) }));
  expect(list().querySelector('audio')).toBe(player);
  expect(list().querySelector('.chat-reactions')!.textContent).toBe('👍');
});

test('what both wrote last is known as they wrote it, also where the browser has translated the page', async () => {
  const card = message('Card', { card: { name: 'Marta' } });
  const gone = message('Gone', { deletedAt: minute(3) });
  await open('jonas', [message('Hallo '), message('Hello', { senderProfileId: 'anna' }), card, gone, message('Bis bald')]);
  list().querySelector('p')!.textContent = 'Hi';
  expect((await messagesWindow()).lastWords(12)).toEqual({ own: ['Hello'], others: ['Hallo', 'Bis bald'] });
});

test('on a phone, pictures sent one after the other make an album', async () => {
  const pictures = [0, 3, 7, 20].map((index) => picture(`p${index}`, { sentAt: minute(index) }));
  await open('marta', pictures);
  expect(shownIds()).toEqual(['p0', 'p3', 'p7', 'p20']);
  await page.viewport(400, 800);
  await vi.waitFor(() => expect(shownIds()).toEqual(['p0 p3 p7', 'p20']));
  await page.viewport(1200, 700);
});
