import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { $ } from '#page/main-page.fixture.ts';
import { notice, openPage, PIXEL, picture, server, toasts, write } from '../composer.fixture.ts';
import { bindComposeImages } from '../pictures/pictures.ts';
import { forgetTextSteps } from '../text/text-history.ts';

let compose: Awaited<ReturnType<typeof openPage>>;
beforeEach(async () => {
  compose = await openPage();
});
afterEach(() => vi.restoreAllMocks());

const file = (name: string, size = 3) => new File([new Uint8Array(size)], name);

/** A picture that is wider than any text. */
const WIDE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="2000" height="90"/>';

const editor = () => $('#composeBodyEditor');
const cards = () => [...$('#composeAttachmentList').querySelectorAll('strong')].map(({ textContent }) => textContent);
/** The text with each picture as [how it stands], so that its place among the words can be read. */
const shown = () => {
  const copy = editor().cloneNode(true) as HTMLElement;
  for (const box of copy.querySelectorAll<HTMLElement>('.compose-inline-image')) box.replaceWith(`[${box.dataset.wrap}]`);
  for (const styled of copy.querySelectorAll('[style=""]')) styled.removeAttribute('style');
  return copy.innerHTML;
};
function drop(files: readonly File[], target: Element): void {
  const dataTransfer = new DataTransfer();
  for (const one of files) dataTransfer.items.add(one);
  const { left, bottom } = target.getBoundingClientRect();
  target.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true, clientX: left + 1, clientY: bottom - 5 }));
}
const sent = () => server.drafts().at(-1)!;
const save = async () => {
  const before = server.drafts().length;
  $('#composeSave').click();
  await vi.waitFor(() => expect(server.drafts().length).toBeGreaterThan(before));
};
/** Opens a message with this text and puts the caret where it has a "|". */
async function text(html: string): Promise<void> {
  await compose.openCompose('new');
  // A new message begins with its recipients.
  await vi.waitFor(() => expect(document.activeElement).toBe($('#composeTo')));
  editor().innerHTML = html;
  for (const place of editor().querySelectorAll('i')) {
    const box = document.createElement('span');
    box.className = 'compose-inline-image';
    box.innerHTML = `<img src="data:image/png;base64,${PIXEL}">`;
    place.replaceWith(box);
  }
  bindComposeImages(editor());
  const words = document.createTreeWalker(editor(), NodeFilter.SHOW_TEXT);
  while (words.nextNode()) {
    const node = words.currentNode as Text;
    const at = node.data.indexOf('|');
    if (at < 0) continue;
    node.deleteData(at, 1);
    editor().focus();
    getSelection()!.collapse(node, at);
    break;
  }
  forgetTextSteps();
}

test('a picture and a PDF stand where they were dropped, a table is a card; the message carries PDF and table', async () => {
  await compose.openCompose('new');
  write({ text: 'Dear Marta' });
  drop([picture(), file('Rent.xlsx'), file('Offer.pdf')], editor().querySelector('p')!);
  await vi.waitFor(() => expect(cards()).toEqual(['Rent.xlsx']));
  expect(editor().querySelectorAll('.compose-inline-image')).toHaveLength(2);
  expect($('#composeSubject').value).toBe('light');
  await save();
  expect(sent().attachments!.map(({ name }) => name)).toEqual(['Offer.pdf', 'Rent.xlsx']);
  expect(sent().bodyHtml).toMatch(
    /^<div[^>]*>(?:<p[^>]*>)?(?:Dear Marta)?.*<img[^>]+alt="light".*<img[^>]+data-zunt-attachment="Offer.pdf"/,
  );
  expect(sent().bodyHtml).not.toContain('compose-inline-image');

  editor().querySelector<HTMLElement>('.compose-embedded-file .compose-inline-image-remove')!.click();
  await save();
  // The composer saves by itself as well, and that save may still be on its way.
  const namesSent = () => sent().attachments!.map(({ name }) => name);
  await vi.waitFor(() => expect(namesSent()).toEqual(['Rent.xlsx']));
  editor().focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  await save();
  await vi.waitFor(() => expect(namesSent()).toContain('Offer.pdf'));
});

