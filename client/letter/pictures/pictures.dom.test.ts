import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '#ui/look.css';
import { wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import '../letter.css';
import {
  emptyLetterPages,
  ensureLetterPageBody,
  letterPageBodies,
  letterPages,
  placedOnPage,
  pruneEmptyTrailingLetterPages,
} from '../pages/pages.ts';
import { repaginateLetterDocument } from '../pages/pagination.ts';
import { setLetterZoom } from '../pages/zoom.ts';
import { placeLetterCaret } from '../writing/caret.ts';
import { resetLetterHistory } from '../writing/history.ts';
import '../writing/writing-controls.ts';
import { addLocalLetterAssets, insertSelectedLetterAsset, openLetterAssetCloud } from './asset-picker.ts';
import { insertLetterFiles } from './dropped-files.ts';
import './picture-controls.ts';
import { insertLetterImage, removeLetterAsset, setLetterAssetWrapMode } from './placed-assets.ts';

beforeAll(() => {
  document.body.innerHTML = mainPage();
  wireAll((failure) => {
    throw failure;
  });
  $('#letterCreatorDialog').show();
});
afterEach(() => vi.restoreAllMocks());
beforeEach(() => {
  for (const block of letterPages().flatMap(placedOnPage)) block.remove();
  state.letterReservedPages = 1;
  state.letterDocumentHistory = [];
  setLetterZoom(1);
});

function fill(html: string): HTMLElement {
  emptyLetterPages();
  pruneEmptyTrailingLetterPages();
  const body = ensureLetterPageBody(0);
  body.innerHTML = html;
  repaginateLetterDocument();
  resetLetterHistory();
  placeLetterCaret(body, body, 0);
  return body;
}

/** Twice as wide as high. */
async function picture(width = 200): Promise<{ source: string; file: File }> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height: width / 2 });
  canvas.getContext('2d')!.fillRect(0, 0, width, width / 2);
  const blob = await new Promise<Blob>((done) => canvas.toBlob((drawn) => done(drawn!)));
  return { source: canvas.toDataURL('image/png'), file: new File([blob], 'a.png', { type: 'image/png' }) };
}
const spot = ({ offsetLeft, offsetTop }: HTMLElement) => [offsetLeft, offsetTop];
const SENTENCE = 'Thank you for the third draft of the lease and for the quick call. ';

test.each([0.5, 1.5])('at zoom %f a signature stands below the last line, at its right end', async (zoom) => {
  const body = fill('<p>Kind regards</p>');
  setLetterZoom(zoom);
  const [left, top] = spot(insertLetterImage((await picture()).source, 'signature'));
  const last = body.lastElementChild as HTMLElement;
  expect(left).toBe(body.offsetLeft + body.clientWidth - 180);
  expect(Math.abs(top! - (body.offsetTop + last.offsetTop + last.offsetHeight + 16))).toBeLessThanOrEqual(1);
});

test('text makes way for a picture, and lies where it was once that is gone', async () => {
  const body = fill(`<p>${SENTENCE.repeat(12)}</p>`);
  const height = () => (body.firstElementChild as HTMLElement).offsetHeight;
  const before = height();
  const block = insertLetterImage((await picture()).source);
  Object.assign(block.style, { left: '60px', top: '60px' });
  setLetterAssetWrapMode(block, 'square');
  await vi.waitFor(() => expect(height()).toBeGreaterThan(before + 20));
  removeLetterAsset(block);
  await vi.waitFor(() => expect(height()).toBe(before));
});

test('a picture goes overleaf with its line, and stays when its text is deleted', async () => {
  const body = fill('<p>Line</p>'.repeat(26));
  const block = insertLetterImage((await picture()).source);
  block.style.top = `${body.offsetTop + (body.children[24] as HTMLElement).offsetTop}px`;
  block.dataset.move = 'text';
  state.letterLayout!.changed(block);
  expect(body.querySelectorAll('.letter-anchor')).toHaveLength(1);
  body.insertAdjacentHTML('afterbegin', '<p>More</p>'.repeat(8));
  await vi.waitFor(() => expect(block.parentElement).toBe(letterPages()[1]));
  letterPageBodies()[1]!.innerHTML = '<p>Other words</p>';
  await vi.waitFor(() => expect([block.dataset.move, block.isConnected]).toEqual([undefined, true]));
});

