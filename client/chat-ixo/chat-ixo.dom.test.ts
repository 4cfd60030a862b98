import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import { keepFocus } from '#windows/keyboard/keep-focus.ts';
import { installChatIxo } from './chat-ixo.ts';
import type { ChatIxoServices } from './services.ts';
import type { Hearing } from './voice/ears.ts';

/** What the server writes down of what is said. */
let written: Hearing['heard'] | undefined;
vi.mock('./voice/server-ears.ts', () => ({
  serverEars: async ({ heard }: Hearing) => {
    written = heard;
    return { hold() {}, stop() {} };
  },
}));

/** The requests that wait for their answer, the oldest first. */
let waiting: { path: string; body: Record<string, unknown>; answer(words: object | Error): void }[] = [];
const toast = vi.fn();
const loadTeamMessages = vi.fn(async () => {});
const box = (): HTMLTextAreaElement => $('#teamMessageBody');
const status = (): string | undefined => document.querySelector('.chat-ixo-status')?.textContent;
const press = (selector: string): void => document.querySelector<HTMLElement>(selector)!.click();
const bar = (): HTMLElement => document.querySelector<HTMLElement>('#chatPolish')!;

/** What the messenger does when something was sent or another chat is open. */
let followed = (): void => {};
function putWords(text: string): void {
  box().value = text;
  followed();
}

function type(text: string): void {
  box().value = text;
  box().dispatchEvent(new Event('input', { bubbles: true }));
}

/** In every page the conversation has its height from the window, never from its words. */
function makeRoom(height: number): void {
  box().closest<HTMLElement>('.team-chat')!.style.height = `${height}px`;
}

async function asked(): Promise<(typeof waiting)[number]> {
  await vi.waitFor(() => expect(waiting).not.toEqual([]));
  return waiting.shift()!;
}

beforeAll(() => {
  document.body.innerHTML = mainPage();
  $('#messagesView').hidden = false;
  makeRoom(800);
  const api = (path: string, { body = '{}' }: { body?: string } = {}): Promise<unknown> =>
    path.endsWith('/status')
      ? Promise.resolve({ text: true, listen: true })
      : new Promise((resolve, reject) => {
          const answer = (words: object | Error): void => (words instanceof Error ? reject(words) : resolve(words));
          waiting.push({ path, body: JSON.parse(body) as Record<string, unknown>, answer });
        });
  const followPutWords = (follower: () => void): void => {
    followed = follower;
  };
  installChatIxo({
    $,
    api,
    state,
    toast,
    loadMessageLatest: async () => {},
    loadTeamMessages,
    followPutWords,
    lastWords: () => ({ own: ['Mine'], others: ['Ihres'] }),
  } as unknown as ChatIxoServices);
});
let chats = 0;
beforeEach(() => {
  // Nothing is known of a chat's language yet.
  Object.assign(state, { identity: { id: 'anna' }, profile: 'anna', messageTarget: `direct:${++chats}`, chatEntry: undefined });
  putWords('');
  waiting = [];
  toast.mockClear();
});
afterEach(() => vi.useRealTimers());

test('every text that gave way comes back, with what was typed while the answer was on its way', async () => {
  type('first');
  press('[data-ixo=improve]');
  const { body, answer } = await asked();
  expect(body).toMatchObject({ task: 'improve', text: 'first', style: ['Mine'], heard: ['Ihres'] });
  type('first and more');
  answer({ text: 'Better.' });
  await vi.waitFor(() => expect(box().value).toBe('Better and more'));
  type('Better. And a line since.');
  press('.chat-ixo-undo');
  expect([box().value, status()]).toEqual(['first and more', 'Your text is back. Undo']);
  press('.chat-ixo-undo');
  expect(box().value).toBe('Better. And a line since.');
});

test('whoever corrects a word behind the words that an answer replaces goes on there', async () => {
  type('I am not shure');
  press('[data-ixo=improve]');
  const { answer } = await asked();
  type('I am not shure about seling the house');
  box().focus();
  box().setSelectionRange(24, 24);
  answer({ text: 'I am not sure yet.' });
  await vi.waitFor(() => expect(box().value).toBe('I am not sure yet about seling the house'));
  expect(box().value.slice(0, box().selectionStart)).toBe('I am not sure yet about sel');
});

test('a word that a keyboard still builds when the answer comes is written once', async () => {
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  const build = (text: string) =>
    devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  type('I am not shure ');
  press('[data-ixo=improve]');
  const { answer } = await asked();
  box().focus();
  await build('ab');
  answer({ text: 'I am not sure.' });
  // It says the whole word each time.
  for (const word of ['abo', 'abou', 'about']) await build(word);
  await devtools.send('Input.insertText', { text: 'about' });
  await vi.waitFor(() => expect(box().value).toBe('I am not sure about'));
});

