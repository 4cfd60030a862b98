import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#ui/look.css';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { bindInlineAttachments } from './inline-attachments.ts';
import { bindMailWebLinks } from './mail-links.ts';
import { filledPdfBytesIfEdited, renderLocalPdf, renderRemotePdf } from './pdf.ts';
import { openAttachmentViewer } from './received-viewer.ts';
import type { ReceivedAttachment } from './rules/attachment-url.ts';

const item = (name: string, contentType = ''): ReceivedAttachment => ({
  id: `id/${name}`,
  name,
  contentType,
  size: 1,
  isInline: false,
  message: 'm?1',
  profile: 'p&1',
});
const viewers = () => [...document.querySelectorAll<HTMLDialogElement>('.zunt-attachment-viewer')];

/** A PDF whose pages hold a text and a field to fill each. */
function samplePdf(count = 1): Uint8Array<ArrayBuffer> {
  const numbers = Array.from({ length: count }, (_, index) => 4 + index * 3);
  const list = (from: number) => numbers.map((number) => `${number + from} 0 R`).join(' ');
  const objects = [
    `<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[${list(2)}]/DA(/F 10 Tf)/DR<</Font<</F 3 0 R>>>>>>>>`,
    `<</Type/Pages/Kids[${list(0)}]/Count ${count}>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    ...numbers.flatMap((number) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Contents ${number + 1} 0 R/Resources<</Font<</F 3 0 R>>>>/Annots[${number + 2} 0 R]>>`,
      '<</Length 40>>stream\nBT /F 24 Tf 30 120 Td (Invoice 118) Tj ET\nendstream',
      `<</Type/Annot/Subtype/Widget/FT/Tx/T(name)/Rect[30 40 200 60]/P ${number} 0 R/DA(/F 10 Tf)>>`,
    ]),
  ];
  let text = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = text.length;
    text += `${index + 1} 0 obj${object}endobj\n`;
    return place;
  });
  const table = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  const size = objects.length + 1;
  text += `xref\n0 ${size}\n0000000000 65535 f \n${table}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${text.length}\n%%EOF`;
  return new TextEncoder().encode(text);
}

beforeEach(() => page.viewport(1400, 1000));
afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

test('each file has a window of its own, a step further than the last, and keeps the message it came with', async () => {
  for (let count = 0; count < 9; count += 1) openAttachmentViewer(item('notes.xyz'));
  const spots = viewers().map(({ style }) => `${Number.parseInt(style.left, 10)},${Number.parseInt(style.top, 10)}`);
  expect([spots[0], spots[1], spots[8]]).toEqual(['140,90', '168,118', '140,90']);
  const [first] = viewers();
  expect(first!.querySelector('a')!.getAttribute('href')).toBe('/api/mail/m%3F1/attachments/id%2Fnotes.xyz?profile=p%261');
  first!.querySelector<HTMLElement>('.zunt-attachment-close')!.click();
  await vi.waitFor(() => expect(viewers()).toHaveLength(8));
});

/** Shows the sample with its fields, in a place of its own to scroll in. */
async function showForm(pages = 1): Promise<HTMLElement> {
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(samplePdf(pages)));
  const container = h('div', { class: 'zunt-pdf-pages' });
  document.body.append(h('div', { style: 'width:400px;height:300px;overflow:auto' }, container));
  await renderRemotePdf('/file', container, true);
  return container;
}
const type = (field: HTMLInputElement, value: string): void => {
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};
const fieldsOf = (container: HTMLElement) => [...container.querySelectorAll<HTMLInputElement>('.annotationLayer input')];

test('a PDF shows its pages, lets its fields be filled and gives the filled file back', async () => {
  const container = await showForm();
  await vi.waitFor(() => expect(container.querySelector('img')?.alt).toBe('Page 1 of 1'));
  expect(container.querySelector('.textLayer')!.textContent).toBe('Invoice 118');
  expect(await filledPdfBytesIfEdited(container)).toBeNull();
  const [field] = fieldsOf(container);
  expect(field!.getAttribute('aria-label')).toBe('name');
  type(field!, 'Anna Berg');
  expect(new TextDecoder('latin1').decode((await filledPdfBytesIfEdited(container))!)).toContain('Anna Berg');
});