test('a picture that is dropped onto another one stands behind it', async () => {
  await text('<p>Here: <i></i> and on|</p>');
  drop([picture()], editor().querySelector('img')!);
  await vi.waitFor(() => expect(editor().querySelectorAll('.compose-inline-image')).toHaveLength(2));
  expect(editor().querySelector('.compose-inline-image .compose-inline-image')).toBeNull();
});

test('a file goes with the message that it was given to, whatever is opened meanwhile', async () => {
  await compose.openCompose('new');
  write({ subject: 'First', text: 'one' });
  drop([file('table.xlsx', 5_000_000), picture('late.png')], editor());
  await compose.openCompose('new');
  write({ subject: 'Second', text: 'two' });
  // The second message saves itself meanwhile.
  const attachments = [{ name: 'table.xlsx' }, { name: 'late.png' }].map((one) => expect.objectContaining(one));
  await vi.waitFor(() => expect(server.drafts()).toContainEqual(expect.objectContaining({ subject: 'First', attachments })));
  expect([cards(), editor().querySelector('img')]).toEqual([[], null]);
  await save();
  expect(sent()).toMatchObject({ subject: 'Second', attachments: [] });
});

test('whoever has chosen a document of DOROVarez writes on, or looks for the next one, while it is on its way', async () => {
  const answers: ((status?: number) => void)[] = [];
  server.reply = ({ path }) => {
    if (path === '/api/documents') return { body: { documents: ['Lease', 'Plan'].map((name) => ({ id: name, fileName: `${name}.txt` })) } };
    return path.startsWith('/api/documents/')
      ? new Promise((resolve) => answers.push((status = 200) => resolve({ status, body: {} })))
      : undefined;
  };
  await compose.openCompose('new');
  const dialog = $('#composeCloudAttachDialog');
  const look = async (words: string): Promise<void> => {
    $('#composeCloudAttachButton').click();
    await vi.waitFor(() => expect(dialog.querySelectorAll('#composeCloudAttachList button')).toHaveLength(2));
    $('#composeCloudAttachSearch').focus();
    await userEvent.keyboard(words);
  };
  await look('lease{Enter}');
  await userEvent.keyboard('See you');
  expect([dialog.open, editor().textContent, $('#composeNotice').textContent]).toEqual([false, 'See you', 'Attaching Lease.txt…']);
  await look('plan');
  answers[0]!();
  await vi.waitFor(() => expect(cards()).toEqual(['Lease.txt']));
  expect(dialog.open).toBe(true);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]!();
  await vi.waitFor(() => expect(cards()).toEqual(['Lease.txt', 'Plan.txt']));
  await look('plan{Enter}');
  await vi.waitFor(() => expect(answers).toHaveLength(3));
  answers[2]!(404);
  // It stays until it is pressed.
  await vi.waitFor(() => expect($('#toastRegion').querySelector('button')?.textContent).toBe('Could not attach Plan.txt'));
});

test('nothing is sent while a file is on its way, and too many files are refused whole', async () => {
  await compose.openCompose('new');
  drop(
    Array.from({ length: 20 }, (_, index) => file(`${index}.txt`)),
    editor(),
  );
  expect($('#sendButton').disabled).toBe(true);
  await vi.waitFor(() => expect($('#sendButton').disabled).toBe(false));
  drop([file('more.txt'), file('Offer.pdf')], editor());
  await vi.waitFor(() => expect(notice()).toBe('Select up to 20 attachments, maximum 50 MB each and 200 MB combined'));
  await vi.waitFor(() => expect($('#sendButton').disabled).toBe(false));
  expect([cards().length, editor().querySelector('img')]).toEqual([20, null]);
  expect(toasts()).toEqual([]);
});

test('words that were copied with a picture of themselves are pasted as words', async () => {
  await text('<p>|</p>');
  const paste = (html: string): boolean => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(picture('cells.png'));
    clipboardData.setData('text/html', html);
    return editor().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  };
  expect(paste('<table><tr><td>120</td></tr></table>')).toBe(true);
  expect(paste('<img src="https://a.example/cells.png">')).toBe(false);
  await vi.waitFor(() => expect(editor().querySelectorAll('.compose-inline-image')).toHaveLength(1));
});

