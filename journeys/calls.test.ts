// Members ring each other from their chats.
import type { Frame, Page } from 'playwright';
import { beforeEach, expect, test } from 'vitest';
import { callOf, count, meetingLink, seesMovingPicture } from './in-calls.ts';
import { PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform({ camera: true });

// Those of the last test may still ring.
beforeEach(async () => {
  const { request } = await platform.visit('second@zunt.example');
  const { calls } = await (await request.get('/api/office-calls/incoming?profile=second')).json();
  const data = { profile: 'second', answer: 'decline' };
  for (const { id } of calls) await request.post(`/api/office-calls/${id}/answer`, { data, headers: { Origin: platform.address } });
});

/** A chat window with a chat open, in which a word is written already. */
async function chatWith(key: string, email: string): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto('/?embed=messages');
  await page.locator(`[data-chat-key="direct:${key}"]`).click();
  return page;
}
/** After a call its page goes back to the chats. Chromium doesn't close one that is on its way there. */
const backInChats = (page: Page): Promise<void> => page.waitForURL('**/chatixo/messages*');
async function ringBy(page: Page, way: 'Video call' | 'Voice call'): Promise<void> {
  await page.getByRole('button', { name: 'Calls' }).click();
  await page.getByRole('menuitem', { name: way }).click();
}
async function atWork(email: string): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto('/?app=1&view=mail');
  return page;
}

test('members ring each other and see each other; a reload ends the call for nobody, and hanging up for both', async () => {
  const jonas = await atWork('second@zunt.example');
  await jonas.locator('main').evaluate((film) => film.requestFullscreen());
  const anna = await chatWith('second', 'member@zunt.example');
  await anna.locator('#teamMessageBody').fill('About the lease: ');
  await ringBy(anna, 'Video call');
  await expect.poll(() => jonas.locator('#incomingCallName').textContent()).toBe('Video call from Anna Berg');
  await jonas.locator('#incomingCallAccept').click();
  const [hers, his] = [await callOf(anna), await callOf(jonas)];
  await expect.poll(() => jonas.evaluate(() => document.fullscreenElement)).toBe(null);
  await Promise.all([hers, his].map(seesMovingPicture));
  await expect.poll(() => hers.locator('#count').textContent()).toMatch(/^2 \/ 12 participants/);
  const say = async (call: Frame, text: string) => {
    await call.locator('#chatText').fill(text);
    await call.locator('#chatText').press('Enter');
  };
  for (const call of [hers, his]) await call.locator('#chatToggle').click();
  await say(hers, 'Can you see the plan?');
  await say(his, 'Not yet');
  const lines = (call: Frame) => call.locator('#chatLog li').allInnerTexts();
  await expect.poll(async () => (await lines(hers)).length).toBe(2);
  const said = await lines(hers);
  await hers.locator('#chatText').fill('Then I');
  await anna.reload();
  await Promise.all([await callOf(anna), his].map(seesMovingPicture));
  const back = await callOf(anna);
  expect([await lines(back), await back.locator('#chatText').inputValue()]).toEqual([said, 'Then I']);
  await say(his, 'Now I do');
  await expect.poll(async () => (await lines(back)).length).toBe(3);
  await his.locator('#leave').click();
  await expect.poll(() => anna.url()).toContain('/chatixo/messages');
  await expect.poll(() => jonas.frames().some((frame) => frame.url().includes('/c/'))).toBe(false);
  // What was written before the call is there after it.
  await anna.locator('[data-chat-key="direct:second"]').click();
  expect(await anna.locator('#teamMessageBody').inputValue()).toBe('About the lease: ');
});

test('a call whose answers were lost is the same one when it is pressed again', async () => {
  const [anna, jonas] = [await chatWith('second', 'member@zunt.example'), await platform.visit('second@zunt.example')];
  const ringing = async () => (await (await jonas.request.get('/api/office-calls/incoming?profile=second')).json()).calls.length;
  await platform.next({ path: '/api/office-calls', method: 'POST', drop: true, count: 3 });
  await ringBy(anna, 'Video call');
  await anna.getByText('The service could not be reached').waitFor();
  expect(await ringing()).toBe(1);
  await ringBy(anna, 'Video call');
  const call = await callOf(anna);
  expect(await ringing()).toBe(1);
  await call.locator('#leave').click();
  await expect.poll(ringing).toBe(0);
});

