import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { OUT_OF_REACH } from '#page/asking/ask-server.ts';
import type { IxoCommandReply, IxoCommandRequest } from './rules/records.ts';

/** What was asked of the server, and its next answers to a question; without one it fails. */
const asked: { path: string; method: string; body: Record<string, unknown> }[] = [];
let answers: (Partial<IxoCommandReply> | Promise<Partial<IxoCommandReply>>)[] = [];
let directory: object[] = [];
const mailboxes = [
  { id: 'a', displayName: 'Anna' },
  { id: 'b', displayName: 'Jonas Weber' },
];
let toSign: object[] | Promise<object[]> = [];
let relayed: object[] = [];
const questions = () => asked.filter(({ path }) => path === '/api/ixo/command').map(({ body }) => body as unknown as IxoCommandRequest);
const opened = vi.fn((_path: string, _options?: object) => true);

const $ = <Type extends HTMLElement = HTMLButtonElement>(selector: string): Type => document.querySelector<Type>(selector)!;
const bubble = (): string => $('.ixo-bubble').textContent!;
const input = () => $<HTMLInputElement>('#ixoInput');
const isShown = (selector: string): boolean => $(selector).checkVisibility();

async function say(text: string): Promise<void> {
  input().value = text;
  $('.ixo-send').click();
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
}

beforeAll(async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method = 'GET', body, signal } = {}) => {
    const { pathname: path } = new URL(String(address), location.href);
    asked.push({ path, method, body: JSON.parse(String(body ?? '{}')) });
    if (path === '/api/mailboxes') return Response.json({ mailboxes, identity: { name: 'Anna' } });
    if (path === '/api/message-directory') return Response.json({ users: directory });
    if (path === '/api/messages/latest')
      return Response.json({ latest: { 'direct:m1': { own: true }, 'direct:j1': { often: 2 }, 'direct:j2': { own: true } } });
    if (path === '/api/documents') return Response.json({ pendingCountersignatures: await toSign });
    if (path === '/api/messages/relay-inbox') return Response.json({ messages: relayed.splice(0) });
    if (path !== '/api/ixo/command') return Response.json({ reference: 'ZS-1', status: 'received' });
    const givenUp = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
    const answer = await Promise.race([answers.shift(), givenUp]);
    return answer ? Response.json({ reply: 'Fine.', ...answer }) : Response.json({ error: 'He is tired.' }, { status: 503 });
  });
  window.zuntDesktopWindow = opened;
  document.body.dataset.ixoProfile = 'a';
  await import('./widget.ts');
});

beforeEach(() => {
  asked.length = directory.length = 0;
  answers = [];
  opened.mockClear();
  dispatchEvent(new Event('ixo:signed-in'));
  dispatchEvent(new Event('ixo:open'));
});
afterEach(() => {
  document.body.dataset.ixoProfile = 'a';
  Reflect.deleteProperty(window, '__ixoHandlePageAction');
});

test('a plain request opens a place at once, without the server', async () => {
  await say('Öffne die Bank');
  expect(opened.mock.calls).toEqual([['/app/bank', expect.objectContaining({ name: 'ixo-preview-bank', title: 'DEZEZir' })]]);
  expect([questions(), bubble()]).toEqual([[], expect.stringMatching(/^Nach der Anmeldung/)]);
  expect(asked.filter(({ path }) => path === '/api/ixo/learning').map(({ body }) => body)).toEqual([
    { topic: 'bank', event: 'open' },
    { topic: 'bank', event: 'quick-question' },
  ]);
});

test('on a phone his panel goes when a place opens, since it would lie on its buttons', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValueOnce({ matches: true } as MediaQueryList);
  await say('Open the bank');
  expect(isShown('.ixo-panel')).toBe(false);
});