test('a filled form stays open until a letter has taken it', async () => {
  const taken = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  services.letter = { openReceivedAttachmentInLetterCreator: taken } as unknown as typeof services.letter;
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(samplePdf()));
  openAttachmentViewer(item('Keys.pdf', 'application/pdf'));
  const [viewer] = viewers();
  await vi.waitFor(() => expect(fieldsOf(viewer!)).toHaveLength(1));
  type(fieldsOf(viewer!)[0]!, 'Anna Berg');
  const edit = [...viewer!.querySelectorAll('button')].find(({ textContent }) => textContent === 'Edit & Sign')!;
  edit.click();
  await vi.waitFor(() => expect([taken.mock.calls.length, edit.disabled]).toEqual([1, false]));
  expect(fieldsOf(viewer!)[0]!.value).toBe('Anna Berg');
  edit.click();
  await vi.waitFor(() => expect(viewers()).toHaveLength(0));
  services.letter = undefined;
});

test('what is typed into one form stays out of another that stands open', async () => {
  const [one, other] = [await showForm(2), await showForm(2)];
  type(fieldsOf(other)[0]!, 'Anna Berg');
  expect([one, other].map((form) => fieldsOf(form).map(({ value }) => value))).toEqual([
    ['', ''],
    ['Anna Berg', 'Anna Berg'],
  ]);
  expect(await filledPdfBytesIfEdited(one)).toBeNull();
});

test('of a long PDF only the pages near sight are drawn', async () => {
  const container = await showForm(40);
  const pages = [...container.querySelectorAll('.zunt-pdf-page')];
  const isDrawn = (page: Element) => page.querySelector('img') || page.querySelector('canvas')!.width > 0;
  const drawn = () => pages.flatMap((page, index) => (isDrawn(page) ? [index + 1] : []));
  expect(pages).toHaveLength(40);
  await vi.waitFor(() => expect(drawn()).toEqual([1, 2, 3]));
  pages.at(-1)!.scrollIntoView();
  await vi.waitFor(() => expect(drawn()).toEqual([38, 39, 40]));
});

test('a PDF that the line lost once is there all the same', async () => {
  vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect((await showForm(1)).querySelectorAll('.zunt-pdf-page')).toHaveLength(1);
});

test.each([
  ['a refusal', () => new Response('', { status: 500 }), 'PDF request failed (500)'],
  ['another file', () => new Response('<html>'), 'The attachment response is not a PDF'],
])('%s in place of a PDF is told, and the download stays', async (_, answer, reason) => {
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(answer());
  const container = h('div');
  await renderRemotePdf('/file', container);
  expect([container.textContent, container.querySelector('p')!.title]).toEqual([
    'PDF preview unavailable. Download the original file.',
    reason,
  ]);
});

test('a PDF held in memory shows its pages alone', async () => {
  const container = h('div', { style: 'width:400px' });
  document.body.append(container);
  await renderLocalPdf(new Blob([samplePdf()]), container);
  expect([container.querySelectorAll('.zunt-pdf-page').length, container.querySelector('.textLayer')]).toEqual([1, null]);
});

async function messageFrame(markup: string): Promise<Document> {
  const frame = h('iframe', { class: 'message-frame', sandbox: 'allow-same-origin', srcdoc: markup });
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  await loaded;
  return frame.contentDocument!;
}

test('a picture that stands for an attached file opens it, by pointer and by key', async () => {
  const inside = await messageFrame('<img src="data:," data-zunt-attachment="Plan.xyz"><img src="data:," alt="other">');
  bindInlineAttachments(inside, [item('Plan.xyz')]);
  const [picture, other] = inside.querySelectorAll('img');
  picture!.click();
  picture!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  other!.click();
  expect(viewers()).toHaveLength(2);
});

test.each([
  ['photo.png', 'image/png'],
  ['clip.mkv', 'application/octet-stream'],
  ['song.mp3', 'audio/mpeg'],
])('%s, when it cannot be shown, says that it can be downloaded', async (name, type) => {
  openAttachmentViewer(item(name, type));
  await vi.waitFor(() => expect(viewers()[0]!.textContent).toContain('Preview not available'));
});

test('links of a message lead nowhere by themselves; the whole web addresses are listed above it', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  const inside = await messageFrame(
    `<a id="mail" href="mailto:a@a.example">Write</a><a id="top" href="#top">Top</a>${Array.from({ length: 150 }, (_, index) => `<a href="https://a.example/${index}">x</a>`).join('')}`,
  );
  bindMailWebLinks(inside);
  bindMailWebLinks(inside);
  expect([...document.querySelectorAll('summary')].map(({ textContent }) => textContent)).toEqual(['Links (100)']);
  const stopped = (selector: string) =>
    !inside.querySelector(selector)!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  expect([stopped('#mail'), stopped('#top'), stopped('[href^=https]'), opened.mock.calls.length]).toEqual([true, false, true, 0]);
});