test('a call that rings is answered by the keyboard, and takes no word from whoever writes', async () => {
  const jonas = await atWork('second@zunt.example');
  await jonas.locator('.message-card').first().focus();
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Voice call');
  await expect.poll(() => jonas.evaluate(() => document.activeElement?.id)).toBe('incomingCall');
  await jonas.keyboard.press('Tab');
  await jonas.keyboard.press('Enter');
  await expect.poll(() => jonas.evaluate(() => document.activeElement?.className)).toContain('message-card');
  await (await callOf(anna)).locator('#leave').click();

  await jonas.locator('#globalSearch').click();
  await jonas.keyboard.type('The lea');
  const again = await chatWith('second', 'member@zunt.example');
  await ringBy(again, 'Voice call');
  await jonas.locator('#incomingCall').waitFor();
  await jonas.keyboard.type('se');
  expect(await jonas.locator('#globalSearch').inputValue()).toBe('The lease');
  await jonas.keyboard.press('Tab');
  await jonas.keyboard.press('Tab');
  await jonas.keyboard.press('Tab');
  expect(await jonas.evaluate(() => document.activeElement?.id)).toBe('incomingCallAccept');
  await jonas.keyboard.press('Enter');
  await callOf(jonas);
});

test('whose place somebody else takes in another tab has hung up', async () => {
  const jonas = await atWork('second@zunt.example');
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Video call');
  await jonas.locator('#incomingCallAccept').click();
  await Promise.all([await callOf(anna), await callOf(jonas)].map(seesMovingPicture));
  const other = await anna.context().newPage();
  await other.goto('/register');
  await other.getByRole('button', { name: 'Marta Keller' }).click();
  await expect.poll(() => jonas.frames().some((frame) => frame.url().includes('/c/'))).toBe(false);
});

test('where a browser keeps devices apart, both read why there is no call', async () => {
  const jonas = await atWork('second@zunt.example');
  await jonas.evaluate(() => Reflect.deleteProperty(window, 'RTCPeerConnection'));
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Voice call');
  await jonas.locator('#incomingCallAccept').click();
  await jonas.getByText('This browser has calls switched off').waitFor();
  await (await callOf(anna)).getByText('Jonas Weber can’t take calls in their browser').waitFor();
});

test('two who ring each other at once meet, and a voice call shows with whom and for how long', async () => {
  const [anna, jonas] = await Promise.all([chatWith('second', 'member@zunt.example'), chatWith('member', 'second@zunt.example')]);
  await Promise.all([anna, jonas].map((page) => ringBy(page, 'Voice call')));
  for (const [page, name] of [
    [anna, 'Jonas Weber'],
    [jonas, 'Anna Berg'],
  ] as const) {
    const call = await callOf(page);
    await expect.poll(() => call.locator('#callingTime').textContent()).toMatch(/^0:0[1-9]$/);
    expect(await call.locator('#callingName').textContent()).toBe(name);
    expect(await call.locator('#calling').isVisible()).toBe(true);
  }
});

test('a call is answered on the office desk and opens there, beside the chats and over a picture of theirs', async () => {
  const jonas = await platform.visit('second@zunt.example');
  await jonas.goto('/office');
  const chats = jonas.frameLocator('#columnFrame');
  await chats.locator('[data-chat-key="direct:member"]').click();
  await chats.locator('.chat-picture').first().click();
  await chats.locator('#chatCapture').click();
  await jonas.locator('.zunt-cam').waitFor();
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Voice call');
  await jonas.locator('#incomingCallDecline').click({ trial: true });
  await jonas.locator('#incomingCallAccept').click();
  const his = await callOf(jonas);
  await expect.poll(() => his.locator('#callingTime').textContent()).toMatch(/^0:0[1-9]$/);
  // No camera films on over it, and the chats don't come before it.
  expect(await jonas.locator('.zunt-cam').count()).toBe(0);
  expect(await jonas.evaluate(() => document.activeElement!.id)).not.toBe('columnFrame');
  // The chat knows of it, and ends it.
  await chats.getByRole('button', { name: 'Calls', exact: true }).click();
  await expect.poll(() => anna.url()).toContain('/chatixo/messages');
});