test('a message longer than its box shows the end to whoever writes there, and stays where somebody reads or corrects', async () => {
  onTestFinished(() => makeRoom(800));
  const fitted = async (): Promise<string | number> => {
    await new Promise(requestAnimationFrame);
    // The new height is told at the frame's end.
    await new Promise(requestAnimationFrame);
    const { scrollTop, scrollHeight, clientHeight } = box();
    return scrollHeight - clientHeight - scrollTop < 1 ? 'end' : scrollTop;
  };
  type('line\n'.repeat(60));
  expect(await fitted()).toBe('end');
  box().scrollTop = 100;
  type(`${box().value}mended`);
  expect(await fitted()).toBe(100);
  // Fourteen lines are higher than 180 pixels and lower than 360 in the font of any machine.
  putWords('line\n'.repeat(13));
  expect([await fitted(), box().scrollTop]).toEqual(['end', 0]);
  // A phone's keyboard opens. On an iPhone the page itself stays as high as it was.
  makeRoom(400);
  expect([await fitted(), box().scrollTop > 0]).toEqual(['end', true]);
  makeRoom(800);
  await fitted();
  box().setSelectionRange(0, 0);
  makeRoom(400);
  expect(await fitted()).toBe(0);
  makeRoom(800);
  putWords('line\n'.repeat(60));
  expect(await fitted()).toBe('end');
  const { scrollTop, scrollHeight } = box();
  // A word near the top of what is seen is tapped.
  box().setSelectionRange(5 * 48, 5 * 48);
  makeRoom(400);
  expect(await fitted()).toBe(scrollTop);
  makeRoom(800);
  await fitted();
  // One near the foot of what is seen is tapped, in the middle of the message.
  const line = scrollHeight / 61;
  box().scrollTop = 10 * line;
  box().setSelectionRange(5 * 22, 5 * 22);
  makeRoom(400);
  await fitted();
  expect(box().scrollTop + box().clientHeight).toBeGreaterThanOrEqual(23 * line);
});

test('an empty box has room for all that it says once messages go encrypted', async () => {
  const isTall = (): boolean => box().parentElement!.classList.contains('is-tall');
  for (const [placeholder, wanted] of [
    ['Encrypted message '.repeat(20), true],
    ['Message', false],
  ] as const) {
    // Nothing else fits it any more.
    await new Promise((resolve) => setTimeout(resolve, 50));
    box().placeholder = placeholder;
    press('#chatSeal');
    await vi.waitFor(() => expect(isTall()).toBe(wanted));
  }
});

test('what IXO proposes is one more step that Undo takes back', async () => {
  type('I come.');
  press('[data-ixo=improve]');
  (await asked()).answer({ text: 'I am coming.' });
  await vi.waitFor(() => expect(box().value).toBe('I am coming.'));
  installChatIxo({} as ChatIxoServices).propose('Coming.');
  expect([box().value, status()]).toEqual(['Coming.', 'IXO changed your message. Undo']);
  press('.chat-ixo-undo');
  box().dispatchEvent(new KeyboardEvent('keydown', { key: 'z', ctrlKey: true }));
  expect(box().value).toBe('I come.');
});

test.each([
  ['another chat was opened', () => Object.assign(state, { messageTarget: 'direct:jonas' }), 'words there'],
  ['the message was sent', () => {}, ''],
])('an answer writes nothing when %s', async (_, happen, now) => {
  type('words');
  press('[data-polish=translate]');
  const languages = await asked();
  const [, choice] = document.querySelectorAll('#chatIxoPanel option');
  languages.answer({ mine: 'English', other: 'German' });
  const translation = await asked();
  expect(translation.body).toMatchObject({ task: 'translate', language: 'German' });
  // Somebody may have the list of languages open by then.
  expect(choice!.isConnected).toBe(true);
  happen();
  putWords(now);
  translation.answer({ text: 'Wörter', language: 'German' });
  await vi.waitFor(() => expect(document.querySelector('.is-busy')).toBeNull());
  expect([box().value, status()]).toEqual([now, '']);
});

test('an answer to words that were changed meanwhile leaves them, and says so', async () => {
  type('I come at nine');
  press('[data-polish=rewrite]');
  const { answer } = await asked();
  type('I come at ten');
  answer({ text: 'I am coming at nine.' });
  const left = 'Your message changed meanwhile, so IXO left it as it is.';
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith(left));
  expect([box().value, status()]).toEqual(['I come at ten', left]);
});

