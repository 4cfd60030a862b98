import { busy } from '../page/busy.ts';
import { services } from '../page/services.ts';
import { h } from '../ui/h.ts';
import { attachmentUrl, type ReceivedAttachment } from './attachment-url.ts';
import { closePdf, filledPdfBytesIfEdited, renderRemotePdf } from './pdf.ts';
import { attachmentType, readableSize } from './rules/attachment-kind.ts';
import { ensureAttachmentViewer, placeAttachmentViewer, previewNotAvailable } from './viewer-window.ts';

/** Opens a received file in a window of its own, shown as its type asks. */
export function openAttachmentViewer(item: ReceivedAttachment): void {
  const viewer = ensureAttachmentViewer();
  const type = attachmentType(item);
  const name = item.name || 'Attachment';
  const preview = attachmentUrl(item, true);
  viewer.name.textContent = name;
  viewer.meta.textContent = `${type} · ${readableSize(item.size)}`;
  viewer.download.href = attachmentUrl(item);
  viewer.download.download = item.name || 'attachment';
  const pdf = type === 'application/pdf' ? h('div', { class: 'zunt-pdf-pages' }) : undefined;
  viewer.stage.append(pdf ?? content(type, preview, name));
  placeAttachmentViewer(viewer);
  if (!pdf) return;
  // Its width is known now that the window stands.
  void renderRemotePdf(preview, pdf, true);
  viewer.window.addEventListener('close', () => closePdf(pdf));
  const edit = services.letter?.openReceivedAttachmentInLetterCreator;
  viewer.editSign.hidden = !edit;
  viewer.editSign.addEventListener('click', async () => {
    viewer.editSign.disabled = true;
    const bytes = await busy(() => filledPdfBytesIfEdited(pdf));
    viewer.window.close();
    await edit?.(item, bytes ?? undefined);
  });
}

function content(type: string, address: string, name: string): HTMLElement {
  if (/^image\/(gif|jpe?g|png|webp)$/.test(type)) return h('img', { class: 'zunt-attachment-image', src: address, alt: name });
  if (type.startsWith('video/')) return h('video', { class: 'zunt-attachment-video', src: address, controls: true, preload: 'metadata' });
  if (type.startsWith('audio/')) return h('audio', { class: 'zunt-attachment-audio', src: address, controls: true, preload: 'metadata' });
  if (type === 'text/plain') return h('iframe', { class: 'zunt-attachment-frame', src: address, title: `Attachment: ${name}` });
  return previewNotAvailable();
}