test('a call from the chat of an office room opens in that room, or by itself when the room stays silent', async () => {
  const key = '0b6d5a52-1f6e-4a52-9d3c-3a1f4c1f9a77';
  const anna = await platform.visit('member@zunt.example');
  const room = await anna.context().newPage();
  await room.goto('/register');
  await room.evaluate((name) => {
    const asked: unknown[] = [];
    const channel = new BroadcastChannel(name);
    Object.assign(window, { asked, channel });
    channel.onmessage = ({ data }) => {
      asked.push(data.url);
      if (asked.length === 1) channel.postMessage({ type: 'opened', request: data.request, accepted: true });
    };
  }, `zunt-chat-room:${key}`);
  const asked = () => room.evaluate(() => (window as unknown as { asked: string[] }).asked);
  const call = async () => {
    await anna.goto(`/?embed=messages&chatRoom=${key}`);
    await anna.locator('[data-chat-key="direct:second"]').click();
    await ringBy(anna, 'Video call');
  };
  await call();
  await expect.poll(asked).toEqual([expect.stringMatching(/\/c\/[0-9a-f]+$/)]);
  expect(anna.frames().some((frame) => frame.url().includes('/c/'))).toBe(false);
  await call();
  await callOf(anna);
  expect(await asked()).toHaveLength(2);
});

test('whoever takes a second call is neither seen nor heard in the first, and the page around them asks before it ends both', async () => {
  const jonas = await atWork('second@zunt.example');
  const take = async (from: Page) => {
    await ringBy(from, 'Video call');
    await jonas.locator('#incomingCallAccept').click();
    return seesMovingPicture(await callOf(from));
  };
  await take(await chatWith('second', 'member@zunt.example'));
  await take(await chatWith('second', 'third@zunt.example'));
  const calls = jonas.frames().filter((frame) => frame.url().includes('/c/'));
  const isOn = () =>
    Promise.all(calls.flatMap((call) => ['#microphone', '#camera'].map((button) => call.locator(button).getAttribute('aria-pressed'))));
  expect(await isOn()).toEqual(['false', 'false', 'true', 'true']);
  expect(await calls[0]!.locator('#notice').textContent()).toBe('Camera and microphone are off here - you are in another call');
  await calls[0]!.locator('#microphone').evaluate((button: HTMLElement) => button.click());
  await expect.poll(isOn).toEqual(['true', 'false', 'false', 'false']);

  const question = jonas.waitForEvent('dialog');
  await jonas.evaluate(() => void setTimeout(() => location.reload()));
  expect((await question).type()).toBe('beforeunload');
  await (await question).dismiss();
  expect(await calls[1]!.locator('#count').textContent()).toMatch(/^2 /);
});

