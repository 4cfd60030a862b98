import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MailMessage } from '#mail/services.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { closeFilePreview, copyFilePreviewLink } from './file-preview.ts';
import { renderAttachments } from './gallery.ts';
import { previewCloudImage, previewLocalAttachment } from './local-preview.ts';

beforeEach(() => {
  document.body.innerHTML = mainPage();
});
afterEach(() => vi.restoreAllMocks());

const held = (name: string, type: string) => ({ name, type, contentBase64: btoa('no sound'), size: 8 });
const gone = (address: string) =>
  fetch(address).then(
    () => false,
    () => true,
  );

test('each file in the preview lets go of the one before, and what fails late does not write over the next', async () => {
  previewLocalAttachment(held('song.mp3', 'audio/mpeg'));
  const first = state.previewObjectUrl;
  const sound = $('#filePreviewContent').querySelector('audio')!;
  previewLocalAttachment(held('table.xlsx', ''));
  sound.dispatchEvent(new Event('error'));
  expect($('#filePreviewContent').textContent).toBe('Download this file to open it in its application.');
  expect([await gone(first), await gone(state.previewObjectUrl)]).toEqual([true, false]);
  const second = state.previewObjectUrl;
  closeFilePreview();
  expect([state.previewObjectUrl, await gone(second)]).toEqual(['', true]);
});

test('a viewer lets go of its file when it closes', async () => {
  previewLocalAttachment(held('photo.png', 'image/png'));
  const viewer = document.querySelector<HTMLDialogElement>('.zunt-attachment-viewer')!;
  const address = viewer.querySelector('a')!.href;
  expect(await gone(address)).toBe(false);
  viewer.close();
  await vi.waitFor(async () => expect(await gone(address)).toBe(true));
});

test('a link that could not be copied is shown instead', async () => {
  previewCloudImage('Plan', 'data:,', '/api/documents/7');
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  vi.spyOn(document, 'execCommand').mockReturnValueOnce(true).mockReturnValue(false);
  await copyFilePreviewLink();
  await copyFilePreviewLink();
  expect([...document.querySelectorAll('.toast')].map(({ textContent }) => textContent)).toEqual([
    'Link copied',
    `The link could not be copied: ${location.origin}/api/documents/7`,
  ]);
});

test('each message shows its own files, whatever it calls its elements', () => {
  const show = (id: string, content: string) => {
    const attachments = [{ id: 'a', name: `${id}.xyz`, size: 1, contentType: '', isInline: false }];
    renderAttachments({ id, body: { contentType: 'html', content }, attachments } as unknown as MailMessage);
    return [...$('#attachmentList').querySelectorAll('.mail-preview-caption strong')].map(({ textContent }) => textContent);
  };
  expect(show('first', '')).toEqual(['first.xyz']);
  expect(show('second', '<img name="querySelectorAll">')).toEqual(['second.xyz']);
  expect(show('third', '<img src="x" data-zunt-attachment="third.xyz">')).toEqual([]);
  expect($('#attachmentList').hidden).toBe(true);
});