test('a refusal leaves the text and says why', async () => {
  type('words');
  press('[data-polish=rewrite]');
  (await asked()).answer(new Error('Not now.'));
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('Not now.', 'error'));
  expect([box().value, status()]).toEqual(['words', 'Not now.']);
});

test('where the server writes down what is said, the name of a button presses it once there are words', async () => {
  vi.stubGlobal('SpeechRecognition', undefined);
  vi.stubGlobal('webkitSpeechRecognition', undefined);
  press('[data-ixo=dictate]');
  await vi.waitFor(() => expect(written).toBeDefined());
  for (const [words, text] of [
    ['Improve', 'Improve'],
    ['the lift', 'Improve the lift'],
  ] as const) {
    written!(words);
    await vi.waitFor(() => expect(box().value).toBe(text));
  }
  written!('Improve.');
  const { body, answer } = await asked();
  expect(body).toMatchObject({ task: 'improve', text: 'Improve the lift' });
  answer({ text: 'A better lift' });
  await vi.waitFor(() => expect(box().value).toBe('A better lift'));
  press('[data-ixo=dictate]');
  vi.unstubAllGlobals();
});

test('the bar comes when somebody pauses, fades when nobody wants it, and goes with the words', () => {
  vi.useFakeTimers();
  type('a');
  vi.advanceTimersByTime(1100);
  type('ab');
  vi.advanceTimersByTime(1199);
  expect(bar().hidden).toBe(true);
  vi.advanceTimersByTime(1);
  expect(bar().hidden).toBe(false);
  vi.advanceTimersByTime(7240);
  expect(bar().hidden).toBe(true);
  type('abc');
  vi.advanceTimersByTime(1200);
  putWords('');
  vi.advanceTimersByTime(240);
  expect(bar().hidden).toBe(true);
});

test('a card is offered where somebody makes it, and is given pictures of the file store that are not sent', async () => {
  const ways = document.querySelector<HTMLElement>('#chatAttachWays')!;
  const way = (): HTMLElement => [...ways.querySelectorAll('button')].find(({ textContent }) => textContent === 'Business card')!;
  ways.showPopover();
  expect(way().hidden).toBe(true);
  ways.hidePopover();
  const picked = vi.fn();
  services.cardMaker = { openCardMaker: ({ pickCloud }) => pickCloud(picked) };
  ways.showPopover();
  way().click();
  const filed = (id: string, contentType: string) => ({ id, fileName: id, contentType, ownerProfileId: 'anna', repository: 'private' });
  (await asked()).answer({ documents: [filed('plan.pdf', 'application/pdf'), filed('front.png', 'IMAGE/PNG')] });
  const tiles = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.chat-cloud-list > button')];
  await vi.waitFor(() => expect(tiles().map(({ title }) => title)).toEqual(['front.png']));
  tiles()[0]!.click();
  expect(picked).toHaveBeenCalledWith('/api/mailboxes/anna/cloud/pictures?id=front.png&w=1280');
  expect(waiting).toEqual([]);
});

test('a file that has gone closes the file store, unless somebody looks for the next one there', async () => {
  const ways = document.querySelector<HTMLElement>('#chatAttachWays')!;
  const store = document.querySelector<HTMLElement>('#chatCloudFiles')!;
  const search = store.querySelector('input')!;
  ways.showPopover();
  [...ways.querySelectorAll('button')].find(({ textContent }) => textContent === 'DOROVarez')!.click();
  (await asked()).answer({ documents: [{ id: 'plan', fileName: 'plan.pdf', ownerProfileId: 'anna', repository: 'private' }] });
  await vi.waitFor(() => expect(store.querySelector('button')).not.toBeNull());
  const send = async (meanwhile = (): void => {}): Promise<void> => {
    loadTeamMessages.mockClear();
    store.querySelector('button')!.click();
    (await asked()).answer({ media: 'm1', name: 'plan.pdf' });
    const message = await asked();
    meanwhile();
    message.answer({ message: { id: 1 } });
    await vi.waitFor(() => expect(loadTeamMessages).toHaveBeenCalled());
  };
  await send(() => {
    search.value = 'pl';
    search.dispatchEvent(new Event('input', { bubbles: true }));
  });
  expect(store.matches(':popover-open')).toBe(true);
  // Another Enter meanwhile must not send what is half written behind.
  keepFocus();
  store.querySelector('button')!.focus();
  await userEvent.keyboard('{Enter}');
  const file = await asked();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(document.activeElement).not.toBe(box());
  file.answer({ media: 'm1', name: 'plan.pdf' });
  (await asked()).answer({ message: { id: 1 } });
  await vi.waitFor(() => expect([store.matches(':popover-open'), document.activeElement]).toEqual([false, box()]));
});
