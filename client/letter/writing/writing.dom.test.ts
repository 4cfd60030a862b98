import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import '#ui/look.css';
import { wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import '../assistant/assistant-controls.ts';
import { holdsOwnWork } from '../kept/kept-letters.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { emptyLetterPages, ensureLetterPageBody, letterPageBodies, pruneEmptyTrailingLetterPages } from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { tidyLetterAutoRows } from './auto-rows.ts';
import { placeLetterCaret } from './caret.ts';
import { insertLetterDateReference } from './date-rows.ts';
import { formatLetter } from './formatting.ts';
import { recordLetterHistory, resetLetterHistory } from './history.ts';
import '../letter.css';
import { rememberLetterSelection } from './selection.ts';
import { placeBehind } from './text-places.ts';
import './writing-controls.ts';

beforeAll(() => {
  document.body.innerHTML = mainPage();
  wireAll((failure) => {
    throw failure;
  });
  $('#letterCreatorDialog').show();
});
beforeEach(() => {
  state.letterReservedPages = 1;
  fill('<p><br></p>');
});

const bodies = (): HTMLElement[] => letterPageBodies();
const texts = () => bodies().map((body) => body.textContent!);
const blocks = () => bodies().flatMap((body) => [...body.children] as HTMLElement[]);
const caret = () => {
  const { anchorNode, anchorOffset } = getSelection()!;
  const page = bodies().findIndex((body) => body.contains(anchorNode));
  return { page, at: (anchorNode as Text).data?.slice(0, anchorOffset), focused: bodies().indexOf(document.activeElement as HTMLElement) };
};
/** The letter as it is opened, with the caret at its end. */
function fill(...pages: string[]): void {
  emptyLetterPages();
  pruneEmptyTrailingLetterPages();
  for (const [index, html] of pages.entries()) ensureLetterPageBody(index).innerHTML = html;
  repaginateLetterDocument();
  updateLetterFooterMeta();
  resetLetterHistory();
  const body = bodies().at(-1)!;
  placeLetterCaret(body, body, body.childNodes.length);
}
const caretAt = (page: number, end = false) =>
  placeLetterCaret(bodies()[page]!, bodies()[page]!, end ? bodies()[page]!.childNodes.length : 0);
const { keyboard } = userEvent;
const SENTENCE = 'Thank you for the third draft of the lease and for the quick call. ';
const fits = () => blocks().every((block) => block.offsetTop + block.offsetHeight <= block.parentElement!.clientHeight + 1);

test('lines that are typed fill one page after the other, and leave them again', async () => {
  fill('<p>Line</p>'.repeat(28));
  for (let line = 0; line < 3; line += 1) await keyboard(`{Enter}Line ${line}`);
  await vi.waitFor(() => expect(caret()).toEqual({ page: 1, at: 'Line 2', focused: 1 }));
  expect(fits()).toBe(true);
  expect(texts()).toEqual([`${'Line'.repeat(28)}Line 0`, 'Line 1Line 2']);
  expect($('.letter-footer-pagenum')!.textContent).toBe('Page 1 of 2');
  await keyboard('{Control>}a{/Control}{Delete}');
  caretAt(0);
  await keyboard('{Control>}a{/Control}{Delete}');
  await vi.waitFor(() => expect($('.letter-footer-pagenum')!.textContent).toBe('Page 1 of 1'));
  expect(texts()).toEqual(['']);
});

test('the caret goes on to a line that is still empty', async () => {
  fill('<p>Line</p>'.repeat(29));
  await keyboard('{Enter}');
  await vi.waitFor(() => expect(caret()).toMatchObject({ page: 1, focused: 1 }));
  await new Promise((rest) => setTimeout(rest, 300));
  await keyboard('next');
  expect(texts()[1]).toBe('next');
});

test('a long paragraph goes on overleaf in pieces that are one for every key', async () => {
  const text = SENTENCE.repeat(140).slice(0, 9000);
  fill(`<p>${text}</p>`);
  expect(texts().join('')).toBe(text);
  expect(fits()).toBe(true);
  const pieces = blocks();
  expect(pieces.length).toBeGreaterThan(1);
  for (const [index, piece] of pieces.entries()) expect(piece.dataset.letterContinued).toBe(pieces[index - 1]?.dataset.letterContinues);
  const seam = pieces[0]!.textContent!.length;
  caretAt(1);
  formatLetter('justifyCenter');
  expect(new Set(pieces.map(({ style }) => style.textAlign))).toEqual(new Set(['center']));
  await keyboard('{Backspace}');
  expect(texts().join('')).toBe(text.slice(0, seam - 1) + text.slice(seam));
  const range = document.createRange();
  range.setStart(bodies()[0]!.firstChild!.firstChild!, 100);
  range.setEndAfter(bodies()[0]!.lastChild!.lastChild!);
  getSelection()!.setBaseAndExtent(range.startContainer, 100, range.endContainer, range.endOffset);
  await keyboard('{Delete}');
  await vi.waitFor(() => expect(bodies()).toHaveLength(1));
  expect(blocks().map((block) => [block.textContent!.slice(-100), Object.keys(block.dataset)])).toEqual([[text.slice(-100), []]]);
});

test.each(['x', '{Backspace}', '{Delete}', '{Enter}', '{Control>}{Backspace}{/Control}'])(
  'at the end of a page that a paragraph crosses %s does what it does in the middle of a line',
  async (key) => {
    const text = SENTENCE.repeat(100).trim();
    /** What stands around the caret's place after the key, wherever that is now. */
    const after = async (before: string): Promise<string> => {
      await keyboard(key);
      await new Promise((rest) => setTimeout(rest, 300));
      const lines = blocks().map((block) => (block.dataset.letterContinued ? '' : '\n') + block.textContent);
      return lines
        .join('')
        .replaceAll('\u00a0', ' ')
        .slice(before.length - 8, before.length + 12);
    };
    fill(`<p>${text}</p>`);
    const head = bodies()[0]!.lastElementChild!.lastChild as Text;
    const before = head.data.trimEnd();
    placeLetterCaret(bodies()[0]!, head, before.length);
    const atSeam = await after(before);
    fill(`<p>${text.slice(0, before.length + 40)}</p>`.replace('<p>', '<p style="font-size: 8px">'));
    placeLetterCaret(bodies()[0]!, bodies()[0]!.firstChild!.firstChild!, before.length);
    expect(atSeam).toBe(await after(before));
  },
);

test('another word in place of the only one overleaf stays apart from the one before it', async () => {
  fill(`<p>${SENTENCE.repeat(100)}</p>`);
  const [first, next] = texts() as [string, string];
  fill(`<p>${first}${next.split(' ')[0]}</p>`);
  await keyboard('{Control>}{Backspace}{/Control}');
  await new Promise((rest) => setTimeout(rest, 300));
  await keyboard('another');
  expect(texts().join('').replaceAll('\u00a0', ' ').slice(-20)).toBe(`${first}another`.slice(-20));
});

test('a very long paragraph finds its pages by itself, and the empty line behind it stays', async () => {
  fill('<p>Dear Ann</p>');
  document.execCommand('insertText', false, SENTENCE.repeat(500));
  await vi.waitFor(() => expect([bodies().length > 5, fits()]).toEqual([true, true]));
  await keyboard('{Enter}');
  await new Promise((rest) => setTimeout(rest, 400));
  await keyboard('after');
  expect(blocks().at(-1)!.textContent).toBe('after');
});

test('a key at a page end joins two paragraphs without taking a character, and arrows lead over it', async () => {
  fill(`${'<p>Line</p>'.repeat(29)}<p>Overleaf</p>`);
  await keyboard('{Control>}{Home}{/Control}');
  expect(caret()).toEqual({ page: 0, at: '', focused: 0 });
  await keyboard('{Control>}{End}{/Control}');
  expect(caret()).toEqual({ page: 1, at: 'Overleaf', focused: 1 });
  caretAt(1);
  await keyboard('{PageUp}');
  expect(caret()).toEqual({ page: 0, at: 'Line', focused: 0 });
  await keyboard('{PageDown}');
  expect(caret()).toEqual({ page: 1, at: '', focused: 1 });
  await keyboard('{ArrowLeft}');
  expect(caret()).toEqual({ page: 0, at: 'Line', focused: 0 });
  await keyboard('{ArrowRight}{Shift>}{ArrowLeft}{/Shift}');
  expect(caret()).toEqual({ page: 1, at: '', focused: 1 });
  await keyboard('{Backspace}');
  expect(caret()).toEqual({ page: 0, at: 'Line', focused: 0 });
  expect(texts().join('')).toBe(`${'Line'.repeat(29)}Overleaf`);
  expect(blocks().at(-1)!.textContent).toMatch(/^(LineOverleaf|)$/);
});

test('Ctrl+A chooses the whole letter: for a copy, a look, an arrow, and for what is written over it', async () => {
  const text = SENTENCE.repeat(100).trim();
  fill(`<p>Dear Ann</p><p>${text}</p>`);
  await keyboard('{Control>}a{/Control}');
  const copied = new DataTransfer();
  document.activeElement!.dispatchEvent(new ClipboardEvent('copy', { clipboardData: copied, bubbles: true, cancelable: true }));
  expect(copied.getData('text/plain').replaceAll('\u00a0', ' ').trim()).toBe(`Dear Ann\n\n${text}`);
  formatLetter('bold');
  expect(blocks().map((block) => block.querySelector('b')?.textContent === block.textContent)).toEqual([true, true, true]);
  // Also where a page has the look in part.
  const last = blocks().at(-1)!.querySelector('b')!;
  last.after((last.firstChild as Text).splitText(9));
  formatLetter('bold');
  expect(blocks().some((block) => block.querySelector('b'))).toBe(false);
  // By now the lines have come back from overleaf.
  await new Promise((rest) => setTimeout(rest, 300));
  formatLetter('italic');
  expect(blocks().map((block) => block.querySelector('i')?.textContent === block.textContent)).toEqual([true, true, true]);
  // So Safari tells of a list.
  document.activeElement!.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertOrderedList', bubbles: true }));
  await keyboard('{ArrowRight}');
  expect(caret()).toMatchObject({ page: 1, focused: 1 });
  for (const [key, written] of [
    ['x', 'x'],
    ['{Tab}', ''],
  ]) {
    await keyboard(`{Control>}a{/Control}${key}`);
    await vi.waitFor(() => expect(texts().map((line) => line.trim())).toEqual([written]));
    await keyboard('{Control>}z{/Control}');
    expect(texts().join('')).toBe(`Dear Ann${text}`);
  }
  // A press on a page means that page alone.
  await keyboard('{Control>}a{/Control}');
  caretAt(1);
  await keyboard('y');
  expect(texts().join('')).toHaveLength(text.length + 9);
});

test('nothing is cut while a character is being composed over the page end', async () => {
  fill(`<p>${SENTENCE.repeat(100)}</p>`);
  const last = bodies()[0]!.lastElementChild!.lastChild as Text;
  placeLetterCaret(bodies()[0]!, last, last.length - 20);
  formatLetter('fontSize', '12');
  const text = 'にほんごのぶんしょうです'.repeat(8);
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  await devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  await new Promise((rest) => setTimeout(rest, 400));
  expect(bodies()[0]!.textContent).toContain(text);
  await devtools.send('Input.insertText', { text });
  await vi.waitFor(() => expect(caret()).toMatchObject({ page: 1, focused: 1 }));
  expect(texts().join('')).toContain(text);
  expect([fits(), $('.letter-canvas')!.querySelector('font')]).toEqual([true, null]);
});

test('an accent that is composed at the end of a page keeps the blank behind it', async () => {
  fill(`<p>${SENTENCE.repeat(100)}</p>`);
  const head = bodies()[0]!.lastElementChild!.lastChild as Text;
  const before = head.data.trimEnd();
  const next = texts()[1]!.slice(0, 8);
  placeLetterCaret(bodies()[0]!, head, before.length);
  const devtools = cdp() as unknown as { send(method: string, values: object): Promise<unknown> };
  await devtools.send('Input.imeSetComposition', { text: '´', selectionStart: 1, selectionEnd: 1 });
  await devtools.send('Input.insertText', { text: 'é' });
  await vi.waitFor(() => expect(fits()).toBe(true));
  expect(texts().join('')).toContain(`${before.slice(-8)}é ${next}`);
});

test('undo and redo take the whole letter back and forth, also what was typed just now', async () => {
  // However slowly the keys come, nobody pauses between them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  fill('<p>Dear Ann</p>');
  await keyboard('abc{Control>}z{/Control}');
  expect([texts(), $('[data-letter-format="redo"]')]).toMatchObject([['Dear Ann'], { disabled: false }]);
  await keyboard('{Control>}y{/Control}');
  expect([texts(), $('[data-letter-format="redo"]')]).toMatchObject([['Dear Annabc'], { disabled: true }]);
});

test('a step back is also taken from the button that changed the letter', async () => {
  fill('<p>Dear Ann</p>');
  bodies()[0]!.innerHTML = '<p>Dear Bea</p>';
  recordLetterHistory();
  $('#letterPrint').focus();
  await keyboard('{Control>}z{/Control}');
  expect(texts()).toEqual(['Dear Ann']);
});

test('whoever takes a mended word back, or brings it again, writes on where they were', async () => {
  fill('<p>goverment</p><p>The goverment says</p><p>goverment</p>');
  placeLetterCaret(bodies()[0]!, blocks()[1]!.firstChild!, 18);
  for (const { firstChild } of blocks()) (firstChild as Text).replaceData(firstChild!.textContent!.indexOf('g'), 9, 'government');
  bodies()[0]!.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertReplacementText' }));
  await keyboard('{Control>}zyz{/Control} no');
  expect(blocks().map(({ textContent }) => textContent)).toEqual(['goverment', 'The goverment says no', 'goverment']);
});

test('words take only the sizes and fonts of letters, and leave no marker behind', async () => {
  fill('<p>Dear Ann</p>');
  await keyboard('{Control>}a{/Control}');
  formatLetter('fontSize', '13');
  formatLetter('fontName', 'Comic Sans MS');
  expect(bodies()[0]!.innerHTML).toBe('<p>Dear Ann</p>');
  formatLetter('fontSize', '14');
  expect(bodies()[0]!.innerHTML).toBe('<p><span style="font-size: 14pt;">Dear Ann</span></p>');
  caretAt(0, true);
  formatLetter('fontSize', '18');
  await keyboard('!');
  expect([bodies()[0]!.querySelector('font'), blocks()[0]!.lastElementChild!.textContent]).toEqual([null, expect.stringMatching(/!$/)]);
  formatLetter('insertOrderedList');
  await keyboard('?');
  expect([bodies()[0]!.querySelector('p'), texts()]).toEqual([null, ['Dear Ann!?']]);
});

test.each(['insertUnorderedList', 'justifyCenter'])(
  '%s leaves a new line as it was chosen, not as the heading before it',
  async (command) => {
    fill('<p><span style="font-size: 24pt"><b>Heading</b></span></p>');
    await keyboard('{Enter}');
    formatLetter('bold');
    formatLetter('fontSize', '11');
    formatLetter(command);
    await keyboard('words');
    const words = document.createTreeWalker(blocks().at(-1)!, NodeFilter.SHOW_TEXT).nextNode()!.parentElement!;
    const { fontWeight, fontSize } = getComputedStyle(words);
    expect([words.textContent, fontWeight, Math.round(Number.parseFloat(fontSize))]).toEqual(['words', '400', 15]);
  },
);

test.each([
  ['#letterLineSpacing', '1.15'],
  ['#letterZoomLevel', 'fit'],
  // Its letters had ordered another change of the letter.
  ['#letterAiPreset', 'improve'],
] as const)('whoever has chosen from %s goes on writing', async (list, value) => {
  await keyboard('Two');
  $(list).focus();
  await userEvent.selectOptions($(list), value);
  await keyboard(' weeks');
  expect(texts()).toEqual(['Two weeks']);
});

test('whoever types the name of a typeface stays in its list, and then writes in it', async () => {
  await keyboard('Two ');
  $('#letterFontSize').focus();
  await keyboard('{Shift>}{Tab}{/Shift}Times New Roman');
  expect([texts(), document.activeElement]).toEqual([['Two\u00a0'], $('#letterFontFamily')]);
  await keyboard('{Shift>}{Tab}{/Shift}weeks');
  expect($('#letterDocument').querySelector('[face="Times New Roman"]')?.textContent).toBe('weeks');
  // As Safari comes back to the text by the Tab key.
  getSelection()!.removeAllRanges();
  document.activeElement!.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  await keyboard(' ago');
  // As Firefox comes back from a mail that was written over the letter.
  getSelection()!.collapse($('#letterDocument'), 0);
  document.activeElement!.dispatchEvent(new FocusEvent('focusin', { bubbles: true, relatedTarget: document.createElement('dialog') }));
  await keyboard('.');
  // As it comes from the list of recipients, which has closed by then, to where somebody presses.
  getSelection()!.collapse($('#letterDocument'), 0);
  document.activeElement!.dispatchEvent(new FocusEvent('focusin', { bubbles: true, relatedTarget: $('#letterContactPickerSearch') }));
  await keyboard('About ');
  expect(texts()[0]!.replaceAll('\u00a0', ' ')).toBe('About Two weeks ago.');
});

test('somebody who takes a line out of a list goes on where they were, and two lines stay two', async () => {
  fill('<p>24 December</p><ul><li>one</li><li>two</li><li>three</li></ul>');
  placeLetterCaret(bodies()[0]!, ...placeBehind(bodies()[0]!.querySelectorAll('li')[1]!, 2));
  formatLetter('insertUnorderedList');
  await keyboard('x');
  expect(blocks().map((block) => [block.tagName, block.textContent])).toEqual([
    ['P', '24 December'],
    ['UL', 'one'],
    ['P', 'twxo'],
    ['UL', 'three'],
  ]);
  fill('<ul><li>one</li><li>two</li></ul>');
  await keyboard('{Control>}a{/Control}');
  formatLetter('insertUnorderedList');
  expect(blocks().map(({ textContent }) => textContent)).toEqual(['one', 'two']);
});

test('Escape, then Tab, leaves the letter, however many pages it has', async () => {
  fill('<p>One</p>'.repeat(29), '<p>Two</p>');
  caretAt(0, true);
  await keyboard('{Tab}');
  expect(document.activeElement).toBe(bodies()[0]);
  // What else ends by that key takes it.
  document.addEventListener('keydown', (event) => event.stopPropagation(), { capture: true, once: true });
  await keyboard('{Escape}{Tab}{Tab}');
  expect(bodies()).not.toContain(document.activeElement);
  caretAt(0);
  await keyboard('{Escape}{Shift>}{Tab}{/Shift}');
  expect([bodies().includes(document.activeElement as HTMLElement), $('#letterCreatorDialog').contains(document.activeElement)]).toEqual([
    false,
    true,
  ]);
  expect(texts()[0]!.replace(/\s+$/, '')).toBe('One'.repeat(29));
});

test('coloured words keep their colour and typeface in another size', async () => {
  fill('<p>Dear Ann</p>');
  await keyboard('{Control>}a{/Control}');
  for (const [command, value] of [
    ['foreColor', '#ff0000'],
    ['fontName', 'Times New Roman'],
    ['fontSize', '24'],
  ] as const)
    formatLetter(command, value);
  const words = document.createTreeWalker(bodies()[0]!, NodeFilter.SHOW_TEXT).nextNode()!.parentElement!;
  const { color, fontFamily, fontSize } = getComputedStyle(words);
  expect([color, fontFamily, fontSize]).toEqual(['rgb(255, 0, 0)', '"Times New Roman"', '32px']);
});

test('the colour that a tool shows already is given to the selected words by its press', async () => {
  fill('<p>Rent</p>');
  await keyboard('{Control>}a{/Control}');
  const colour = $('#letterHighlightColor');
  // The browser's own colours would take the next keys.
  colour.addEventListener('click', (event) => event.preventDefault(), { once: true });
  await userEvent.click(colour.parentElement!);
  expect(getComputedStyle(blocks()[0]!.firstElementChild!).backgroundColor).toBe('rgb(255, 226, 122)');
});

test('a document of another program comes in as paragraphs without its looks', async () => {
  fill('<p>Dear Ann</p>');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', ', one\r\n  <b>two</b>\n\nthree');
  clipboardData.setData('text/html', '<h1 style="color: red">one</h1>');
  bodies()[0]!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await keyboard('!');
  expect(blocks().map((block) => block.textContent!.replaceAll('\u00a0', ' '))).toEqual(['Dear Ann, one', '  <b>two</b>', '', 'three!']);
});

test('paste and tools take the words that are chosen now, wherever the mouse let go of them', async () => {
  fill('<p>Dear Ann</p><p>Thanks</p>');
  const choose = () => getSelection()!.selectAllChildren(blocks()[0]!);
  choose();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Dear Eva');
  bodies()[0]!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  expect(blocks().map(({ textContent }) => textContent)).toEqual(['Dear Eva', 'Thanks']);
  const chosen = new Promise((done) => document.addEventListener('selectionchange', done, { once: true }));
  choose();
  await chosen;
  // A list takes the keyboard from the text.
  $('#letterFontFamily').focus();
  formatLetter('fontName', 'Georgia');
  expect($('#letterDocument').querySelector('[face=Georgia]')?.textContent).toBe('Dear Eva');
});

test("a document's own pages stay, and give back only what came to them from the page before", () => {
  state.letterReservedPages = 3;
  fill(`<p>Top</p><p>${SENTENCE.repeat(100)}</p>`, '<p>Own</p>', '<p><br></p>');
  expect(texts()).toEqual([expect.stringMatching(/^Top/), expect.stringMatching(/call.*Own$/), '']);
  bodies()[0]!.lastElementChild!.remove();
  bodies()[1]!.firstElementChild!.textContent = 'Overleaf';
  repaginateLetterDocument();
  expect(texts()).toEqual(['TopOverleaf', 'Own', '']);
});

test('who writes over a new letter, or into its date, has begun one of their own; another date is none', async () => {
  const begun = async (words: string, over: () => Node) => {
    fill('<p><br></p>');
    insertLetterDateReference();
    getSelection()!.selectAllChildren(over());
    await keyboard(words);
    return [holdsOwnWork(), getComputedStyle(blocks()[0]!).textAlign];
  };
  expect(await begun('We take the floor.', () => bodies()[0]!)).toEqual([true, 'justify']);
  expect(await begun('The rent for 2027 is 900 euros.', () => bodies()[0]!)).toEqual([true, 'justify']);
  expect(await begun('We take the floor.', () => blocks()[0]!)).toEqual([true, 'right']);
  expect(await begun('Vienna, 24 December 2026', () => blocks()[0]!)).toEqual([false, 'right']);
});

test('a list that is longer than a page goes on from where it stands, counted on; a shorter one stays together', () => {
  const list = (lines: number): string => `<p>Dear Ann</p><ol>${'<li>Item</li>'.repeat(lines)}</ol><p>Yours</p>`;
  const lengths = (): number[] => bodies().map((body) => body.querySelectorAll('li').length);
  fill(list(120));
  expect(fits()).toBe(true);
  const [first = 0, second, ...others] = lengths();
  expect(first).toBeGreaterThan(40);
  expect(first + second! + others.reduce((sum, lines) => sum + lines, 0)).toBe(120);
  expect(bodies()[1]!.querySelector('ol')!.start).toBe(first + 1);

  // It grows while somebody writes, and shrinks again.
  fill(`${'<p>Line</p>'.repeat(15)}<ol>${'<li>Item</li>'.repeat(40)}</ol>`);
  expect(lengths()).toEqual([0, 40]);
  bodies()[1]!.querySelector('ol')!.insertAdjacentHTML('beforeend', '<li>Item</li>'.repeat(30));
  repaginateLetterDocument();
  expect(lengths()).toEqual([expect.toSatisfy((lines: number) => lines > 5), expect.toSatisfy((lines: number) => lines > 5)]);
  expect(fits()).toBe(true);
});

test.each([3, 8, 21])('whatever is written, no word is lost or changes its place, and pages in order stay as they are (%i)', (seed) => {
  let dice = seed;
  const any = (below: number): number => {
    dice = (dice * 1103515245 + 12345) & 0x7fffffff;
    return (dice >>> 9) % below;
  };
  const deeds = [
    () => document.execCommand('insertText', false, SENTENCE.repeat(any(60))),
    () => document.execCommand('insertParagraph'),
    () => document.execCommand('insertLineBreak'),
    () => {
      for (let line = any(40); line > 0; line -= 1) getSelection()!.modify('extend', 'forward', 'line');
      document.execCommand('delete');
    },
    () => {
      for (let word = any(9); word > 0; word -= 1) getSelection()!.modify('extend', 'forward', 'word');
      rememberLetterSelection();
      formatLetter('fontSize', String([8, 14, 36][any(3)]));
    },
    () => formatLetter(any(2) ? 'insertOrderedList' : 'insertUnorderedList'),
    () =>
      bodies()
        .at(-1)!
        .firstElementChild!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace', bubbles: true })),
  ];
  fill(Array.from({ length: 50 }, (_, line) => `<p>${line} ${SENTENCE.repeat(1 + (line % 9))}</p>`).join(''));
  for (let step = 0; step < 40; step += 1) {
    const body = bodies()[any(bodies().length)]!;
    placeLetterCaret(body, ...placeBehind(body, any(body.textContent!.length + 1)));
    rememberLetterSelection();
    deeds[any(deeds.length)]!();
    const written = texts().join('');
    repaginateLetterDocument();
    expect(texts().join('')).toBe(written);
    const order = bodies().map(({ innerHTML }) => innerHTML);
    repaginateLetterDocument();
    expect(bodies().map(({ innerHTML }) => innerHTML)).toEqual(order);
    expect(document.activeElement).toBe(bodies()[caret().page]);
  }
});

test('a list behind empty lines begins on their page, and comes back to it', () => {
  const points = (count: number): string => `<ul>${'<li>point</li>'.repeat(count)}</ul>`;
  const lengths = (): number[] => bodies().map((body) => body.querySelectorAll('li').length);
  fill(points(120));
  /** As many as a page holds. */
  const most = lengths()[0]!;
  const cut = [expect.toSatisfy((count: number) => count > 20 && count < most), expect.any(Number)];
  fill(`<p><br></p>${points(most)}`);
  expect(lengths()).toEqual(cut);
  fill('<p><br></p><p><br></p>', points(most));
  expect(lengths()).toEqual(cut);
  fill(`<p data-letter-reference-line="">Reference </p><p><br></p>${points(most)}`);
  expect(lengths()).toEqual(cut);
  fill(`<p>The points</p>${points(most)}`);
  expect(lengths()).toEqual([0, most]);
});

test('whoever writes on without a rest takes back a few seconds, not all of it', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  fill('<p>x</p>');
  const line = bodies()[0]!.firstElementChild!;
  for (let letter = 0; letter < 30; letter += 1) {
    line.textContent += 'a';
    line.dispatchEvent(new InputEvent('input', { bubbles: true }));
    vi.advanceTimersByTime(300);
  }
  document.querySelector<HTMLElement>('[data-letter-format="undo"]')!.click();
  expect(texts()[0]!.length).toBeGreaterThan(10);
  expect(texts()[0]!.length).toBeLessThan(31);
});