test('cards change places by keys and by dragging, and go where nobody wants them', async () => {
  await compose.openCompose('new');
  drop([file('1'), file('2'), file('3')], editor());
  await vi.waitFor(() => expect(cards()).toEqual(['1', '2', '3']));
  const [first, , third] = $('#composeAttachmentList').children;
  const dataTransfer = new DataTransfer();
  first!.dispatchEvent(new DragEvent('dragstart', { dataTransfer, bubbles: true }));
  third!.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
  first!.dispatchEvent(new DragEvent('dragend', { bubbles: true }));
  expect(cards()).toEqual(['2', '3', '1']);
  first!.querySelector('b')!.focus();
  await userEvent.keyboard('{Alt>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Alt}');
  expect([cards(), document.activeElement]).toEqual([['1', '2', '3'], first!.querySelector('b')]);
  first!.querySelector<HTMLElement>('.compose-attachment-remove')!.click();
  drop([file('4')], third!);
  await vi.waitFor(() => expect(cards()).toEqual(['2', '3', '4']));
});

test.each([
  ['<p>a</p><p><i></i></p><p>|b</p>', 'Backspace', '<p>a</p><p>b</p>'],
  ['<p>a|</p><p><i></i></p><p>b</p>', 'Delete', '<p>a</p><p>b</p>'],
  ['<p>a<i></i>|b</p>', 'Backspace', '<p>ab</p>'],
  ['<p><i></i></p><p>ab|</p>', 'Backspace', '<p>[topbottom]</p><p>a</p>'],
  ['<p><i></i></p><p>a</p><p>|b</p>', 'Backspace', '<p>[topbottom]</p><p>ab</p>'],
])('in %s the key %s leaves %s', async (before, key, after) => {
  await text(before);
  await userEvent.keyboard(`{${key}}`);
  expect(shown()).toBe(after);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(shown().replace(/\[topbottom\]/g, '<i></i>')).toBe(before.replace('|', ''));
});

test.each([
  ['<p><i></i></p><p>words</p>', 'square', '<p>[square]words</p>'],
  ['<p><i></i></p><p>words</p>', 'inline', '<p>[inline]words</p>'],
  ['<p>words</p><p><i></i></p>', 'tight', '<p>[tight]words</p>'],
  ['<p>words</p><p><i></i></p>', 'inline', '<p>words[inline]</p>'],
  ['<p>some <i></i>words</p>', 'inline', '<p>some [inline]words</p>'],
  ['<ul><li>one</li><li><i></i>two</li></ul>', 'square', '<ul><li>one</li><li>[square]two</li></ul>'],
  ['<p>words</p><p><i></i></p>', 'topbottom', '<p>words</p><p>[topbottom]</p>'],
])('of %s the choice "%s" makes %s', async (before, wrap, after) => {
  await text(before);
  editor().querySelector<HTMLElement>('.compose-inline-image')!.focus();
  $('#composePictureWrap').value = wrap;
  $('#composePictureWrap').dispatchEvent(new Event('change', { bubbles: true }));
  expect(shown().replace(/<p><br><\/p>$/, '')).toBe(after);
});

test('a picture that was drawn larger is as wide as before once that is taken back', async () => {
  await text('<p><i></i></p><p>words</p>');
  const box = editor().querySelector<HTMLElement>('.compose-inline-image')!;
  const picture = box.querySelector('img')!;
  picture.src = WIDE;
  picture.style.maxWidth = '480px';
  await picture.decode();
  bindComposeImages(editor());
  forgetTextSteps();
  const widths = [box.offsetWidth];
  box.focus();
  $('#composePictureSize').value = '100';
  $('#composePictureSize').dispatchEvent(new Event('input', { bubbles: true }));
  widths.push(box.offsetWidth);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect([...widths, box.offsetWidth]).toEqual([480, 600, 480]);
});