test('whoever is called in a meeting stays in it, silent, until they switch their microphone on again', async () => {
  const jonas = await platform.visit('second@zunt.example');
  await jonas.goto(await meetingLink(platform));
  await jonas.locator('#guestName').fill('Jonas');
  await jonas.locator('#join').click();
  await jonas.locator('#room').waitFor();
  const isHeard = () => jonas.locator('#microphone').getAttribute('aria-pressed');
  expect(await isHeard()).toBe('true');
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Voice call');
  await jonas.locator('#incomingCallAccept').click();
  await expect.poll(() => jonas.frames().length).toBe(2);
  await expect.poll(async () => (await callOf(anna)).locator('#callingTime').textContent()).toMatch(/^0:0[1-9]$/);
  expect(await isHeard()).toBe('false');
  await (await callOf(anna)).locator('#leave').click();
  await jonas.getByText('Your microphone is off - press its button to speak').waitFor();
  expect(await count(jonas)).toMatch(/^1 \//);
  await jonas.locator('#microphone').click();
  expect(await isHeard()).toBe('true');
  await backInChats(anna);
});

test('in a call that has the place of the chats, a second one rings, and whoever takes it has hung up in the first', async () => {
  const anna = await chatWith('second', 'member@zunt.example');
  const jonas = await atWork('second@zunt.example');
  await ringBy(anna, 'Video call');
  await jonas.locator('#incomingCallAccept').click();
  await Promise.all([await callOf(anna), await callOf(jonas)].map(seesMovingPicture));
  const marta = await chatWith('member', 'third@zunt.example');
  await ringBy(marta, 'Video call');
  await anna.locator('#incomingCallAccept').click();
  await expect.poll(() => jonas.frames().some((frame) => frame.url().includes('/c/'))).toBe(false);
  await Promise.all([await callOf(anna), await callOf(marta)].map(seesMovingPicture));
  await anna.locator('#leave').click();
  await Promise.all([anna, marta].map(backInChats));
});

test('whoever hangs up before they are in is awaited no longer', async () => {
  const jonas = await atWork('second@zunt.example');
  await jonas.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = () => new Promise(() => {});
  });
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Video call');
  const hers = await callOf(anna);
  await expect.poll(() => hers.locator('#callingTime').textContent()).toBe('Ringing…');
  await jonas.locator('#incomingCallAccept').click();
  await expect.poll(() => hers.locator('#callingTime').textContent()).toBe('');
  await (await callOf(jonas)).locator('#leave').click();
  await hers.getByText('Jonas Weber has hung up').waitFor();

  // Also by the window's own close button.
  await ringBy(await chatWith('second', 'third@zunt.example'), 'Video call');
  await jonas.locator('#incomingCallAccept').click();
  await (await callOf(jonas)).locator('#leave').waitFor();
  const told = jonas.context().waitForEvent('request', (request) => request.url().endsWith('/leave'));
  await jonas.locator('.room-window').getByRole('button', { name: 'Close' }).click();
  expect((await told).postDataJSON()).toMatchObject({ participantId: '', mayReturn: false });
});

test('a camera that opens only after a second call was taken is off in the first', async () => {
  const jonas = await atWork('second@zunt.example');
  const opens: (() => void)[] = [];
  await jonas.exposeFunction('deviceOpens', () => new Promise<void>((resolve) => void opens.push(resolve)));
  await jonas.addInitScript(() => {
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      await (window as { deviceOpens?(): Promise<void> }).deviceOpens?.();
      return open(wanted);
    };
  });
  const callers = [await chatWith('second', 'member@zunt.example'), await chatWith('second', 'third@zunt.example')];
  for (const caller of callers) {
    const before = opens.length;
    await ringBy(caller, 'Video call');
    await jonas.locator('#incomingCallAccept').click();
    await expect.poll(() => opens.length).toBe(before + 1);
  }
  for (const open of opens) open();
  const [first, second] = jonas.frames().filter((frame) => frame.url().includes('/c/'));
  const isOn = (call?: Frame) => Promise.all(['#microphone', '#camera'].map((id) => call!.locator(id).getAttribute('aria-pressed')));
  for (const call of [first, second]) await call!.locator('#room').waitFor();
  expect([await isOn(first), await isOn(second)]).toEqual([
    ['false', 'false'],
    ['true', 'true'],
  ]);
  await second!.locator('#leave').click();
  await expect.poll(() => first!.locator('#notice').textContent()).toBe('Your microphone is off - press its button to speak');
  expect(await isOn(first)).toEqual(['false', 'false']);
  await backInChats(callers[1]!);
});