test('the address is its own lines, and those that somebody adds between them', () => {
  const row = (words: string, small = true): string =>
    `<p data-letter-recipient-block="1"${small ? ' style="font-size: 8pt"' : ''}>${words || '<br>'}</p>`;
  const begin = (): HTMLElement => {
    fill(`${row('Marta Keller') + row('Vienna') + row('', false) + row('', false)}<p>Dear Marta</p>`);
    state.letterRecipientAddressNodes = [...bodies()[0]!.querySelectorAll<HTMLElement>('[data-letter-recipient-block]')];
    return bodies()[0]!;
  };
  const marked = (body: Element): string[] => {
    tidyLetterAutoRows(body);
    return [...body.querySelectorAll('[data-letter-recipient-block]')].map(({ textContent }) => textContent!);
  };
  let body = begin();
  body.children[0]!.insertAdjacentHTML('afterend', row(''));
  expect(marked(body)).toEqual(['Marta Keller', '', 'Vienna', '', '']);
  body.children[1]!.textContent = 'c/o Berg';
  body.children[3]!.textContent = 'By hand';
  body.lastElementChild!.insertAdjacentHTML('afterend', row('Copied'));
  expect(marked(body)).toEqual(['Marta Keller', 'c/o Berg', 'Vienna', '']);
  expect([body.children[3]!, body.lastElementChild!].map((line) => line.getAttribute('style'))).toEqual([null, null]);
  // Ctrl+A and a new letter.
  body = begin();
  for (const line of [...body.children].slice(1)) line.remove();
  body.children[0]!.textContent = 'Dear Felix';
  body.insertAdjacentHTML('beforeend', row('We accept.'));
  expect([marked(body), body.innerHTML]).toEqual([[], '<p>Dear Felix</p><p>We accept.</p>']);
});

