// Pictures in the text of a message.
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import {
  changed,
  ensureComposeWritingLine,
  putComposeCaret,
  rememberComposeSelection,
  rememberedSelection,
  selectRange,
} from './editor.ts';
import { PICTURE_BOX, removeControls } from './picture-box.ts';

/** A picture for the text, its bytes in Base64. */
export interface PictureItem {
  contentBase64: string;
  name?: string;
  type?: string;
  contentType?: string;
}

/** Makes a box of a span that holds a picture. */
export function bindComposeImageControls(box: HTMLElement, _picture: HTMLImageElement): void {
  removeControls(box);
  box.contentEditable = 'false';
  box.tabIndex = 0;
}

/** Brings the boxes in markup that was kept back to life; one that lost its picture goes. */
export function bindComposeImages(root: HTMLElement): void {
  for (const box of root.querySelectorAll<HTMLElement>(PICTURE_BOX)) {
    const picture = box.querySelector('img');
    if (picture) bindComposeImageControls(box, picture);
    else box.remove();
  }
  if (root === $('#composeBodyEditor')) ensureComposeWritingLine();
}

/** The pictures of a message were sent, or kept as a draft, without their boxes. */
export function boxPictures(body: HTMLElement): void {
  for (const picture of body.querySelectorAll(`img:not(${PICTURE_BOX} img)`)) {
    const box = h('span', { class: 'compose-inline-image' });
    picture.replaceWith(box);
    box.append(picture);
  }
}

/** Puts a picture where somebody wrote last, else at the end of the message, and answers its box. */
export function insertComposeImage(item: PictureItem): HTMLElement {
  const body = $('#composeBodyEditor');
  const { range = document.createRange(), part = body } = rememberedSelection() ?? {};
  part.focus({ preventScroll: true });
  if (!part.contains(range.commonAncestorContainer)) {
    range.selectNodeContents(part);
    range.collapse(false);
  }
  const source = `data:${item.type || item.contentType || 'image/png'};base64,${item.contentBase64}`;
  const picture = h('img', { src: source, alt: item.name || 'Inserted image', style: 'max-width: 480px' });
  const box = h('span', { class: 'compose-inline-image' }, picture);
  bindComposeImageControls(box, picture);
  range.deleteContents();
  range.insertNode(box);
  range.setStartAfter(box);
  range.collapse(true);
  selectRange(range);
  if (part === body) {
    keepLineAbove(body, box);
    const line = ensureComposeWritingLine();
    if (line) putComposeCaret(line);
  }
  rememberComposeSelection();
  changed(part);
  return box;
}

/** A picture never opens the message without a line to write on above it. */
function keepLineAbove(body: HTMLElement, box: HTMLElement): void {
  const holder = [...body.childNodes].find((child) => child.contains(box))!;
  const before = holder.previousSibling;
  const isFirst = !before || (before === body.firstChild && before.nodeType === Node.TEXT_NODE && !before.textContent?.trim());
  if (isFirst && !holder.textContent?.trim()) body.insertBefore(h('p', {}, h('br')), holder);
}