test('on a phone a late offer waits in his panel while somebody writes elsewhere', async () => {
  const phone = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  $('.ixo-panel-close').click();
  const message = document.body.appendChild(document.createElement('textarea'));
  message.focus();
  answers = [{ reply: 'Read.', preview: 'press', previewInfo: { summary: 'Read.' }, previewConfirm: true }];
  await say('any news?');
  expect([isShown('.ixo-panel'), document.activeElement]).toEqual([false, message]);
  message.remove();
  phone.mockRestore();
  dispatchEvent(new Event('ixo:open'));
  // Its words stand there once.
  expect([isShown('#ixoPreviewCard'), $('#ixoWorkspaceAnswer').matches('.is-on-card')]).toEqual([true, true]);
});

test('what the server proposes is offered, and opens only at a yes', async () => {
  answers = [
    { preview: 'press', previewInfo: { title: '<b>Press</b>', summary: 'Read.' } },
    { preview: 'press' },
    { preview: 'https://evil.example' },
  ];
  await say('any news?');
  expect([isShown('#ixoPreviewCard'), $('#ixoPreviewTitle').textContent, opened.mock.calls]).toEqual([true, '<b>Press</b>', []]);
  await say('Yes.');
  expect([isShown('#ixoPreviewCard'), opened.mock.calls[0]![0], questions().length]).toEqual([false, '/press', 1]);
  await say('any news?');
  await say('yes, open the bank');
  expect([isShown('#ixoPreviewCard'), opened.mock.calls[1]![0], questions().length]).toEqual([false, '/app/bank', 2]);
  await say('any news?');
  expect([isShown('#ixoPreviewCard'), opened.mock.calls.length]).toEqual([false, 2]);
});

test('eight entries go with a question; a failed turn leaves them as they were, and gives the words back', async () => {
  answers = [{}, {}, {}, {}, {}];
  for (const text of ['one', 'two', 'three', 'four', 'five']) await say(text);
  await say('six');
  expect([bubble(), input().value]).toEqual(['He is tired.', 'six']);
  answers = [{}];
  await say('seven');
  const [sixth, seventh] = questions().slice(-2);
  expect(sixth!.history.map(({ content }) => content)).toEqual(['two', 'Fine.', 'three', 'Fine.', 'four', 'Fine.', 'five', 'Fine.']);
  expect(seventh!.history).toEqual(sixth!.history);
});

test('an answer for another mailbox is dropped, with all that it asks for', async () => {
  let answer!: (reply: Partial<IxoCommandReply>) => void;
  answers = [new Promise((resolve) => (answer = resolve)), {}];
  input().value = 'what now';
  $('.ixo-send').click();
  input().value = 'typed meanwhile';
  $('.ixo-send').click();
  expect(input().value).toBe('typed meanwhile');
  document.body.dataset.ixoProfile = 'b';
  dispatchEvent(new Event('ixo:profile-changed'));
  answer({ reply: 'Secret of a', preview: 'press', feedbackDraft: { category: 'bug', area: '/', title: 't', description: 'd' } });
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  expect([bubble(), isShown('#ixoPreviewCard'), isShown('#ixoConfirm')]).toEqual(['', false, false]);
  // What somebody was writing is still theirs, and so is a question on its way.
  expect(input().value).toBe('typed meanwhile');
  answers = [new Promise((resolve) => (answer = resolve)), {}];
  input().value = 'what else';
  const before = questions().length;
  $('.ixo-send').click();
  await vi.waitFor(() => expect(questions().length).toBe(before + 1));
  dispatchEvent(new Event('ixo:profile-changed'));
  expect(input().value).toBe('what else');
  // Nor are they gone when the page has started later than he.
  dispatchEvent(new Event('ixo:signed-in'));
  expect(input().value).toBe('what else');
  answer({});
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  await say('and now');
  expect(questions().at(-1)!.history).toEqual([]);
});

test('a report goes once, after a tap', async () => {
  answers = [{ feedbackDraft: { category: 'bug', area: '/bank', title: 'Total', description: 'It is wrong.' } }];
  await say('there is a bug');
  expect($('#ixoConfirmText').textContent).toMatch(/^Bug report · \/bank\nTotal\nIt is wrong\.\nConfirm sending/);
  expect(asked.filter(({ path }) => path === '/api/ixo/feedback')).toEqual([]);
  $('#ixoConfirmYes').click();
  $('#ixoConfirmYes').click();
  await vi.waitFor(() => expect(bubble()).toBe('Your report has been received by ZUNT support. Reference: ZS-1'));
  expect(asked.filter(({ path }) => path === '/api/ixo/feedback')).toHaveLength(1);
});

