// Pictures come into the text of a message here, and leave it.
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { reconcileEmbeddedAttachments } from '../files/embedded-files.ts';
import { shownMessage } from '../message.ts';
import {
  changed,
  ensureComposeWritingLine,
  partAround,
  putComposeCaret,
  rememberComposeSelection,
  rememberedSelection,
  rememberPlace,
  selectRange,
  writingLine,
} from '../text/editor.ts';
import { bindComposeImageControls, PICTURE_BOX } from './picture-box.ts';
import { selectComposeImage, selectedComposeImage } from './selected-picture.ts';
import { writeBehind } from './write-beside.ts';

/** A picture for the text, its bytes in Base64. */
export interface PictureItem {
  contentBase64: string;
  name?: string;
  type?: string;
  contentType?: string;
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

/** The pictures of a message were kept without their boxes. One that never had one, such as a sign among pasted words, stays as it is. */
export function boxPictures(body: HTMLElement): void {
  for (const picture of body.querySelectorAll<HTMLElement>(`img:not(${PICTURE_BOX} img)`)) {
    if (!picture.style.display && !picture.style.float) continue;
    const box = h('span', { class: 'compose-inline-image' });
    picture.replaceWith(box);
    box.append(picture);
  }
}

/** Where somebody wrote last, else the end of the message. It stays there while the words around it change. */
export function writingPlace(): Range {
  const remembered = rememberedSelection();
  if (remembered) return remembered.range.cloneRange();
  const end = document.createRange();
  end.selectNodeContents($('#composeBodyEditor'));
  end.collapse(false);
  return end;
}

/** Puts a picture into the text at a place, and answers its box. Whoever writes elsewhere by now goes on there. */
export function insertComposeImage(item: PictureItem, place: Range = writingPlace()): HTMLElement {
  const body = $('#composeBodyEditor');
  const part = partAround(place.commonAncestorContainer) ?? body;
  // Files take their time: by then somebody may write in another field, or in another window.
  const field = fieldInUse();
  const isWrittenIn = !!field && part.contains(field);
  // The browser tells of a new letter a moment later: the next ones would stand before it. And Safari loses a caret that nobody has asked
  // for since, once its words are parted.
  if (isWrittenIn) rememberComposeSelection();
  const writer = rememberedSelection()?.range;
  const isWriter = !writer || writer.compareBoundaryPoints(Range.END_TO_END, place) === 0;
  // Words that are no longer selected stay, with all that was written among them since.
  if (!isWriter || writer?.compareBoundaryPoints(Range.START_TO_START, place)) place.collapse(false);
  const source = `data:${item.type || item.contentType || 'image/png'};base64,${item.contentBase64}`;
  const picture = h('img', { src: source, alt: item.name || 'Inserted image', style: 'max-width: 480px' });
  const box = h('span', { class: 'compose-inline-image' }, picture);
  bindComposeImageControls(box, picture);
  place.deleteContents();
  const { startContainer } = place;
  const link = (startContainer instanceof Element ? startContainer : startContainer.parentElement)?.closest('a');
  if (link && part.contains(link)) place.setStartAfter(link);
  place.collapse(true);
  place.insertNode(box);
  place.setStartAfter(box);
  place.collapse(true);
  // What kept an empty line open would now stand beside the picture as another one.
  const holder = box.parentElement!;
  if (holder !== part && !holder.textContent?.trim()) for (const end of holder.querySelectorAll(':scope > br')) end.remove();
  if (part === body) {
    keepLineAbove(body, box);
    ensureComposeWritingLine();
  }
  if (isWriter && field && !isWrittenIn) {
    // Who hasn't written yet begins above it.
    if (writer) rememberPlace(place);
  } else if (isWriter) writeBehind(box);
  else if (isWrittenIn) writeInSecondHalf();
  changed(part);
  return box;
}

/** Safari writes on in the first half of words that a picture has parted, though the selected range lies in the other one. */
function writeInSecondHalf(): void {
  const { anchorNode, focusNode } = getSelection()!;
  const range = getSelection()!.getRangeAt(0);
  if (![anchorNode, focusNode].includes(range.startContainer)) selectRange(range);
}

/** A picture never opens the message without a line to write on above it: there would be no place for the caret. */
export function keepLineAbove(body: HTMLElement, box: HTMLElement): void {
  const holder = [...body.childNodes].find((child) => child.contains(box))!;
  const before = holder.previousSibling;
  const isFirst = !before || (before === body.firstChild && before.nodeType === Node.TEXT_NODE && !before.textContent?.trim());
  if (isFirst && !holder.textContent?.trim()) body.insertBefore(writingLine(), holder);
}

/** Goes on writing where a picture stood. */
function writeAt(part: HTMLElement, place: Range): void {
  const line = place.startContainer;
  if (line !== part && line instanceof Element && !line.textContent?.trim() && !line.querySelector('img, br')) line.append(h('br'));
  part.focus({ preventScroll: true });
  if (line === part) putComposeCaret(part.childNodes[Math.max(0, place.startOffset - 1)] ?? part);
  else selectRange(place);
}

/** Takes a picture out of the text, and with it the file that it stands for. */
export function removeComposeImage(box: HTMLElement): void {
  const part = partAround(box);
  const wasHeld = [box, $('#composeToolbar')].some((one) => one.contains(document.activeElement));
  const place = document.createRange();
  place.setStartBefore(box);
  box.remove();
  if (part && wasHeld) writeAt(part, place);
  selectComposeImage(selectedComposeImage());
  const message = shownMessage();
  if (message && box.dataset.attachmentId) reconcileEmbeddedAttachments(message);
  if (part) changed(part);
}
