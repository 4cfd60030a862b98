import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { state } from '#page/state.fixture.ts';
import { applyAnswer, keepsItsLook, linesOf, textOf } from './polish-lines.ts';
import { checkSpellingAsWritten, correctSpelling, scheduleSpellingCheck } from './spelling.ts';

let text: HTMLElement;
beforeEach(() => {
  document.body.innerHTML =
    '<input id="composeSubject"><div id="composeBodyEditor" contenteditable="true"></div><div id="toastRegion"></div>';
  text = document.querySelector('#composeBodyEditor')!;
});

const polish = (words: (sent: string[]) => string[]) => {
  const blocks = linesOf(text).filter(keepsItsLook);
  const sent = blocks.map(textOf);
  return { sent, ...applyAnswer(blocks, sent, words(sent)) };
};
const said = () => [...text.children].map(({ textContent }) => textContent);
const loud = (sent: string[]): string[] => sent.map((line) => line.toUpperCase());

test.each([
  ['one<br>two<br>three', ['one', 'two', 'three'], '<div>ONE</div><div>TWO</div><div>THREE</div>'],
  ['<p><b>all bold</b></p><p>a <a href="#">link</a> here</p>', ['all bold'], '<p><b>ALL BOLD</b></p><p>a <a href="#">link</a> here</p>'],
  [
    '<p>a<br>b</p><table><tbody><tr><td>c</td></tr></tbody></table>',
    ['a\nb'],
    '<p>A<br>B</p><table><tbody><tr><td>c</td></tr></tbody></table>',
  ],
  ['<ul><li>x</li></ul><p><img alt=""></p>', ['x'], '<ul><li>X</li></ul><p><img alt=""></p>'],
  [
    '<p><span class="letter-tab" contenteditable="false">\t</span>rent<span class="letter-tab" contenteditable="false">\t</span>due</p>',
    ['rent\ndue'],
    '<p><span class="letter-tab" contenteditable="false">\t</span>RENT<span class="letter-tab" contenteditable="false">\t</span>DUE</p>',
  ],
  [
    '<p>for <span class="letter-anchor" contenteditable="false"></span>the plan</p>',
    ['for the plan'],
    '<p>FOR THE PLAN<span class="letter-anchor" contenteditable="false"></span></p>',
  ],
])('of %s the lines %j are polished, each in its place', (html, lines, after) => {
  text.innerHTML = html;
  const { sent, undo } = polish(loud);
  expect([sent, text.innerHTML]).toEqual([lines, after]);
  undo();
  expect(text.textContent).toBe(text.textContent?.toLowerCase());
});

test('a line that somebody wrote in meanwhile stays theirs, before the answer and after it', () => {
  text.innerHTML = '<p>one</p><p>two</p><p>three</p>';
  const { changed, undo } = polish((sent) => {
    text.children[0]!.textContent = 'one more';
    return loud(sent);
  });
  expect([changed, said()]).toEqual([2, ['one more', 'TWO', 'THREE']]);
  text.children[1]!.textContent = 'TWO!';
  undo();
  expect(said()).toEqual(['one more', 'TWO!', 'three']);
});

test('who writes in a line that is polished, or brought back, writes on behind it', () => {
  text.innerHTML = 'one<br>two';
  text.focus();
  getSelection()!.collapse(text.lastChild, 1);
  (text.firstChild as Text).splitText(1);
  const { undo } = polish((sent) => sent.map((line) => `${line} and more`));
  const write = (words: string) => document.execCommand('insertText', false, words);
  write('!');
  expect(said()).toEqual(['one and more', 'two and more!']);
  document.execCommand('delete');
  undo();
  write('? ');
  expect(said()).toEqual(['one', 'two?\u00a0']);
  const again = polish(loud);
  write('Three');
  expect(said()).toEqual(['ONE', 'TWO? Three']);
  for (const _ of 'Three') document.execCommand('delete');
  again.undo();
  write('Four');
  expect(said()).toEqual(['one', 'two? Four']);
});