test('a letter that nobody has begun takes the new day along; one that was begun keeps its own', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23) });
  onTestFinished(() => void vi.useRealTimers());
  const day = (): string => bodies()[0]!.querySelector('[data-letter-date-line]')!.textContent!;
  const overnight = (now: Date): string => {
    vi.setSystemTime(now);
    dispatchEvent(new Event('focus'));
    return day();
  };
  fill('');
  insertLetterDateReference();
  expect(day()).toContain('2026');
  expect(overnight(new Date(2027, 0, 1, 8))).toContain('2027');
  bodies()[0]!.insertAdjacentHTML('beforeend', '<p>Dear Marta</p>');
  expect(overnight(new Date(2028, 0, 1, 8))).toContain('2027');
});

/** A word of the letter, wherever it stands. */
function stretchOf(word: string): Range {
  const line = blocks().find(({ textContent }) => textContent!.includes(word))!;
  const start = line.textContent!.indexOf(word);
  const stretch = document.createRange();
  stretch.setStart(...placeBehind(line, start));
  stretch.setEnd(...placeBehind(line, start + word.length));
  return stretch;
}

test('words from elsewhere come in plain where they are let go', () => {
  // Nobody tells of the end of a drag whose words are gone.
  fill('<p>gone</p>');
  blocks()[0]!.dispatchEvent(new DragEvent('dragstart', { bubbles: true }));
  document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  fill('<p>one two</p><p>three four</p>');
  const { left, top, height } = stretchOf('two').getBoundingClientRect();
  const dataTransfer = new DataTransfer();
  dataTransfer.setData('text/plain', 'new ');
  dataTransfer.setData('text/html', '<b>new </b>');
  const at = { clientX: left, clientY: top + height / 2 };
  blocks()[0]!.dispatchEvent(new DragEvent('drop', { ...at, dataTransfer, bubbles: true, cancelable: true }));
  expect(bodies()[0]!.innerHTML).toBe('<p>one new two</p><p>three four</p>');
});