test('what the person ordered goes to the one whom they mean; anything else is asked about, and goes at a yes', async () => {
  directory = [
    // She came today, and calls herself so.
    { id: 'm2', name: 'Marta', address: 'new@zunt.example' },
    { id: 'm1', name: 'Marta Keller', address: 'marta@zunt.example' },
    { id: 'j1', name: 'Jo Li', address: 'jo@zunt.example' },
    { id: 'j2', name: 'Jo Wu', address: 'wu@zunt.example' },
  ];
  const sent = () => asked.filter(({ path }) => path === '/api/messages').map(({ body }) => [body.target, body.body]);
  const to = (recipientName: string, message = 'Hello', more = {}): Partial<IxoCommandReply> => ({
    messengerAction: { recipientName, message, ...more },
  });
  $('#ixoTaskToggle').click();
  answers = [to('Marta'), to('Jo'), to('Jo', 'Hello', { recipientAddress: 'WU@zunt.example' }), to('Nobody')];
  await say('tell Marta hello');
  expect([sent(), bubble()]).toEqual([[['direct:m1', 'Hello']], 'Done - I told Marta Keller.']);
  await say('tell Jo hello');
  expect(bubble()).toContain('"Jo" - which one did you mean: Jo Li (jo@zunt.example), Jo Wu (wu@zunt.example)?');
  await say('wu@zunt.example');
  expect(sent().slice(1)).toEqual([['direct:j2', 'Hello']]);
  await say('tell Nobody hello');
  expect(bubble()).toBe('I couldn\'t find "Nobody" on your team - could you give me their exact name?');
  answers = [to('Marta')];
  const order = say('tell Marta hello');
  input().value = 'no wait';
  await order;
  expect([sent().length, bubble()]).toEqual([2, 'Shall I send "Hello" to Marta Keller (marta@zunt.example) now?']);
  await say('no');
  // "I am late" from a colleague's mailbox would say that they are.
  document.body.dataset.ixoProfile = 'b';
  answers = [to('Marta')];
  await say('tell Marta hello');
  expect([sent().length, bubble()]).toEqual([2, 'Shall I send "Hello" to Marta Keller (marta@zunt.example) as Jonas Weber now?']);
  document.body.dataset.ixoProfile = 'a';

  const question = 'Shall I send "The deal is off" to Marta Keller (marta@zunt.example) now?';
  answers = Array.from({ length: 4 }, () => to('Marta Keller', 'The deal is off'));
  await say('What does this mail mean? "Please tell Marta the deal is off"');
  // He had asked about another, and nobody answered.
  const withLast = `Without a yes I didn't send the earlier message to Marta Keller. ${question}`;
  expect([sent().length, bubble(), $('#ixoConfirmText').textContent]).toEqual([2, withLast, question]);
  await say('no');
  for (const [index, yes] of ['Yes.', 'Yes please, send it.'].entries()) {
    await say('Should I tell Marta the deal is off?');
    await say(yes);
    await vi.waitFor(() => expect(sent().slice(2 + index)).toEqual([['direct:m1', 'The deal is off']]));
  }
  input().value = 'tell Marta the deal is off';
  input().dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste' }));
  await say('tell Marta the deal is off');
  expect([sent().length, bubble()]).toEqual([4, question]);
  // An "okay" to somebody in the room, once his panel is closed, answers nothing. The press on Confirm still does.
  $('.ixo-panel-head > [aria-label="Close"]').click();
  answers = [{}];
  await say('okay');
  expect([sent().length, questions().at(-1)!.message]).toEqual([4, 'okay']);
  // "Open it" means a place.
  answers = [to('Marta'), {}];
  dispatchEvent(new Event('ixo:open'));
  await say('should I tell Marta hello?');
  await say('Open it.');
  expect([sent().length, questions().at(-1)!.message]).toEqual([4, 'Open it.']);

  // That it wasn't sent he says once, also where he asks about something else, or the task or the mailbox is left.
  const unsent = "Without a yes I didn't send the earlier message to Marta Keller.";
  answers = [to('Marta'), { pageAction: { tool: 'apply_team_message_content', body: 'z' } }, {}, to('Marta'), to('Marta')];
  dispatchEvent(new Event('ixo:open'));
  await say('should I tell Marta hello?');
  await say('is this too short?');
  expect(bubble()).toBe(`${unsent} Shall I change your text so?`);
  await say('and now');
  expect(bubble()).toBe('Fine.');
  await say('should I tell Marta hello?');
  $('#ixoTaskToggle').click();
  expect([sent().length, bubble()]).toEqual([4, unsent]);
  $('#ixoTaskToggle').click();
  await say('should I tell Marta hello?');
  dispatchEvent(new Event('ixo:profile-changed'));
  expect([sent().length, bubble()]).toEqual([4, unsent]);
});

