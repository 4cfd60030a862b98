import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../ui/look.css';
import { h } from '../ui/h.ts';
import type { ReceivedAttachment } from './attachment-url.ts';
import { bindInlineAttachments } from './inline-attachments.ts';
import { bindMailWebLinks } from './mail-links.ts';
import { filledPdfBytesIfEdited, renderLocalPdf, renderRemotePdf } from './pdf.ts';
import { openAttachmentViewer } from './received-viewer.ts';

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

/** A one-page PDF with a text and a field to fill. */
function samplePdf(): Uint8Array<ArrayBuffer> {
  const objects = [
    '<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[6 0 R]/DA(/F 10 Tf)/DR<</Font<</F 5 0 R>>>>>>>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>/Annots[6 0 R]>>',
    '<</Length 40>>stream\nBT /F 24 Tf 30 120 Td (Invoice 118) Tj ET\nendstream',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    '<</Type/Annot/Subtype/Widget/FT/Tx/T(name)/Rect[30 40 200 60]/P 3 0 R/DA(/F 10 Tf)>>',
  ];
  let text = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = text.length;
    text += `${index + 1} 0 obj${object}endobj\n`;
    return place;
  });
  const table = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  text += `xref\n0 7\n0000000000 65535 f \n${table}trailer<</Size 7/Root 1 0 R>>\nstartxref\n${text.length}\n%%EOF`;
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

test('a PDF shows its pages, lets its fields be filled and gives the filled file back', async () => {
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(samplePdf()));
  const container = h('div', { class: 'zunt-pdf-pages', style: 'width:400px' });
  document.body.append(container);
  await renderRemotePdf('/file', container, true);
  expect(container.querySelector('canvas')!.getAttribute('aria-label')).toBe('Page 1 of 1');
  expect(container.querySelector('.textLayer')!.textContent).toBe('Invoice 118');
  expect(await filledPdfBytesIfEdited(container)).toBeNull();
  const field = container.querySelector<HTMLInputElement>('.annotationLayer input')!;
  field.value = 'Anna Berg';
  field.dispatchEvent(new Event('input', { bubbles: true }));
  expect(new TextDecoder('latin1').decode((await filledPdfBytesIfEdited(container))!)).toContain('Anna Berg');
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
  expect([container.querySelectorAll('canvas').length, container.querySelector('.textLayer')]).toEqual([1, null]);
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