test('a picture that an older draft has in its quote is as wide as it is sent', async () => {
  await compose.openCompose('new');
  const quote = $('#composeForwarded');
  quote.innerHTML = `<span class="compose-inline-image" style="display: block"><img src='${WIDE}' style="max-width: 480px"></span>`;
  quote.hidden = false;
  const picture = quote.querySelector('img')!;
  await picture.decode();
  expect(picture.offsetWidth).toBe(480);
});

test('in a narrow window pictures fit into quote and signature, and small ones stay as they are', async () => {
  await compose.openCompose('new');
  const [quote, signature] = [$('#composeForwarded'), $('#composeSignature')];
  quote.parentElement!.style.cssText = 'width: 300px; padding: 0';
  quote.innerHTML = `<div class="compose-forwarded-body"><p><img src='${WIDE}' style="max-width:480px"></p></div>`;
  signature.innerHTML = `<img src='${WIDE}'><table><tr><td><img src='${WIDE}' width="16" height="16"></td><td>${'word '.repeat(30)}</td></tr></table>`;
  for (const part of [quote, signature]) part.hidden = false;
  const pictures = [quote, signature].flatMap((part) => [...part.querySelectorAll('img')]);
  await Promise.all(pictures.map((picture) => picture.decode()));
  const room = quote.querySelector<HTMLElement>('.compose-forwarded-body')!.clientWidth;
  expect(pictures.map(({ offsetWidth }) => offsetWidth)).toEqual([room, signature.clientWidth, 16]);
  signature.innerHTML = `<img src="data:image/png;base64,${PIXEL}" width="200" height="2">`;
  const line = signature.querySelector('img')!;
  await line.decode();
  expect([line.offsetWidth, line.offsetHeight]).toEqual([200, 2]);
});

test('size, font and spacing hold for the selected words, else for the whole message', async () => {
  await text('<p>one two three</p><font size="7">old</font>');
  const choose = (id: 'composeSizePick' | 'composeLinePick', value: string) => {
    const pick = document.querySelector<HTMLSelectElement>(`#${id}`)!;
    pick.value = value;
    pick.dispatchEvent(new Event('change', { bubbles: true }));
  };
  editor().focus();
  const words = editor().querySelector('p')!.firstChild!;
  getSelection()!.setBaseAndExtent(words, 0, words, 7);
  await vi.waitFor(() => {
    choose('composeSizePick', '18');
    expect(editor().innerHTML).toBe('<p><span style="font-size: 18px;">one two</span> three</p><font size="7">old</font>');
  });
  choose('composeLinePick', '2');
  expect(editor().querySelector('p')!.style.lineHeight).toBe('2');
  getSelection()!.collapse(words, 0);
  await vi.waitFor(() => {
    choose('composeLinePick', '1.5');
    expect([editor().querySelector('p')!.style.lineHeight, editor().style.lineHeight]).toEqual(['', '1.5']);
  });
});

test('whoever has pressed a size writes on, and whoever goes through them by keys stays there', async () => {
  await text('<p>No.|</p>');
  $('#composeToolbar').classList.add('is-listed');
  const pick = document.querySelector<HTMLSelectElement>('#composeSizePick')!;
  pick.dispatchEvent(new PointerEvent('pointerdown'));
  pick.focus();
  pick.value = '18';
  pick.dispatchEvent(new Event('change', { bubbles: true }));
  await userEvent.keyboard('10 people');
  // It was opened, and left as it was.
  pick.dispatchEvent(new PointerEvent('pointerdown'));
  pick.focus();
  await userEvent.keyboard('12');
  expect([editor().textContent, pick.value]).toEqual(['No.10 people12', '18']);
  pick.focus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  expect([document.activeElement, pick.value]).toEqual([pick, '15']);
  $('#composeToolbar').classList.remove('is-listed');
});

test.each([
  ['with its own button', (box: HTMLElement) => box.querySelector<HTMLElement>('.compose-inline-image-remove')!.click()],
  ['with Delete', () => userEvent.keyboard('{Delete}')],
  ['with the tool', () => $('#composePictureRemove').click()],
])('who takes a picture out %s writes on where it stood', async (_, takeOut) => {
  await text('<p>one</p><p>two<i></i></p><p>three|</p>');
  const box = editor().querySelector<HTMLElement>('.compose-inline-image')!;
  box.focus();
  await takeOut(box);
  await userEvent.keyboard('x');
  expect([...editor().children].map(({ textContent }) => textContent)).toContain('twox');
});