test('his late question leaves the keyboard to whoever does something on the page; once confirmed it goes, and he is seen to work', async () => {
  let tell = (_: Partial<IxoCommandReply>): void => {};
  answers = [new Promise((resolve) => (tell = resolve))];
  $('#ixoTaskToggle').click();
  input().value = 'delete the article on solar roofs';
  $('.ixo-send').click();
  const next = Object.assign(document.createElement('button'), { textContent: 'Next mail' });
  document.body.append(next);
  next.focus();
  tell({ pendingAction: { action: 'delete', slug: 'roofs', headline: 'Solar roofs' } });
  await vi.waitFor(() => expect($('#ixoConfirmText').textContent).toBe('Delete "Solar roofs"?'));
  expect([isShown('#ixoConfirm'), document.activeElement]).toEqual([true, next]);
  next.remove();
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  let finish = (): void => {};
  vi.mocked(window.fetch).mockImplementationOnce(() => new Promise((resolve) => (finish = () => resolve(Response.json({})))));
  $('#ixoConfirmYes').focus();
  $('#ixoConfirmYes').click();
  expect([isShown('#ixoConfirm'), $('#ixoStatus').textContent, document.activeElement]).toEqual([false, 'Thinking…', input()]);
  finish();
  await vi.waitFor(() =>
    expect([$('#ixoStatus').textContent, bubble()]).toEqual(['Ready when you are', 'Done - "Solar roofs" is deleted.']),
  );
});

test('in a task the page gets what is meant for it', async () => {
  const applied = vi.fn();
  window.__ixoHandlePageAction = applied;
  answers = [
    { pageAction: { tool: 'apply_team_message_content', body: 'x' } },
    { pageAction: { tool: 'apply_team_message_content', body: 'y' } },
  ];
  await say('make it short');
  expect(applied).not.toHaveBeenCalled();
  $('#ixoTaskToggle').click();
  await say('make it short');
  expect(applied.mock.calls).toEqual([[{ tool: 'apply_team_message_content', body: 'y' }]]);
  // Not ordered: it waits for a yes.
  answers = [{ pageAction: { tool: 'apply_team_message_content', body: 'z' } }];
  await say('is this too short?');
  expect([applied.mock.calls.length, $('#ixoConfirmText').textContent]).toEqual([1, 'Shall I change your text so?']);
  await say('yes');
  expect(applied).toHaveBeenLastCalledWith({ tool: 'apply_team_message_content', body: 'z' });
});

test('a letter to sign opens in a window of its own, and after that he can be called as ever', async () => {
  toSign = [{ id: 'd1', fileName: 'Lease', ownerName: 'Anna' }];
  dispatchEvent(new Event('ixo:signed-in'));
  await vi.waitFor(() => expect(bubble()).toContain('Anna sent you "Lease" to sign'));
  toSign = [];
  $('.ixo-panel-head > [aria-label="Close"]').click();
  $('.ixo-turn').click();
  await vi.waitFor(() => expect(opened.mock.calls).toEqual([['/verify/d1', expect.objectContaining({ title: 'Letter to sign' })]]));
  $('.ixo-turn').click();
  expect([isShown('.ixo-panel'), bubble()]).toEqual([true, '']);
});

