// Pictures come into the text of a message here, and leave it.
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/frames.ts';
import { $ } from '../dom.ts';
import { reconcileEmbeddedAttachments } from '../files/embedded-files.ts';
import { shownMessage } from '../message.ts';
import {
  changed,
  ensureComposeWritingLine,
  partAround,
  putComposeCaret,
  rememberedSelection,
  rememberPlace,
  selectRange,
  writingLine,
} from '../text/editor.ts';
import { bindComposeImageControls, boxAround, PICTURE_BOX } from './picture-box.ts';
import { isBlock } from './picture-lines.ts';
import { selectComposeImage, selectedComposeImage } from './selected-picture.ts';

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
  // Files take their time: by then somebody may write in another field, or in another window.
  const field = fieldInUse();
  if (isWriter && field && !part.contains(field)) rememberPlace(place);
  else if (isWriter) writeBehind(box);
  changed(part);
  return box;
}

/** Puts the caret behind a picture. Where that ends its line there is no place for one: writing goes on in an empty line below. */
export function writeBehind(box: HTMLElement): void {
  const part = partAround(box);
  const line = box.parentElement === part ? box : box.parentElement;
  part?.focus({ preventScroll: true });
  if (line?.parentElement === part && endsLine(box)) {
    const next = line!.nextElementSibling;
    if (!next || next.textContent?.trim() || next.querySelector('img')) line!.after(writingLine());
    putComposeCaret(line!.nextElementSibling!);
    return;
  }
  const place = document.createRange();
  place.setStartAfter(box);
  selectRange(place);
}

/** Puts the caret before a picture. Where that begins its line there is no place for one: writing goes on at the end of the line above. */
export function writeBefore(box: HTMLElement): void {
  partAround(box)?.focus({ preventScroll: true });
  const place = document.createRange();
  place.setStartBefore(box);
  const above = endsLine(box, 'previousSibling') ? wordsBeside(box, 'previousNode', false) : place;
  if (above) {
    selectRange(above);
    return;
  }
  const line = writingLine();
  (box.closest('p, h1, h2, h3, h4, h5, h6') ?? box).before(line);
  putComposeCaret(line);
}

const isWords = (node: Node): boolean => node.nodeName === 'BR' || (node instanceof Text && /[^ \t\r\n]/.test(node.data));

/** The caret's place in the nearest words or empty line before a picture or behind it. */
export function wordsBeside(box: HTMLElement, way: 'previousNode' | 'nextNode', isPastPictures = true): Range | undefined {
  const nodes = document.createTreeWalker(partAround(box)!);
  nodes.currentNode = box;
  for (let node = nodes[way](); node; node = nodes[way]()) {
    const other = boxAround(node instanceof Element ? node : node.parentElement);
    if (other && other !== box && !isPastPictures) return;
    if (other || !isWords(node)) continue;
    const place = document.createRange();
    if (node instanceof Text) place.setStart(node, way === 'nextNode' ? 0 : node.length);
    else place.setStartBefore(node);
    return place;
  }
}

function endsLine(box: HTMLElement, way: 'previousSibling' | 'nextSibling' = 'nextSibling'): boolean {
  let next = box[way];
  while (next && !next.textContent?.trim() && next.nodeName !== 'BR' && !isBlock(next)) next = next[way];
  return box.dataset.wrap !== 'inline' && (!next || isBlock(next));
}

/** A picture never opens the message without a line to write on above it. */
function keepLineAbove(body: HTMLElement, box: HTMLElement): void {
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