test('a picture that stands alone on its line goes overleaf with it', async () => {
  const body = fill(`${'<p>Line</p>'.repeat(28)}<p><br></p>`);
  const block = insertLetterImage((await picture()).source);
  block.style.top = `${body.offsetTop + (body.lastElementChild as HTMLElement).offsetTop + 6}px`;
  block.dataset.move = 'text';
  state.letterLayout!.changed(block);
  expect(body.lastElementChild!.querySelector('.letter-anchor')).not.toBeNull();
  body.insertAdjacentHTML('afterbegin', '<p>More</p>');
  await vi.waitFor(() => expect(block.parentElement).toBe(letterPages()[1]));
  expect([block.dataset.move, letterPageBodies()[0]!.childElementCount]).toEqual(['text', 29]);
});

test.each([
  ['scan.png', true],
  ['/home/ann/scan.png', true],
  ['Words of a document', false],
])('a copied picture with %j beside it comes as a picture: %s', async (text, isPicture) => {
  fill('<p>Hello</p>');
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File([(await picture(60)).file], 'scan.png', { type: 'image/png' }));
  clipboardData.setData('text/plain', text);
  letterPageBodies()[0]!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  if (isPicture) await vi.waitFor(() => expect($('.letter-placed-asset')).not.toBeNull());
  expect(letterPageBodies()[0]!.textContent!.includes(text)).toBe(!isPicture);
});

test('tabs lead to the next stop and are taken back', async () => {
  const body = fill('<p>Word</p>');
  const text = body.firstChild!.firstChild!;
  placeLetterCaret(body, text, 0);
  await userEvent.keyboard('{Tab}');
  const start = () => {
    const range = document.createRange();
    range.selectNodeContents(body.firstElementChild!.lastChild!);
    return range.getBoundingClientRect().left - body.getBoundingClientRect().left;
  };
  expect(start()).toBeCloseTo((720 * 1.25) / 21, 0);
  await userEvent.keyboard('x{Shift>}{Tab}{/Shift}');
  expect([body.textContent, body.querySelector('.letter-tab')]).toEqual(['xWord', null]);
});

test('before a word that was typed behind a tab, that tab is taken back', async () => {
  const body = fill('<p>One</p>');
  placeLetterCaret(body, body.firstChild!.firstChild!, 3);
  await userEvent.keyboard('{Tab}Two{ArrowLeft}{ArrowLeft}{ArrowLeft}{Tab}{Shift>}{Tab}{Tab}{/Shift}');
  expect(body.textContent).toBe('OneTwo');
});

test('files that are dropped together, or chosen one after the other, stand one behind the other; what is no picture is named', async () => {
  fill('<p>Hello</p>');
  const { file } = await picture(600);
  for (const chosen of [[file], [file]]) await insertLetterFiles(chosen);
  const [first, next] = letterPages().flatMap(placedOnPage);
  expect([next!.offsetLeft - first!.offsetLeft, next!.offsetTop - first!.offsetTop]).toEqual([24, 24]);
  for (const block of [first, next]) block!.remove();
  await insertLetterFiles([file, file, new File(['a'], 'notes.txt', { type: 'text/plain' })], 500, 300);
  const [one, other] = letterPages().flatMap(placedOnPage);
  expect([other!.offsetLeft - one!.offsetLeft, other!.offsetTop - one!.offsetTop]).toEqual([24, 24]);
  expect(state.letterDocumentHistory.at(-1)!.action).toBe('2 pictures dropped onto the letter');
  expect($('#toastRegion').textContent).toContain('Only pictures and PDFs can be placed on a letter: notes.txt');
  one!.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(letterPages().flatMap(placedOnPage)).toEqual([]);
});

test('Ctrl+Z takes the picture in hand back, and then the words that were written just before', async () => {
  const body = fill('<p>Dear Ms Keller</p>');
  placeLetterCaret(body, body, 1);
  // At once: between two letters a busy machine can rest for so long that they are taken back one by one.
  document.execCommand('insertText', false, ', hello');
  await insertLetterFiles([(await picture()).file]);
  const seen = (): unknown[] => [body.textContent, letterPages().flatMap(placedOnPage).length];
  letterPages().flatMap(placedOnPage)[0]!.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(seen()).toEqual(['Dear Ms Keller, hello', 0]);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(seen()).toEqual(['Dear Ms Keller', 0]);
});

test('with a picture chosen, a press beside its tools reaches the control that was meant', async () => {
  fill('<p>Dear Ms Keller,</p>');
  insertLetterImage((await picture()).source);
  const pressed = vi.fn();
  $('#letterAiCard').addEventListener('click', pressed, { once: true });
  await userEvent.click($('#letterAiCard'));
  expect(pressed).toHaveBeenCalled();
});