/** With the mouse, between the lines that stand around the end of the first page. */
async function dragWord(word: string, to: string): Promise<void> {
  const dragged = stretchOf(word);
  getSelection()!.setBaseAndExtent(dragged.startContainer, dragged.startOffset, dragged.endContainer, dragged.endOffset);
  // The mouse loses them when the pages are scrolled on its way.
  blocks()[1]!.scrollIntoView({ block: 'end' });
  const at = (stretch: Range, right: number): [Element, { x: number; y: number }] => {
    const block = blocks().find((one) => one.contains(stretch.startContainer))!;
    const around = block.getBoundingClientRect();
    const { left, top } = stretch.getBoundingClientRect();
    return [block, { x: left - around.left + right, y: top - around.top + 5 }];
  };
  const [source, sourcePosition] = at(dragged, 10);
  const [target, targetPosition] = at(stretchOf(to), 1);
  await userEvent.dragAndDrop(source, target, { sourcePosition, targetPosition });
}

test('words that are dragged over the end of a page stand where they are let go, and one step takes them back', async () => {
  fill(`<p>${Array.from({ length: 750 }, (_, index) => `word${index}`).join(' ')}</p>`);
  const before = texts();
  const last = before[0]!.trim().split(' ').at(-1)!;
  await dragWord(last, 'word650');
  expect(texts().join('').replaceAll('\u00a0', ' ')).toContain(`word649 ${last}word650`);
  expect(texts()[0]).not.toContain(last);
  await keyboard('{Control>}z{/Control}');
  expect(texts()).toEqual(before);
  // The last word of the page and the first one overleaf stay two.
  const earlier = before[0]!.trim().split(' ').at(-30)!;
  await dragWord('word650', earlier);
  expect(texts().join('').replaceAll('\u00a0', ' ')).toContain(`word650${earlier} `);
  expect(texts().join('')).toMatch(new RegExp(`${last}\\sword`));
});
