// The page's window for a file that needs no viewer of its own.

import './file-preview.css';
import { toast } from '#page/drawing/toast.ts';
import { copyText } from '#page/forms/copy-field.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from './dom.ts';
import { isFilledPdf, mayDropForm, NOT_SAVED, saveFilledPdf } from './pdf.ts';
import { state } from './state.ts';

interface FilePreview {
  name: string;
  previewUrl: string;
  downloadUrl?: string;
  /** The preview's address belongs to this window and is let go with it. */
  revoke?: boolean;
  /** An address of the site that "Copy link" copies. */
  linkUrl?: string;
  /** Said beside its name. */
  detail?: string;
}

/** False where somebody wants to go on with the form that it shows. */
export function openFilePreview({
  name,
  previewUrl,
  downloadUrl = previewUrl,
  revoke = false,
  linkUrl = '',
  detail = '',
}: FilePreview): boolean {
  if (!mayDropShown()) return false;
  showInFrame();
  keepObjectUrl(revoke ? previewUrl : '');
  $('#filePreviewTitle').textContent = name;
  $('#filePreviewDetail').textContent = detail;
  giveNewFrame(previewUrl);
  $('#filePreviewDownload').href = downloadUrl;
  Object.assign($('#filePreviewDownload'), { download: name, onclick: downloadFilled });
  $('#filePreviewCopyLink').hidden = !linkUrl;
  $('#filePreviewCopyLink').dataset.link = linkUrl;
  $('#filePreviewCountersign').hidden = true;
  openFloatingWindow($('#filePreviewDialog'));
  return true;
}

const shownPdf = (): HTMLElement | null => $('#filePreviewContent').querySelector<HTMLElement>('.zunt-pdf-pages');
function mayDropShown(): boolean {
  const pages = shownPdf();
  return !pages || mayDropForm(pages);
}

/** The file on the server is the empty form. */
function downloadFilled(event: Event): void {
  const pages = shownPdf();
  if (!pages || !isFilledPdf(pages)) return;
  event.preventDefault();
  void saveFilledPdf(pages, $('#filePreviewDownload').download).then((isSaved) => isSaved || toast(NOT_SAVED, 'error'));
}

/** The shown letter waits for this person's signature, which they give on its own page. */
export function offerCountersigning(linkUrl: string, address: string): void {
  if ($('#filePreviewCopyLink').dataset.link !== linkUrl) return;
  $('#filePreviewCountersign').href = address;
  $('#filePreviewCountersign').hidden = false;
}

/** A frame that goes on to another address adds an entry to the history, and somebody's Back would do nothing. */
function giveNewFrame(address = 'about:blank'): void {
  const frame = $('#filePreviewFrame');
  const next = frame.cloneNode() as typeof frame;
  next.src = address;
  frame.replaceWith(next);
}

/** Shows something of the page's own instead of the frame. */
export function showInPreview(...content: (Node | string)[]): void {
  $('#filePreviewFrame').hidden = true;
  $('#filePreviewContent').hidden = false;
  $('#filePreviewContent').replaceChildren(...content);
}

function showInFrame(): void {
  $('#filePreviewFrame').hidden = false;
  $('#filePreviewContent').hidden = true;
  $('#filePreviewContent').replaceChildren();
}

/** Takes over an object address and lets the one before go. */
export function keepObjectUrl(address: string): void {
  if (state.previewObjectUrl) URL.revokeObjectURL(state.previewObjectUrl);
  state.previewObjectUrl = address;
}

export function closeFilePreview(): void {
  if (!mayDropShown()) return;
  $('#filePreviewContent').replaceChildren();
  $('#filePreviewDialog').close();
  giveNewFrame();
  keepObjectUrl('');
}

export async function copyFilePreviewLink(): Promise<void> {
  const { link } = $('#filePreviewCopyLink').dataset;
  if (!link) return;
  const address = new URL(link, location.origin).href;
  if (await copyText(address)) toast('Link copied');
  else toast(`The link could not be copied: ${address}`, 'error');
}