test('whoever writes on after placing a picture goes on in the text', async () => {
  const body = fill('<p>Dear Ms Keller</p>');
  placeLetterCaret(body, body, 1);
  insertLetterImage((await picture()).source).focus();
  await userEvent.keyboard(', hello');
  expect(body.textContent).toBe('Dear Ms Keller, hello');
});

test('whoever has put a picture among the words writes on where they were', async () => {
  const body = fill('<p>Dear Ms Keller</p>');
  const words = body.firstElementChild!.firstChild as Text;
  const block = insertLetterImage((await picture()).source);
  Object.assign(block.style, { left: `${body.offsetLeft + 50}px`, top: `${body.offsetTop + 4}px` });
  placeLetterCaret(body, words, words.length);
  const { insertNode } = Range.prototype;
  // In Safari the caret stays in the first half of the words.
  vi.spyOn(Range.prototype, 'insertNode').mockImplementation(function (this: Range, node) {
    insertNode.call(this, node);
    getSelection()!.collapse(words, words.length);
  });
  setLetterAssetWrapMode(block, 'inline');
  await userEvent.keyboard(', hello');
  expect([words.data, body.textContent]).toEqual(['Dear ', 'Dear Ms Keller, hello']);
});

test('on a Mac, what is written with Option while a picture is chosen goes into the text', async () => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  const body = fill('<p>Dear Ms Keller</p>');
  insertLetterImage((await picture()).source).focus();
  await userEvent.keyboard('{Alt>}@{/Alt}');
  expect(document.activeElement).toBe(body);
});

test('a picture whose dialog was closed meanwhile stays away, and leaves the next dialog open', async () => {
  fill('<p>Dear Marta</p>');
  Object.assign(state, { mailboxes: [{ id: 'a', domain: 'a.example' }], profile: 'a' });
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ documents: [] }));
  const { file } = await picture();
  const choose = async (): Promise<void> => {
    await openLetterAssetCloud('image');
    addLocalLetterAssets([file]);
    document.querySelector<HTMLElement>('#letterAssetList [role="option"]')!.click();
  };
  const dialog = $('#letterAssetDialog');
  const seen = (): unknown => [dialog.open, letterPages().flatMap(placedOnPage).length];
  await choose();
  const inserting = insertSelectedLetterAsset();
  const closed = new Promise((resolve) => dialog.addEventListener('close', resolve, { once: true }));
  dialog.close();
  await closed;
  await choose();
  await inserting;
  expect(seen()).toEqual([true, 0]);
  await insertSelectedLetterAsset();
  expect(seen()).toEqual([false, 1]);
  asked.mockRestore();
});

test('a signature that is being drawn stays while its writer looks among pictures, until it is saved', async () => {
  Object.assign(state, { mailboxes: [{ id: 'a', domain: 'a.example' }], profile: 'a' });
  const asked = vi
    .spyOn(window, 'fetch')
    .mockImplementation(async () => Response.json({ documents: [], document: { id: 'drawn', fileName: 'a' } }));
  const opening = openLetterAssetCloud('signature');
  expect(document.activeElement).toBe($('#letterAssetSearch'));
  document.execCommand('insertText', false, 'a');
  expect($('#letterAssetList').textContent).toBe('Loading DOROVarez…');
  await opening;
  const tab = (name: string) => page.getByRole('tab', { name });
  const pad = $('#letterAssetDrawCanvas');
  const empty = pad.toDataURL();
  await tab('Draw').click();
  await userEvent.dragAndDrop(pad, pad, { sourcePosition: { x: 20, y: 20 }, targetPosition: { x: 90, y: 40 } });
  const drawn = pad.toDataURL();
  expect(drawn).not.toBe(empty);
  await tab('This PC').click();
  await tab('Draw').click();
  expect(pad.toDataURL()).toBe(drawn);
  await page.getByRole('button', { name: 'Save to DOROVarez' }).click();
  await expect.poll(() => pad.toDataURL()).toBe(empty);
  $('#letterAssetDialog').close();
  asked.mockRestore();
});

test('on a phone the picture that was chosen leaves the words about it readable', async () => {
  await page.viewport(390, 800);
  Object.assign(state, { mailboxes: [{ id: 'a', domain: 'a.example' }], profile: 'a' });
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ documents: [] }));
  await openLetterAssetCloud('image');
  addLocalLetterAssets([(await picture(600)).file]);
  document.querySelector<HTMLElement>('#letterAssetList [role="option"]')!.click();
  await $('#letterAssetPreview').decode();
  const [preview, words] = [$('#letterAssetPreview'), $('#letterAssetStatus')].map((part) => part.getBoundingClientRect());
  expect(preview!.bottom).toBeLessThan(words!.top);
});
