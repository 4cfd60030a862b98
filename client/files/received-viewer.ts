import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { busy } from '#page/sending/busy.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { closePdf, filledPdfBytesIfEdited, isFilledPdf, mayDropForm, NOT_SAVED, renderRemotePdf, saveFilledPdf } from './pdf.ts';
import { printPdf } from './print-pdf.ts';
import { attachmentType, readableSize } from './rules/attachment-kind.ts';
import { attachmentUrl, type ReceivedAttachment } from './rules/attachment-url.ts';
import {
  ensureAttachmentViewer,
  mediaElement,
  nameFile,
  placeAttachmentViewer,
  previewNotAvailable,
  type ViewerWindow,
} from './viewer-window.ts';

/** Opens a received file in a window of its own, shown as its type asks. */
export function openAttachmentViewer(item: ReceivedAttachment): void {
  const viewer = ensureAttachmentViewer();
  const type = attachmentType(item);
  const preview = attachmentUrl(item, true);
  nameFile(viewer, item.name, `${type} · ${readableSize(item.size)}`, attachmentUrl(item));
  if (type === 'application/pdf') {
    showPdf(viewer, item, preview);
    return;
  }
  viewer.stage.append(content(type, preview, item.name));
  placeAttachmentViewer(viewer);
}

function content(type: string, address: string, name: string): HTMLElement {
  if (/^image\/(gif|jpe?g|png|webp)$/.test(type)) return mediaElement('image', address, name);
  if (type.startsWith('video/')) return mediaElement('video', address, name);
  if (type.startsWith('audio/')) return mediaElement('audio', address, name);
  // Whatever the file turns out to hold, it runs nothing there.
  if (type === 'text/plain')
    return h('iframe', { class: 'zunt-attachment-frame', sandbox: '', src: address, title: `Attachment: ${name || 'file'}` });
  return previewNotAvailable();
}

function showPdf(viewer: ViewerWindow, item: ReceivedAttachment, address: string): void {
  const pages = h('div', { class: 'zunt-pdf-pages' });
  viewer.stage.append(pages);
  // Its width is known once the window stands.
  placeAttachmentViewer(viewer);
  void renderRemotePdf(address, pages, true);
  printPdf(viewer.window, pages);
  viewer.window.addEventListener('leave', (event) => mayDropForm(pages) || event.preventDefault());
  viewer.window.addEventListener('close', () => closePdf(pages));
  viewer.download.addEventListener('click', (event) => {
    if (!isFilledPdf(pages)) return;
    event.preventDefault();
    void saveFilledPdf(pages, viewer.download.download).then((isSaved) => isSaved || toast(NOT_SAVED, 'error'));
  });
  const edit = services.letter?.openReceivedAttachmentInLetterCreator;
  viewer.editSign.hidden = !edit;
  viewer.editSign.addEventListener('click', async () => {
    setLoading(viewer.editSign, true, 'Opening…');
    const bytes = await busy(() => filledPdfBytesIfEdited(pages));
    // The window alone holds what was typed into the form, so it stays until the letter stands.
    if (!bytes && isFilledPdf(pages)) toast(NOT_SAVED, 'error');
    else if (await edit?.(item, bytes ?? undefined)) viewer.window.close();
    setLoading(viewer.editSign, false);
  });
}