test.each([
  ['<p>|one<i></i> two</p><p>three</p>', '{End}', ['one twox', 'three']],
  ['<p>|one<i></i> two</p><p>three</p>', '{Control>}{End}{/Control}', ['one two', 'threex']],
  ['<p>|one<span class="compose-inline-image"><img style="display: inline-block"></span></p><p>three</p>', '{End}', ['onex', 'three']],
  ['<p>|one<i></i><i></i> two</p><p>three</p>', '{End}', ['one twox', 'three']],
])('with a picture selected in %s, %s leads on from it', async (html, keys, lines) => {
  await text(html);
  editor().querySelector<HTMLElement>('.compose-inline-image')!.focus();
  await userEvent.keyboard(`${keys}x`);
  expect([...editor().children].map(({ textContent }) => textContent)).toEqual(lines);
});

test.each([
  ['{ArrowLeft}', ['one', '', 'x', '', 'two']],
  ['{Control>}{Home}{/Control}', ['xone', '', '', 'two']],
  ['{PageUp}', ['xone', '', '', 'two']],
  ['{PageDown}', ['one', '', '', 'twox']],
  ['{Control>}{ArrowLeft}{/Control}', ['xone', '', '', 'two']],
])('from the second of two pictures, each in a line of its own, %s leads to words or a line for them', async (keys, lines) => {
  await text('<p>one</p><p><i></i></p><p><i></i></p><p>two|</p>');
  editor().querySelectorAll<HTMLElement>('.compose-inline-image')[1]!.focus();
  await userEvent.keyboard(`${keys}x`);
  expect([...editor().children].map(({ textContent }) => textContent)).toEqual(lines);
});

test('of two pictures beside the same words, Ctrl+Home leads to these words, and what is selected from the second leaves the first', async () => {
  const beside = '<span class="compose-inline-image"><img style="float: left"></span>';
  await text(`<p>${beside}${beside}one</p><p>two|</p>`);
  const second = editor().querySelectorAll<HTMLElement>('.compose-inline-image')[1]!;
  second.focus();
  await userEvent.keyboard('{Control>}{Home}{/Control}x');
  expect([...editor().children].map(({ textContent }) => textContent)).toEqual(['xone', 'two']);
  second.focus();
  await userEvent.keyboard('{Control>}{Shift>}{End}{/Shift}{/Control}{Delete}');
  expect([editor().textContent, editor().querySelector('.compose-inline-image')]).toEqual(['', expect.anything()]);
});

test('whoever selects from the middle one of three pictures to the end writes there', async () => {
  await text('<p>one</p><p><i></i></p><p><i></i></p><p><i></i></p><p>two|</p>');
  editor().querySelectorAll<HTMLElement>('.compose-inline-image')[1]!.focus();
  await userEvent.keyboard('{Control>}{Shift>}{End}{/Shift}{/Control}x');
  expect([...editor().children].map(({ textContent }) => textContent)).toEqual(['one', '', '', '', 'x']);
});

test('what is pasted with a picture selected comes behind it', async () => {
  await text('<p>one<i></i> two|</p>');
  const box = editor().querySelector<HTMLElement>('.compose-inline-image')!;
  box.focus();
  await userEvent.keyboard('{Control>}v{/Control}');
  expect([document.activeElement, getSelection()!.getRangeAt(0).comparePoint(box, 0)]).toEqual([editor(), -1]);
});

test('with a picture selected, Ctrl+X cuts no words, and Ctrl+A is for the whole text', async () => {
  await text('<p>one<i></i> two|</p>');
  const box = editor().querySelector<HTMLElement>('.compose-inline-image')!;
  box.focus();
  // Left to themselves, Firefox and Safari would cut what was selected before.
  const cut = new KeyboardEvent('keydown', { key: 'x', ctrlKey: true, bubbles: true, cancelable: true });
  expect(box.dispatchEvent(cut)).toBe(false);
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  expect([editor().textContent, box.isConnected]).toEqual(['', false]);
});

