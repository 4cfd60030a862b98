import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { installChatIxo } from '../chat-ixo.ts';
import type { ChatIxoServices } from '../services.ts';

/** The browser's ear, played by hand. */
class Ear {
  static open?: Ear;
  lang = '';
  onresult?: (event: object) => void;
  onerror?: (event: object) => void;
  start() {
    Ear.open = this;
  }
  abort() {
    if (Ear.open === this) Ear.open = undefined;
  }
  hears(transcript: string, isFinal = true) {
    this.onresult!({ resultIndex: 0, results: [Object.assign([{ transcript }], { isFinal })] });
  }
}
const box = (): HTMLTextAreaElement => $('#teamMessageBody');
/** What the messenger does when something was sent or another chat is open. */
let followed = (): void => {};
function putWords(text: string): void {
  box().value = text;
  followed();
}
const press = (selector: string): void => document.querySelector<HTMLElement>(selector)!.click();
const status = (): string => document.querySelector('.chat-ixo-status')!.textContent!;
let answers: Record<string, unknown>[] = [];
const sent: string[] = [];
const asked: Record<string, unknown>[] = [];
/** Whether the server can listen; asked once, by the first test. */
let canListen = (_answer: object): void => {};

beforeAll(() => {
  vi.stubGlobal('SpeechRecognition', Ear);
  document.body.innerHTML = mainPage();
  $('#messagesView').hidden = false;
  const api = async (path: string, { body = '{}' }: { body?: string } = {}): Promise<unknown> => {
    if (path.endsWith('/status')) return new Promise((resolve) => (canListen = resolve));
    asked.push({ path, ...JSON.parse(body) });
    return answers.shift() ?? {};
  };
  const followPutWords = (follower: () => void): void => {
    followed = follower;
  };
  installChatIxo({
    $,
    api,
    state,
    toast: vi.fn(),
    followPutWords,
    sendWritten: () => {
      sent.push(box().value);
      putWords('');
    },
    lastWords: () => ({ own: [], others: [] }),
  } as unknown as ChatIxoServices);
});
beforeEach(() => {
  Object.assign(state, { identity: { id: 'anna' }, profile: 'anna', messageTarget: 'direct:jonas', chatEntry: undefined });
  putWords('');
  asked.length = 0;
  answers = [];
});

async function listens(way: string): Promise<Ear> {
  press(`[data-ixo=${way}]`);
  await vi.waitFor(() => expect(Ear.open).toBeDefined());
  return Ear.open!;
}

test('a microphone that could not be opened soon after its press stays off', async () => {
  vi.useFakeTimers();
  press('[data-ixo=dictate]');
  await vi.advanceTimersByTimeAsync(8000);
  vi.useRealTimers();
  expect(status()).toBe('IXO could not listen.');
  canListen({ text: true, listen: false });
  await new Promise((resolve) => setTimeout(resolve));
  expect(Ear.open).toBeUndefined();
});

test('dictated words join typed ones, an order never shows, and a page that is put away hears nothing', async () => {
  putWords('Dear Jonas,');
  const ear = await listens('dictate');
  ear.hears('the lift', false);
  expect(box().value).toBe('Dear Jonas, the lift');
  ear.hears('the lift is late');
  box().value += ' Sorry!';
  ear.hears('improve');
  expect(box().value).toBe('Dear Jonas, the lift is late Sorry! improve');
  answers = [{ text: 'Kind regards' }];
  ear.hears('IXO, write the end', false);
  expect(box().value).not.toContain('IXO');
  ear.hears('IXO, write the end');
  await vi.waitFor(() => expect(box().value).toMatch(/improve Kind regards$/));

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  hidden.mockRestore();
  expect([Ear.open, status()]).toEqual([undefined, 'IXO stopped listening.']);
});