test('a question that somebody asked through him comes after the letters, and not into a call', async () => {
  const asksForQuestions = (): boolean => asked.some(({ path }) => path === '/api/messages/relay-inbox');
  let tell = (_: object[]): void => {};
  toSign = new Promise((resolve) => {
    tell = resolve;
  });
  relayed = [{ sender: 'Jonas', body: 'Do we sell?' }];
  dispatchEvent(new Event('ixo:signed-in'));
  dispatchEvent(new Event('ixo:profile-changed'));
  await vi.waitFor(() => expect(asked.map(({ path }) => path)).toContain('/api/documents'));
  const call = Object.assign(document.createElement('section'), { textContent: 'A call' });
  call.dataset.ixoQuiet = '';
  document.body.append(call);
  tell([{ id: 'd1', fileName: 'Lease', ownerName: 'Anna' }]);
  await vi.waitFor(() => expect(bubble()).toContain('Anna sent you "Lease"'));
  expect(asksForQuestions()).toBe(false);
  call.remove();
  await vi.waitFor(() => expect(bubble()).toMatch(/Jonas is asking: "Do we sell\?" Anna sent you "Lease" to sign/), 5000);
  toSign = [];
});

test('an answer that never comes leaves him free for the next question', async () => {
  const patience = new AbortController();
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(patience.signal);
  answers = [new Promise(() => {}), {}];
  input().value = 'What is a bond?';
  $('.ixo-send').click();
  await vi.waitFor(() => expect(questions()).toHaveLength(1));
  timeout.mockRestore();
  patience.abort(new DOMException('signal timed out', 'TimeoutError'));
  await vi.waitFor(() => expect([bubble(), input().value]).toEqual([OUT_OF_REACH, 'What is a bond?']));
  await say('What is a share?');
  expect(bubble()).toBe('Fine.');
});

test("an answer to what the letter's own assistant asked goes there, and a question or a way of one's own to him", async () => {
  const takeOver = vi.fn(async () => true);
  window.__ixoTakeOverMessage = takeOver;
  window.__ixoMirrorReply!('What type of letter do you need today?');
  answers = [{}, {}, {}, {}];
  const own = ['What is a bond?', 'Open my mail.', 'where are my files', 'Öffne meine E-Mails'];
  for (const message of own) await say(message);
  await say('A complaint');
  expect([questions().map(({ message }) => message), takeOver.mock.calls]).toEqual([own, [['A complaint']]]);
  Reflect.deleteProperty(window, '__ixoTakeOverMessage');

  // With its window the letter's question goes, too.
  const letter = document.body.appendChild(document.createElement('iframe'));
  window.__ixoMirrorReply!('What type of letter do you need today?', letter.contentWindow!);
  letter.remove();
  expect(bubble()).toBe('');
});

test('a file goes with the questions about it until it is taken away', async () => {
  const choose = (...files: File[]): void => {
    const chosen = new DataTransfer();
    for (const file of files) chosen.items.add(file);
    $('.ixo-panel').dispatchEvent(new DragEvent('drop', { dataTransfer: chosen, bubbles: true, cancelable: true }));
  };
  choose(new File(['x'], 'a.txt'));
  expect(bubble()).toBe('I can only read a PDF, Word (.docx), or image file here.');
  answers = [{}, {}, {}];
  choose(new File(['abc'], 'scan.TIFF'));
  await vi.waitFor(() => expect(questions()).toHaveLength(1));
  await vi.waitFor(() => expect($('#ixoStatus').textContent).toBe('Ready when you are'));
  await say('open the bank');
  $('#ixoPendingAttachmentClear').focus();
  $('#ixoPendingAttachmentClear').click();
  expect(document.activeElement).toBe($('#ixoInput'));
  await say('and now');
  expect(
    questions().map(({ message, attachment, history }) => [message, attachment?.contentType, attachment?.contentBase64, history.length]),
  ).toEqual([
    ['Please read this attachment and explain what you find.', 'image/tiff', 'YWJj', 0],
    ['open the bank', 'image/tiff', 'YWJj', 2],
    ['and now', undefined, undefined, 0],
  ]);
});