test.each([
  ['MacIntel', true],
  ['Win32', false],
])('with a picture selected on %s, a character with Alt is written: %s', async (platform, isWritten) => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue(platform);
  await text('<p>one<i></i> two|</p>');
  const box = editor().querySelector<HTMLElement>('.compose-inline-image')!;
  box.focus();
  await userEvent.keyboard('{Alt>}@{/Alt}');
  expect(document.activeElement).toBe(isWritten ? editor() : box);
});

test('Ctrl+A is for the whole text also from the second of two pictures, where no caret can stand before it', async () => {
  await text('<p>one<i></i></p><p><i></i></p><p>two|</p>');
  editor().querySelectorAll<HTMLElement>('.compose-inline-image')[1]!.focus();
  await userEvent.keyboard('{Control>}a{/Control}x');
  expect(editor().textContent).toBe('x');
});

test('whoever writes elsewhere when a file’s picture arrives goes on there, and selected words stay', async () => {
  await text('<p>one two|</p>');
  getSelection()!.setBaseAndExtent(editor().querySelector('p')!.firstChild!, 0, editor().querySelector('p')!.firstChild!, 3);
  await new Promise((told) => document.addEventListener('selectionchange', told, { once: true }));
  const coming = compose.fillCompose({ files: [picture()] });
  $('#composeTo').focus();
  await userEvent.keyboard('jonas');
  await coming;
  await userEvent.keyboard('.weber');
  expect([$('#composeTo').value, shown().replace('[square]', '[]')]).toEqual(['jonas.weber', expect.stringMatching(/^<p>one\[\w*\] two/)]);
});

test('whoever writes on in the same line while a file’s picture is on its way goes on there', async () => {
  await text('<p>one|</p>');
  await new Promise((told) => document.addEventListener('selectionchange', told, { once: true }));
  const { insertNode } = Range.prototype;
  // In Safari the caret stays in the first half of the words, though its range goes on to the other one.
  vi.spyOn(Range.prototype, 'insertNode').mockImplementation(function (this: Range, node) {
    const words = this.startContainer as Text;
    const range = getSelection()!.getRangeAt(0).cloneRange();
    insertNode.call(this, node);
    getSelection()!.collapse(words, words.length);
    vi.spyOn(Selection.prototype, 'getRangeAt').mockReturnValueOnce(range);
  });
  const coming = compose.fillCompose({ files: [picture()] });
  // A busy browser tells of what was written only once the picture is there.
  const hush = (event: Event) => event.stopImmediatePropagation();
  addEventListener('selectionchange', hush, { capture: true });
  document.execCommand('insertText', false, '-two');
  await coming;
  removeEventListener('selectionchange', hush, { capture: true });
  await userEvent.keyboard('-three');
  expect(shown()).toMatch(/^<p>one\[\w*\]-two-three/);
});

test.each([
  ['<ul><li>one|</li><li>two</li></ul>', '<ul><li>one[topbottom]x</li><li>two</li></ul>'],
  ['<table><tbody><tr><td>one|</td><td>two</td></tr></tbody></table>', '<td>one[topbottom]x</td><td>two</td>'],
  ['<p><b>one|</b></p><p>two</p>', '<p><b>one[topbottom]x</b></p><p>two</p>'],
  ['<p><b>one|</b>, two</p>', '<p><b>one[topbottom]</b>x, two</p>'],
])('whoever attaches a picture in %s writes on behind it', async (before, after) => {
  await text(before);
  await new Promise((told) => document.addEventListener('selectionchange', told, { once: true }));
  await compose.fillCompose({ files: [picture()] });
  await userEvent.keyboard('x');
  expect(shown()).toContain(after);
});

test('whoever selects lines upwards while a file’s picture is on its way goes on selecting upwards', async () => {
  await text('<p>one</p><p>two</p><p>three|</p>');
  const [one, , three] = [...editor().children].map(({ firstChild }) => firstChild!);
  const coming = compose.fillCompose({ files: [picture()] });
  getSelection()!.setBaseAndExtent(three!, 2, one!, 1);
  await coming;
  expect(getSelection()!.anchorNode).toBe(three);
});
