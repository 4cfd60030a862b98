// Shows files that the page itself holds: what waits to be sent, or was just made.
import { base64Blob } from '#page/files/file-data.ts';
import { whenBroken } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { keepObjectUrl, openFilePreview, showInPreview } from './file-preview.ts';
import { closePdf, renderLocalPdf } from './pdf.ts';
import { printPdf } from './print-pdf.ts';
import { type LocalKind, localKind } from './rules/attachment-kind.ts';
import type { HeldFile } from './services.ts';
import { ensureAttachmentViewer, mediaElement, nameFile, placeAttachmentViewer } from './viewer-window.ts';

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
  const type = item.type || item.contentType || TYPE_NAMES[kind];
  nameFile(viewer, item.name, `${type} · ${Math.max(1, Math.ceil(item.size / 1024))} KB`, address);
  viewer.window.addEventListener('close', () => URL.revokeObjectURL(address));
  if (kind !== 'pdf') {
    viewer.stage.append(mediaElement(kind === 'picture' ? 'image' : 'video', address, item.name));
    placeAttachmentViewer(viewer);
    return;
  }
  const pages = h('div', { class: 'zunt-pdf-pages' });
  viewer.stage.append(pages);
  placeAttachmentViewer(viewer);
  void renderLocalPdf(blob, pages);
  printPdf(viewer.window, pages);
  viewer.window.addEventListener('close', () => closePdf(pages));
}

/** Says why something is not shown, unless the window shows another file by now. */
const orSay =
  (words: string) =>
  ({ currentTarget }: Event): void =>
    (currentTarget as Element).replaceWith(words);

function showInWindow(item: HeldFile, kind: 'sound' | 'other', address: string): void {
  const name = item.name || 'Attachment';
  if (!openFilePreview({ name, previewUrl: 'about:blank', downloadUrl: address })) return;
  keepObjectUrl(address);
  if (kind === 'other') {
    showInPreview('Download this file to open it in its application.');
    return;
  }
  const onerror = orSay('Audio preview is not supported by this browser. Download the unchanged original file.');
  showInPreview(h('audio', { src: address, controls: true, preload: 'metadata', 'aria-label': name, onerror }));
}

export function previewCloudImage(name: string, previewUrl: string, downloadUrl: string): void {
  if (!openFilePreview({ name, previewUrl: 'about:blank', downloadUrl, linkUrl: downloadUrl })) return;
  const picture = h('img', { src: previewUrl, alt: name });
  whenBroken(picture, () => picture.replaceWith('Image preview unavailable. Download the original file.'));
  showInPreview(picture);
}