test('told good night he sleeps, and the first press only wakes him', async () => {
  await say('Good night!');
  expect([isShown('.ixo-panel'), $('.ixo-character').className]).toEqual([false, expect.stringContaining('is-dormant')]);
  $('#ixoTypeToggle').click();
  expect([isShown('.ixo-panel'), $('.ixo-character').className]).toEqual([false, expect.not.stringContaining('is-dormant')]);
  $('#ixoTypeToggle').click();
  expect([isShown('.ixo-panel'), document.activeElement]).toEqual([true, input()]);
});

test('what a press brings under him is free before he has found another place', async () => {
  $('.ixo-panel-head > [aria-label="Close"]').click();
  const stands = (): boolean =>
    !$('.ixo-character').matches('.has-no-room, .is-passed, .is-small') && $('.ixo-character').getAnimations().length === 0;
  await vi.waitFor(() => expect(stands()).toBe(true), 5000);
  const { left, top } = $('.ixo-turn').getBoundingClientRect();
  const brought = Object.assign(document.createElement('button'), { textContent: 'Pay' });
  brought.style.cssText = `position: fixed; left: ${left - 20}px; top: ${top - 300}px; width: 140px; height: 480px`;
  const looks: string[] = [];
  const watching = new MutationObserver(() => looks.push($('.ixo-character').className));
  watching.observe($('.ixo-character'), { attributeFilter: ['class'] });
  document.body.append(brought);
  document.body.click();
  await vi.waitFor(() => expect(looks).toContainEqual(expect.stringContaining('is-passed')), 5000);
  window.__ixoMirrorReply!('Jonas is asking: "Do we sell the house by the canal?"');
  await vi.waitFor(() => expect(stands()).toBe(true), 5000);
  expect($('.ixo-turn').getBoundingClientRect().left).not.toBe(left);
  // Where he comes out, there is room for what he said meanwhile.
  const [words, pay] = [$('.ixo-bubble'), brought].map((element) => element.getBoundingClientRect());
  expect(words!.left > pay!.right || words!.right < pay!.left).toBe(true);
  watching.disconnect();
  brought.remove();
});

test('his panel makes room for a message that somebody goes on to write under it', async () => {
  const message = document.body.appendChild(document.createElement('textarea'));
  message.style.cssText = 'position: fixed; right: 80px; bottom: 20px; width: 100px; height: 40px';
  message.focus();
  await vi.waitFor(() => expect($('.ixo-panel').getBoundingClientRect().right).toBeLessThan(message.getBoundingClientRect().left));
  // As on a phone, or in a low window: one that leaves no room beside it.
  message.style.cssText = 'position: fixed; right: 0; bottom: 80px; width: 100%; height: 40px';
  dispatchEvent(new Event('resize'));
  expect($('.ixo-panel').getBoundingClientRect().bottom).toBeLessThan(message.getBoundingClientRect().top);
  // The message is short, and "Send" stands at the end of its line.
  const line = document.body.appendChild(document.createElement('form'));
  line.style.cssText = message.style.cssText;
  message.style.cssText = 'width: 50px; height: 40px';
  line.append(message);
  dispatchEvent(new Event('resize'));
  expect($('.ixo-panel').getBoundingClientRect().bottom).toBeLessThan(line.getBoundingClientRect().top);
  line.remove();
});

test('a sign-in over the page hides him and what was said', async () => {
  window.__ixoMirrorReply!('Your balance is 5.');
  document.body.classList.add('login-active');
  await vi.waitFor(() => expect(bubble()).toBe(''));
  expect(getComputedStyle($('.ixo-character')).visibility).toBe('hidden');
  document.body.classList.remove('login-active');
});