test('the word at the caret is left alone; a word that was mended once is the writer’s own from then on', async () => {
  text.innerHTML = 'seperate <b>seperate</b><button>seperate</button>';
  text.focus();
  getSelection()!.setPosition(text.firstChild, 4);
  expect(correctSpelling(text, 'seperate', 'separate')).toBe(1);
  expect(text.textContent).toBe('seperate separateseperate');

  const answer = vi
    .spyOn(window, 'fetch')
    .mockImplementation(async () => Response.json({ corrections: [{ word: 'teh', suggestion: 'the' }] }));
  const subject = document.querySelector<HTMLInputElement>('#composeSubject')!;
  const told = vi.fn();
  subject.addEventListener('input', told);
  subject.value = 'teh, teh_ teh';
  await checkSpellingAsWritten(subject);
  expect([subject.value, told.mock.calls.length]).toEqual(['the, teh_ the', 1]);
  subject.value = 'teh';
  await checkSpellingAsWritten(subject);
  expect(subject.value).toBe('teh');
  subject.value = '1, 2 a';
  await checkSpellingAsWritten(subject);
  expect(answer).toHaveBeenCalledTimes(2);
  answer.mockRestore();
});

test('undo takes a mended word back, redo mends it again, and whoever writes goes on where they were', () => {
  document.body.innerHTML = '<textarea id="teamMessageBody"></textarea>';
  const field = document.querySelector('textarea')!;
  field.addEventListener('input', scheduleSpellingCheck);
  field.focus();
  document.execCommand('insertText', false, 'alot to do, alot of it');
  correctSpelling(field, 'alot', 'a lot');
  const after = (step: string) => {
    document.execCommand(step);
    return [field.value, field.selectionStart];
  };
  const [mended, own] = [
    ['a lot to do, a lot of it', 24],
    ['alot to do, alot of it', 22],
  ];
  expect([field.value, field.selectionStart]).toEqual(mended);
  expect(['undo', 'redo', 'undo'].map(after)).toEqual([own, mended, own]);
  // Their own words lead to where they wrote them.
  field.setSelectionRange(0, 0);
  document.execCommand('insertText', false, 'so ');
  expect(after('undo')).toEqual(['alot to do, alot of it', 0]);
});

const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
const build = (word: string) =>
  devtools.send('Input.imeSetComposition', { text: word, selectionStart: word.length, selectionEnd: word.length });
const set = (word: string) => devtools.send('Input.insertText', { text: word });

test.each([
  ['a mail', 'wrod', '<div id="composeBodyEditor" contenteditable="true"><p></p></div>'],
  ['a letter', 'wrdo', '<div class="letter-page-body" contenteditable="true"><p></p></div>'],
  ['a chat', 'owrd', '<textarea id="teamMessageBody"></textarea>'],
])('in %s nothing is mended while a keyboard builds the next word', async (_, word, markup) => {
  document.body.innerHTML = markup;
  const field = document.body.firstElementChild as HTMLElement;
  const words = () => (field instanceof HTMLTextAreaElement ? field.value : field.textContent).replace('\u00a0', ' ');
  if (field instanceof HTMLTextAreaElement) field.value = `${word} `;
  else field.firstElementChild!.textContent = `${word}\u00a0`;
  for (const kind of ['compositionstart', 'compositionend']) field.addEventListener(kind, scheduleSpellingCheck);
  const answers: (() => void)[] = [];
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => {
    await new Promise<void>((answer) => answers.push(answer));
    return Response.json({ corrections: [{ word, suggestion: 'word' }] });
  });
  onTestFinished(() => asked.mockRestore());
  field.focus();
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(5, 5);
  else getSelection()!.collapse(field.firstChild!.firstChild, 5);
  const early = checkSpellingAsWritten(field);
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  await build('meet');
  answers[0]!();
  await early;
  await checkSpellingAsWritten(field);
  await build('meeting');
  await set('meeting');
  expect([words(), answers.length]).toEqual([`${word} meeting`, 1]);
  // Its end has asked again.
  await vi.waitFor(() => expect(answers).toHaveLength(2), 4000);
  answers[1]!();
  await vi.waitFor(() => expect(words()).toBe('word meeting'));
});

test('what is to go out encrypted is not read before', async () => {
  document.body.innerHTML =
    '<textarea id="teamMessageBody">our secret</textarea><dialog id="composeDialog"><input id="composeSubject" value="our secret"><input id="composeEncrypted" type="checkbox" checked></dialog>';
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ corrections: [] }));
  onTestFinished(() => {
    asked.mockRestore();
    state.messageSealed = undefined;
  });
  state.messageSealed = true;
  const fields = document.querySelectorAll('#teamMessageBody, #composeSubject');
  for (const field of fields) await checkSpellingAsWritten(field);
  expect(asked).not.toHaveBeenCalled();
  state.messageSealed = undefined;
  document.querySelector<HTMLInputElement>('#composeEncrypted')!.checked = false;
  for (const field of fields) await checkSpellingAsWritten(field);
  expect(asked).toHaveBeenCalledTimes(2);
});
