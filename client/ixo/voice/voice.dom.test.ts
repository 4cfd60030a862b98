import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';

/** The browser's ear and voice, played by hand. */
class Ear {
  static sessions: Ear[] = [];
  lang = '';
  continuous = false;
  onresult?: (event: object) => void;
  onerror?: (event: object) => void;
  onend?: () => void;
  isOpen = false;
  start() {
    this.isOpen = true;
    Ear.sessions.push(this);
  }
  abort() {
    this.isOpen = false;
  }
  hears(transcript: string, isFinal = true) {
    this.onresult!({ resultIndex: 0, results: [Object.assign([{ transcript }], { isFinal })] });
  }
  fails(error: string) {
    this.onerror!({ error });
    this.isOpen = false;
    this.onend!();
  }
}
const openEar = (): Ear | undefined => Ear.sessions.find(({ isOpen }) => isOpen);
const spoken: SpeechSynthesisUtterance[] = [];
/** As on a phone: it speaks only once it was asked to within a press, and tells nothing of what it leaves out. */
let hasVoice = false;
const speakAloud = (line: SpeechSynthesisUtterance): void => {
  hasVoice ||= window.event?.type === 'click';
  if (hasVoice && line.text) spoken.push(line);
};
const tell = (line: SpeechSynthesisUtterance, type: 'start' | 'end'): unknown =>
  line[`on${type}`]!(new Event(type) as SpeechSynthesisEvent);

const $ = <Type extends HTMLElement = HTMLButtonElement>(selector: string): Type => document.querySelector<Type>(selector)!;
const badge = (): string => $('#ixoMicBadge').className.replace('ixo-mic-badge', '').trim();
const questions: string[] = [];
let answers: ((reply: object) => void)[] = [];
const answer = (reply: object = {}): void => answers.shift()!({ reply: 'Fine.', ...reply });
const sent: string[] = [];
const TEAM = {
  mailboxes: [{ id: 'a', displayName: 'Anna' }],
  identity: { name: 'Anna' },
  users: [{ id: 'm', name: 'Marta Keller', address: 'marta@zunt.example' }],
  latest: { 'direct:m': { own: true } },
};

beforeAll(async () => {
  vi.stubGlobal('SpeechRecognition', Ear);
  vi.spyOn(speechSynthesis, 'speak').mockImplementation(speakAloud);
  vi.spyOn(speechSynthesis, 'getVoices').mockReturnValue([]);
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { body } = {}) => {
    if (String(address).endsWith('/api/messages')) sent.push(JSON.parse(String(body)).body);
    if (!String(address).endsWith('/api/ixo/command')) return Response.json(TEAM);
    questions.push(JSON.parse(String(body)).message);
    return Response.json(await new Promise((resolve) => answers.push(resolve)));
  });
  document.body.dataset.ixoProfile = 'a';
  await import('../widget.ts');
});
beforeEach(() => {
  Ear.sessions = [];
  questions.length = spoken.length = 0;
  answers = [];
  $('#ixoMicBadge').click();
});
afterEach(() => {
  vi.useRealTimers();
  if (badge() !== 'is-muted') $('#ixoMicBadge').click();
  expect([badge(), openEar()]).toEqual(['is-muted', undefined]);
});

test('what is said while he thinks comes next, in order, and while he speaks he hears nothing', async () => {
  expect(badge()).toBe('is-listening');
  openEar()!.hears('what is a bond');
  for (const text of ['and a share', 'and a fund']) openEar()!.hears(text);
  expect(questions).toEqual(['what is a bond']);
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answer();
  await vi.waitFor(() => expect(questions).toEqual(['what is a bond', 'and a share']));
  expect([badge(), openEar(), spoken.length]).toEqual(['is-speaking', undefined, 1]);
  answer();
  await vi.waitFor(() => expect(questions).toHaveLength(3));
  answer();
  await vi.waitFor(() => expect(spoken).toHaveLength(3));
  for (const line of spoken) {
    expect(openEar()).toBeUndefined();
    tell(line, 'start');
    expect($('.ixo-character').matches('.is-talking')).toBe(true);
    tell(line, 'end');
  }
  expect([badge(), !!openEar()]).toEqual(['is-listening', true]);
});

test('on an Android phone his question is the finished phrase, and none of the guesses before it', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android');
  for (let press = 0; press < 2; press++) $('#ixoMicBadge').click();
  const ear = openEar()!;
  for (const guess of ['what', 'what is']) ear.hears(guess, ear.continuous);
  ear.hears('what is a bond');
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answer();
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  expect([questions, $('.ixo-bubble').textContent]).toEqual([['what is a bond'], 'Fine.']);
  agent.mockRestore();
});

