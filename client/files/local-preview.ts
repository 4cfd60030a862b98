// Shows files that the page itself holds: what waits to be sent, or was just made.
import { base64Blob } from '../core/file-data.ts';
import { h } from '../ui/h.ts';
import { keepObjectUrl, openFilePreview, showInPreview } from './file-preview.ts';
import { closePdf, renderLocalPdf } from './pdf.ts';
import { type LocalKind, localKind } from './rules/attachment-kind.ts';
import type { HeldFile } from './services.ts';
import { ensureAttachmentViewer, placeAttachmentViewer, previewNotAvailable } from './viewer-window.ts';

export function previewLocalAttachment(item: HeldFile): void {
  const blob = base64Blob(item);
  const address = URL.createObjectURL(blob);
  const kind = localKind(item);
  if (kind === 'sound' || kind === 'other') showInWindow(item, kind, address);
  else showInViewer(item, kind, blob, address);
}

const TYPE_NAMES = { picture: 'image', video: 'video', pdf: 'application/pdf' };

function showInViewer(item: HeldFile, kind: Exclude<LocalKind, 'sound' | 'other'>, blob: Blob, address: string): void {
  const viewer = ensureAttachmentViewer();
  const name = item.name || 'Attachment';
  viewer.name.textContent = name;
  viewer.meta.textContent = `${item.type || item.contentType || TYPE_NAMES[kind]} · ${Math.max(1, Math.ceil(item.size / 1024))} KB`;
  viewer.download.href = address;
  viewer.download.download = item.name || 'attachment';
  const onerror = (): void => viewer.stage.replaceChildren(previewNotAvailable());
  const shown =
    kind === 'picture'
      ? h('img', { class: 'zunt-attachment-image', src: address, alt: name, onerror })
      : kind === 'video'
        ? h('video', { class: 'zunt-attachment-video', src: address, controls: true, playsinline: true, preload: 'metadata', onerror })
        : h('div', { class: 'zunt-pdf-pages' });
  viewer.stage.append(shown);
  viewer.window.addEventListener('close', () => {
    URL.revokeObjectURL(address);
    if (kind === 'pdf') closePdf(shown);
  });
  placeAttachmentViewer(viewer);
  if (kind === 'pdf') void renderLocalPdf(blob, shown);
}

function showInWindow(item: HeldFile, kind: 'sound' | 'other', address: string): void {
  const name = item.name || 'Attachment';
  openFilePreview({ name, previewUrl: 'about:blank', downloadUrl: address });
  keepObjectUrl(address);
  if (kind === 'other') {
    showInPreview('Download this file to open it in its application.');
    return;
  }
  const onerror = (): void => showInPreview('Audio preview is not supported by this browser. Download the unchanged original file.');
  showInPreview(h('audio', { src: address, controls: true, preload: 'metadata', 'aria-label': name, onerror }));
}

export function previewCloudImage(name: string, previewUrl: string, downloadUrl: string): void {
  openFilePreview({ name, previewUrl: 'about:blank', downloadUrl, linkUrl: downloadUrl });
  const onerror = (): void => showInPreview('Image preview unavailable. Download the original file.');
  showInPreview(h('img', { src: previewUrl, alt: name, onerror }));
}