test('words that were sent while they were still being said do not come back', async () => {
  const ear = await listens('dictate');
  ear.hears('the lift is late', false);
  putWords('');
  ear.hears('The lift is late.');
  expect(box().value).toBe('');
  ear.hears('come by', false);
  putWords('To Marta:');
  ear.hears('come by the stairs');
  expect(box().value).toBe('To Marta: the stairs');
  press('[data-ixo=dictate]');
});

test('what is said while an order is on its way stays, and a microphone that was switched off stays off', async () => {
  const ear = await listens('dictate');
  putWords('We sell the house.');
  let answer = (_: object): void => {};
  const hold = (): void => {
    answers = [new Promise((resolve) => (answer = resolve)) as unknown as Record<string, unknown>];
  };
  hold();
  ear.hears('IXO, send');
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  ear.hears('But not tomorrow', false);
  answer({ action: 'send' });
  await vi.waitFor(() => expect([sent, box().value]).toEqual([['We sell the house.'], 'But not tomorrow']));
  ear.hears('But not tomorrow I stay');
  expect(box().value).toBe('But not tomorrow I stay');
  hold();
  ear.hears('IXO, interpret into German');
  await vi.waitFor(() => expect(asked).toHaveLength(2));
  press('[data-ixo=dictate]');
  answer({ action: 'interpret', language: 'German' });
  await new Promise((resolve) => setTimeout(resolve));
  expect(Ear.open).toBeUndefined();
});

test.each(['No, wait', 'Stop'])('what was to be sent stays after %j', async (words) => {
  const ear = await listens('dictate');
  putWords('We sell the house.');
  const before = sent.length;
  let answer = (_: object): void => {};
  answers = [new Promise((resolve) => (answer = resolve)) as unknown as Record<string, unknown>];
  const orders = asked.length;
  ear.hears('IXO, send');
  await vi.waitFor(() => expect(asked).toHaveLength(orders + 1));
  ear.hears(words);
  answer({ action: 'send' });
  await vi.waitFor(() => expect(box().value).toBe(`We sell the house. ${words}`));
  expect(sent).toHaveLength(before);
  press('[data-ixo=dictate]');
});

test('whoever corrects a word while dictating keeps the correction and their place', async () => {
  const ear = await listens('dictate');
  ear.hears('the lift is late', false);
  box().focus();
  box().value = 'the lifts is late';
  box().setSelectionRange(9, 9);
  ear.hears('the lift is late today', false);
  expect([box().value, box().selectionStart]).toEqual(['the lifts is late today', 9]);
  press('[data-ixo=dictate]');
});

test('the interpreter writes each rendering and then listens for the other side; a late one writes nowhere else', async () => {
  const [mine, other] = document.querySelectorAll<HTMLSelectElement>('.chat-ixo-panel select');
  for (const [select, name] of [
    [mine!, 'German'],
    [other!, 'Spanish'],
  ] as const) {
    select.value = name;
    select.dispatchEvent(new Event('change'));
  }
  const ear = await listens('interpret');
  expect(ear.lang).toBe('de-DE');
  answers = [{ text: 'Buenos días', from: 'German', into: 'Spanish' }];
  ear.hears('Guten Morgen');
  await vi.waitFor(() => expect(Ear.open?.lang).toBe('es-ES'));
  expect([box().value, document.querySelector('[data-ixo=turn]')!.textContent]).toEqual(['Buenos días', 'Now: Spanish ⇄']);

  let answer = (_: object): void => {};
  answers = [new Promise((resolve) => (answer = resolve)) as unknown as Record<string, unknown>];
  Ear.open!.hears('Hola');
  await vi.waitFor(() => expect(asked).toHaveLength(2));
  state.messageTarget = 'direct:marta';
  putWords('');
  answer({ text: 'Hallo', from: 'Spanish', into: 'German' });
  await new Promise((resolve) => setTimeout(resolve));
  expect(box().value).toBe('');
  press('[data-ixo=interpret]');
  expect(Ear.open).toBeUndefined();
});