test('who accepts on a bad line is in the call though answers were lost, and not seen where it is a voice call', async () => {
  const jonas = await atWork('second@zunt.example');
  await ringBy(await chatWith('second', 'member@zunt.example'), 'Voice call');
  await jonas.locator('#incomingCall').waitFor();
  const lost: string[] = [];
  await jonas.route('**/config', (route) => (lost.push(route.request().url()) > 1 ? route.continue() : route.abort()));
  const joined: number[] = [];
  await jonas.route('**/join', async (route) => {
    const response = await route.fetch();
    await (joined.push(response.status()) > 1 ? route.fulfill({ response }) : route.abort());
  });
  await jonas.locator('#incomingCallAccept').click();
  const call = await callOf(jonas);
  await call.locator('#room').waitFor();
  expect(joined).toEqual([200, 200]);
  expect(await call.locator('#camera').getAttribute('aria-pressed')).toBe('false');
  expect(await call.locator('#microphone').getAttribute('aria-pressed')).toBe('true');
});

test('the card of a call leads into it while somebody is there, and rings anew afterwards', async () => {
  const anna = await chatWith('second', 'member@zunt.example');
  const jonas = await chatWith('member', 'second@zunt.example');
  await jonas.locator('#chatMe').click();
  await jonas.getByRole('button', { name: 'Backgrounds' }).click();
  await ringBy(anna, 'Voice call');
  const call = await callOf(anna);
  // It rings in front of the dialog, which stays.
  await jonas.locator('#incomingCallDecline').click();
  await jonas.getByRole('button', { name: 'Close backgrounds' }).click();
  await call.getByText('Jonas Weber declined').waitFor();
  await expect.poll(() => anna.url()).toContain('/chatixo/messages');
  const button = jonas.locator('.chat-call-card .chat-join').last();
  await expect.poll(() => button.getAttribute('title'), { timeout: 15_000 }).toBe('Call again');
  await button.click();
  const his = await callOf(jonas);
  await expect.poll(() => his.locator('#callingTime').textContent()).toBe('Ringing…');
  // She has her chats open, and comes in by the card.
  await anna.locator('[data-chat-key="direct:second"]').click();
  const hers = anna.locator('.chat-call-card .chat-join').last();
  await expect.poll(() => hers.getAttribute('title')).toBe('Join');
  await hers.click();
  await expect.poll(async () => (await callOf(anna)).locator('#callingTime').textContent()).toMatch(/^0:0[1-9]$/);
});

test('on a phone Back leads from the chats after a call to the page before them, and not into the ended call', async () => {
  const jonas = await platform.visit('second@zunt.example', PHONE);
  await jonas.goto('/office');
  await jonas.goto('/?embed=messages');
  await ringBy(await chatWith('second', 'member@zunt.example'), 'Voice call');
  await jonas.locator('#incomingCallAccept').click();
  const call = await callOf(jonas);
  await call.locator('#room').waitFor();
  await call.locator('#leave').click();
  await jonas.locator('[data-chat-key="direct:member"]').waitFor();
  await jonas.evaluate(() => history.back());
  await jonas.waitForURL('**/office');
});

test('chats in a tab behind others ring where nothing else does', async () => {
  const jonas = await platform.visit('second@zunt.example');
  await jonas.addInitScript(() => void Object.defineProperty(document, 'hidden', { get: () => true }));
  await jonas.goto('/?embed=messages');
  const anna = await chatWith('second', 'member@zunt.example');
  await ringBy(anna, 'Voice call');
  await jonas.locator('#incomingCall').waitFor({ timeout: 15_000 });
  const desk = await jonas.context().newPage();
  await desk.goto('/office');
  await desk.locator('#incomingCall').waitFor({ timeout: 15_000 });
  await jonas.locator('#incomingCall').waitFor({ state: 'hidden' });
  // They can end what was accepted there.
  await desk.locator('#incomingCallAccept').click();
  await jonas.locator('body[data-call-window]').waitFor();
  // So can chats that are opened only now.
  await jonas.reload();
  await jonas.locator('body[data-call-window]').waitFor();
});
