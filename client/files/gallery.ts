// Cards for what a message carries beside its text.

import type { MailMessage } from '#mail/services.ts';
import { orStandIn, whenBroken } from '#page/files/second-try.ts';
import { drawScaled, scaleTo } from '#page/files/smaller-picture.ts';
import { quietLine } from '#page/waiting/quiet-line.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { picturesOf } from './inline-attachments.ts';
import { closePdf, renderRemotePdf } from './pdf.ts';
import { receivedAttachments } from './received-attachments.ts';
import { openAttachmentViewer } from './received-viewer.ts';
import { attachmentType, readableSize } from './rules/attachment-kind.ts';
import { attachmentUrl, firstPageUrl, type ReceivedAttachment } from './rules/attachment-url.ts';
import { filesShownInside } from './rules/shown-inside.ts';
import { state } from './state.ts';
import './attachments.css';

export function renderAttachments(message: MailMessage): void {
  const items = receivedAttachments(message.attachments, message, state.profile);
  const isMarkup = message.body?.contentType?.toLowerCase() === 'html';
  const inside =
    isMarkup && items.length > 0
      ? filesShownInside(items, picturesOf(new DOMParser().parseFromString(message.body.content, 'text/html')))
      : new Map();
  // Pictures of the text itself are seen there.
  const cards = items.filter((item) => !item.isInline && !inside.has(item)).map(previewCard);
  const list = $('#attachmentList');
  for (const page of list.querySelectorAll<HTMLElement>('.mail-preview-pdf')) closePdf(page);
  list.hidden = cards.length === 0;
  list.replaceChildren(...(cards.length > 0 ? [h('div', { class: 'mail-attachment-previews' }, cards)] : []));
}

function previewCard(item: ReceivedAttachment): HTMLElement {
  const name = item.name || 'Attachment';
  return h(
    'button',
    {
      class: 'mail-attachment-preview',
      type: 'button',
      title: item.name ? `Open ${item.name}` : 'Open attachment',
      onclick: () => openAttachmentViewer(item),
    },
    cardFace(item),
    h('span', { class: 'mail-preview-caption' }, h('strong', {}, name), h('small', {}, readableSize(item.size))),
  );
}

function cardFace(item: ReceivedAttachment): HTMLElement[] {
  const type = attachmentType(item);
  const address = attachmentUrl(item, true);
  if (/^image\/(gif|jpeg|png|webp)$/.test(type)) {
    const picture = h('img', { class: 'mail-preview-image', src: address, loading: 'lazy', alt: item.name || 'Image attachment' });
    return [orStandIn(picture, genericFace(item))];
  }
  if (type === 'application/pdf') {
    const page = h('span', { class: 'mail-preview-pdf', role: 'img', 'aria-label': `PDF preview: ${item.name || 'document'}` });
    // The page draws it where the server can't: the renderer is larger than all that came before it, and nobody waits for a thumbnail.
    const drawHere = async (): Promise<void> => {
      page.replaceChildren();
      await quietLine();
      if (page.isConnected) await renderRemotePdf(address, page);
    };
    const drawn = h('img', { src: firstPageUrl(item), loading: 'lazy', alt: '' });
    whenBroken(drawn, () => whenSeen(page, drawHere));
    page.append(drawn);
    return [page, h('span', { class: 'mail-preview-badge' }, 'PDF')];
  }
  if (type.startsWith('video/')) {
    const video = h('video', { class: 'mail-preview-video', src: address, muted: true, preload: 'metadata' });
    whenBroken(video, () => video.replaceWith(genericFace(item)));
    captureVideoPosterFrame(video);
    return [video, h('span', { class: 'mail-preview-badge' }, 'VIDEO')];
  }
  return [genericFace(item)];
}

/** For what has no preview, or turns out to be something else. */
const genericFace = ({ name }: ReceivedAttachment): HTMLElement =>
  h('span', { class: 'mail-preview-generic' }, icon('i-file'), h('strong', {}, (name?.split('.').at(-1) || 'file').toUpperCase()));

/** A PDF is fetched and drawn when its card comes into sight. */
function whenSeen(element: HTMLElement, show: () => unknown): void {
  const seeing = new IntersectionObserver((entries) => {
    if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
    seeing.disconnect();
    void show();
  });
  seeing.observe(element);
}

const POSTER_SIZE = 640;

/** Gives a video the picture of an early moment instead of a black first frame. */
function captureVideoPosterFrame(video: HTMLVideoElement): void {
  let taken = false;
  const take = (): void => {
    if (taken) return;
    taken = true;
    const size = { width: video.videoWidth || 320, height: video.videoHeight || 240 };
    try {
      video.poster = drawScaled(video, size, scaleTo(POSTER_SIZE, size)).toDataURL('image/jpeg', 0.75);
    } catch {
      // The card does without.
    }
  };
  video.addEventListener('loadedmetadata', () => {
    try {
      video.currentTime = Math.min(0.3, (Number.isFinite(video.duration) && video.duration > 0 ? video.duration : 0.6) / 2);
    } catch {
      take();
    }
  });
  video.addEventListener('seeked', take, { once: true });
  video.addEventListener('loadeddata', take, { once: true });
}