test('another order that he hears while he sends the first comes next; what takes that one back he repeats, and asks', async () => {
  $('#ixoTaskToggle').click();
  const order = async (then: string): Promise<void> => {
    openEar()!.hears('tell Marta hello');
    openEar()!.hears(then);
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    answer({ messengerAction: { recipientName: 'Marta', message: 'Hello' } });
  };
  await order('also tell Jonas that we meet at four');
  await vi.waitFor(() => expect([sent, questions[1]]).toEqual([['Hello'], 'also tell Jonas that we meet at four']));
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answer();
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  for (const line of spoken.splice(0)) tell(line, 'end');
  await order('no wait');
  await vi.waitFor(() => expect($('#ixoConfirmText').textContent).toMatch(/^You then said "no wait", so I stopped. Shall I send "Hello"/));
  expect(sent).toHaveLength(1);
  $('#ixoConfirmNo').click();
  $('#ixoTaskToggle').click();
});

test('a long answer comes in parts, and he listens after the last', () => {
  window.__ixoMirrorReply!('This is a sentence of some length about a lease. '.repeat(5));
  expect(spoken.length).toBeGreaterThan(1);
  for (const line of spoken) {
    expect(openEar()).toBeUndefined();
    tell(line, 'start');
    tell(line, 'end');
  }
  expect(badge()).toBe('is-listening');
});

test('switched off in the middle of a line he is silent at once, and its end changes nothing', () => {
  const silence = vi.spyOn(speechSynthesis, 'cancel');
  window.__ixoMirrorReply!('A long line.');
  tell(spoken[0]!, 'start');
  $('#ixoMicBadge').click();
  expect(silence).toHaveBeenCalled();
  tell(spoken[0]!, 'end');
  expect([badge(), openEar(), $('.ixo-character').matches('.is-talking')]).toEqual(['is-muted', undefined, false]);
});

test('an ear that fails at once is tried ever more seldom, a refused one only at the next press on him', () => {
  vi.useFakeTimers();
  for (let second = 0; second < 10; second++) {
    openEar()?.fails('audio-capture');
    vi.advanceTimersByTime(1000);
  }
  expect(Ear.sessions.length).toBeLessThan(6);
  vi.advanceTimersByTime(30_000);
  openEar()!.fails('not-allowed');
  vi.advanceTimersByTime(60_000);
  expect([openEar(), badge()]).toEqual([undefined, '']);
  $('.ixo-turn').click();
  expect(badge()).toBe('is-listening');
});

test('he hears and speaks in one window at a time, and nothing that is said to a call or a recording', async () => {
  window.__ixoMirrorReply!('A long line.');
  const news = new BroadcastChannel('zunt-microphone');
  news.postMessage('taken');
  await vi.waitFor(() => expect(badge()).toBe('is-muted'));
  const told = new Promise((heard) => news.addEventListener('message', heard, { once: true }));
  $('#ixoMicBadge').click();
  await told;
  expect(badge()).toBe('is-listening');
  news.close();
});

test('a page that nobody sees hears nothing, and one that is left falls silent', () => {
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(openEar()).toBeUndefined();
  window.__ixoMirrorReply!('A long line.');
  tell(spoken[0]!, 'end');
  expect(openEar()).toBeUndefined();
  isHidden.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(badge()).toBe('is-listening');
  window.__ixoMirrorReply!('Another.');
  const silence = vi.spyOn(speechSynthesis, 'cancel').mockClear();
  dispatchEvent(new PageTransitionEvent('pagehide'));
  expect([badge(), silence.mock.calls.length]).toEqual(['is-muted', 1]);
});

test('who signs out in another window leaves neither their words with him nor his ear open', async () => {
  window.__ixoMirrorReply!('Your balance is 5.');
  const news = new BroadcastChannel('zunt-signed-in');
  news.postMessage('signed out');
  await vi.waitFor(() =>
    expect([badge(), $('.ixo-bubble').textContent, $('#ixoWorkspaceAnswer').textContent]).toEqual(['is-muted', '', '']),
  );
  news.close();
});

test('in another language he listens in it', async () => {
  openEar()!.hears('Sprich Deutsch');
  expect(spoken[0]!.lang).toBe('de-DE');
  tell(spoken[0]!, 'end');
  expect(openEar()!.lang).toBe('de-DE');
});
