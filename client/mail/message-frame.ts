// The frame that an HTML mail stands in. It runs no script, sends no form and opens no window; the page around it sizes it and
// sees to its links.

import { textSize } from '#page/device/text-size.ts';
import { findOutside } from '#page/drawing/outside-document.ts';
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { bringPicturesAgain } from '#windows/lost/lost-pictures.ts';
import { printFromPanel } from '#windows/print-alone.ts';
import { handTypeface } from './frame-typeface.ts';
import { beginDrawing, endDrawing } from './held-up.ts';
import { safeMessageDocument } from './rules/message-document.ts';
import type { MailMessage } from './rules/records.ts';

const LEAST_HEIGHT = 120;
const MOST_HEIGHT = 2400;
const ROOM_BELOW = 24;
/** A mail that is wider than its frame gets smaller pictures and then is made smaller itself, but stays readable. */
const LEAST_SCALE = 0.5;
/** Pictures no higher than this are lines and gaps, which keep their size. */
const LINE = 20;

export function showMessageFrame(place: HTMLElement, { id, subject, body, inlineImages, attachments }: MailMessage): void {
  beginDrawing(id);
  const frame = h('iframe', {
    class: 'message-frame',
    title: `Message: ${subject}`,
    sandbox: 'allow-same-origin',
    srcdoc: safeMessageDocument(body.content, inlineImages),
  });
  place.replaceChildren(frame);
  place.classList.add('loading');

  let bound = false;
  const show = (): void => {
    if (bound || !frame.isConnected) return;
    bound = true;
    try {
      keepLinksInside(frame);
      bringPicturesAgain(frame.contentWindow!);
      refuseFiles(frame);
      frame.contentWindow!.addEventListener('keydown', printFromPanel);
      handTypeface(frame, body.content);
      window.zuntBindInlineAttachments?.(frame.contentDocument!, attachments ?? []);
      sizeFrame(frame, place);
      followSize(frame, place);
    } catch {
      // The frame keeps the height it has.
    }
    frame.classList.add('shown');
    place.classList.remove('loading');
    // What it costs shows once it was painted. Its pictures may never come.
    requestAnimationFrame(() => requestAnimationFrame(() => endDrawing(id)));
  };
  // The words are there long before the last picture, which may never come.
  frame.contentWindow?.addEventListener('DOMContentLoaded', show, { once: true });
  frame.addEventListener('load', show, { once: true });
}

/** Sizes the frame again with each picture that came, or failed, and when its width or the person's text size changes. */
function followSize(frame: HTMLIFrameElement, place: HTMLElement): void {
  const resize = onceAFrame(() => frame.isConnected && sizeFrame(frame, place));
  const [root] = findAll(frame, 'html');
  for (const end of ['load', 'error']) root?.addEventListener(end, resize, true);
  const look = (): string => `${frame.clientWidth} ${textSize}`;
  let last = look();
  const following = new ResizeObserver(() => {
    if (!frame.isConnected) following.disconnect();
    else if (look() !== last) {
      last = look();
      sizeFrame(frame, place);
    }
  });
  following.observe(frame);
  // The words around the mail grow with the text size, also where the mail keeps its width.
  following.observe(place.parentElement!);
}

const findAll = <Found extends Element>(frame: HTMLIFrameElement, selector: string): Found[] =>
  findOutside<Found>(frame.contentDocument!, selector);

let isOnPaper = false;

/** Gives the frame the height of its mail, which is shown in the person's text size as far as the width allows. */
function sizeFrame(frame: HTMLIFrameElement, place: HTMLElement): void {
  const [root, body] = findAll<HTMLElement>(frame, 'html, body');
  const width = frame.clientWidth;
  if (!root || width === 0) return;
  // While it is measured the frame has no height; the page must not lose the reader's place over it.
  place.style.minHeight = `${place.offsetHeight}px`;
  frame.style.height = '0';
  root.style.zoom = String(textSize);
  if (root.scrollWidth > width) {
    // All are measured before any is changed: otherwise the whole mail is laid out again for each.
    const pictures = findAll<HTMLImageElement>(frame, 'img').filter(({ offsetHeight }) => offsetHeight > LINE);
    for (const { style } of pictures) Object.assign(style, { maxWidth: '100%', height: 'auto' });
  }
  const scale = Math.max(LEAST_SCALE, textSize * Math.min(1, width / root.scrollWidth));
  root.style.zoom = String(scale);
  const height = Math.max(root.scrollHeight, (body?.scrollHeight ?? 0) * scale) + ROOM_BELOW;
  frame.style.height = `${Math.min(Math.max(height, LEAST_HEIGHT), isOnPaper ? height : MOST_HEIGHT)}px`;
  place.style.minHeight = '';
}

/** The words of a sheet of A4 or Letter paper. */
const PAPER_WIDTH = 700;

/**
 * Gives the mail in a place the whole height that it has on paper, with room for its head: browsers let a frame that is higher than a
 * sheet begin on a new one, so the head stands in the frame's own first lines. What it gives back brings the screen's again.
 */
export function wholeOnPaper(place: HTMLElement, head: HTMLElement): () => void {
  const frame = place.querySelector<HTMLIFrameElement>('iframe.message-frame');
  const [root] = frame ? findAll<HTMLElement>(frame, 'html') : [];
  if (!frame || !root) return () => {};
  isOnPaper = true;
  frame.style.width = `${PAPER_WIDTH}px`;
  sizeFrame(frame, place);
  const room = head.offsetHeight + ROOM_BELOW;
  root.style.paddingTop = `${room / (Number(root.style.zoom) || 1)}px`;
  frame.style.height = `${frame.offsetHeight + room}px`;
  return () => {
    isOnPaper = false;
    frame.style.width = root.style.paddingTop = '';
    sizeFrame(frame, place);
  };
}

/** No link loads anything in the mail's place. Those to a part of the mail lead there; the browser would look for it in our own page. */
function keepLinksInside(frame: HTMLIFrameElement): void {
  const follow = (event: MouseEvent): void => {
    const link = Element.prototype.closest.call(event.target, 'a, area, [href]');
    if (!link || event.defaultPrevented) return;
    event.preventDefault();
    const address = link.getAttribute('href')?.trim() ?? '';
    if (event.type !== 'click' || !address.startsWith('#')) return;
    const name = CSS.escape(address.slice(1));
    findAll(frame, name ? `[id="${name}"], [name="${name}"]` : 'html')[0]?.scrollIntoView();
  };
  frame.contentWindow!.addEventListener('click', follow);
  frame.contentWindow!.addEventListener('auxclick', follow);
}

/** Dropped on the mail, a file would take the place of the whole page. */
function refuseFiles(frame: HTMLIFrameElement): void {
  const refuse = (event: DragEvent): void => {
    if (!event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  frame.contentWindow!.addEventListener('dragover', refuse);
  frame.contentWindow!.addEventListener('drop', refuse);
}
