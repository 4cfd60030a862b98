// The files of a message that is more than pictures.
import { withoutTurns } from '#page/drawing/format.ts';
import { whenBroken } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { chatPlace } from '../place.ts';
import { showDocument } from '../popup/document-popup.ts';
import { showVideo } from '../popup/video-popup.ts';
import { isPicture, mediaAddress } from '../rules/message-text.ts';
import type { ChatAttachment, ChatMessage } from '../rules/records.ts';
import { albumOf, fileAddress } from './album.ts';
import { holdPlace } from './natural-size.ts';
import { whileReading } from './reading-place.ts';
import { voiceNode } from './voice-player.ts';

export function filesOf(message: ChatMessage): HTMLElement {
  const attachments = message.attachments ?? [];
  const others = attachments.map((attachment, index) => !isPicture(attachment) && fileNode(message, attachment, index));
  const album = attachments.some(isPicture) && albumOf([message]);
  return h('div', { class: 'message-attachments' }, album, others);
}

function fileNode(message: ChatMessage, sent: ChatAttachment, index: number): HTMLElement {
  const attachment = { ...sent, name: withoutTurns(sent.name) };
  const { name, contentType, voice } = attachment;
  const address = fileAddress(message, attachment, index);
  if (voice) return voiceNode(address, attachment);
  if (contentType.startsWith('video/')) return filmOf(address, attachment);
  if (contentType.startsWith('audio/')) return soundOf(address, attachment);

  const isPdf = contentType === 'application/pdf';
  const link = linkTo(address, contentType);
  if (isPdf)
    link.addEventListener('click', (event) => {
      event.preventDefault();
      event.stopPropagation();
      showDocument(address, name);
    });
  else Object.assign(link, { download: name, target: '_blank', rel: 'noopener' });
  if (attachment.media && !isPacked(contentType) && contentType !== 'application/octet-stream')
    showFirstPage(link, mediaAddress(message, index, chatPlace(), '/page'), isPdf);
  link.append(h('span', {}, name));
  return link;
}

const linkTo = (address: string, contentType: string): HTMLAnchorElement =>
  h('a', { class: 'chat-file', href: address }, h('span', { class: 'chat-tile' }, icon(symbolOf(contentType))));

/** Whatever this browser can't play can be saved, for a program that can. */
function orSave(node: HTMLElement, media: HTMLMediaElement, address: string, { name, contentType }: ChatAttachment): HTMLElement {
  const failed = (): void => {
    const link = linkTo(address, contentType);
    Object.assign(link, { download: name, target: '_blank', rel: 'noopener' });
    link.append(h('span', {}, name));
    whileReading(() => {
      node.replaceWith(link);
      // Its bubble made room for a film.
      const bubble = link.closest('.is-media-message');
      if (!bubble?.querySelector('.chat-picture, .chat-video')) bubble?.classList.remove('is-media-message');
    });
  };
  whenBroken(media, failed);
  return node;
}

function soundOf(address: string, attachment: ChatAttachment): HTMLElement {
  const sound = h('audio', { src: address, controls: true, preload: 'none' });
  return orSave(h('div', { class: 'chat-file is-sound' }, sound, h('span', {}, attachment.name)), sound, address, attachment);
}

/** A document shows its first page once there is a picture of it. A PDF holds the place for it from the start. */
function showFirstPage(link: HTMLElement, address: string, isExpected: boolean): void {
  link.classList.add('chat-document');
  link.classList.toggle('has-page', isExpected);
  const page = h('img', { src: address, alt: '', loading: 'lazy' });
  const show = (hasPage: boolean): void => {
    if (link.classList.contains('has-page') === hasPage) return;
    whileReading(() => {
      link.classList.toggle('has-page', hasPage);
      link.closest('.is-bare-message')?.classList.toggle('is-file-message', !hasPage);
    });
  };
  page.addEventListener('load', () => show(true));
  if (isExpected) whenBroken(page, () => show(false));
  else page.addEventListener('error', () => show(false));
  link.prepend(page);
}

function symbolOf(contentType: string) {
  if (contentType === 'application/pdf' || contentType.startsWith('text/')) return 'i-file-text';
  return isPacked(contentType) ? 'i-file-archive' : 'i-file';
}

/** Packed files have no first page. */
const isPacked = (contentType: string): boolean => /zip|compressed|tar/.test(contentType);

/** A film stands as its first picture, and plays in a window of its own. */
function filmOf(address: string, attachment: ChatAttachment): HTMLElement {
  const { name } = attachment;
  const film = h('video', { muted: true, preload: 'metadata', playsinline: true });
  const open = (event: Event): void => {
    event.stopPropagation();
    showVideo(address, name);
  };
  const tile = h('button', { class: 'chat-video', type: 'button', 'aria-label': `Play ${name}`, onclick: open }, film, icon('i-play'));
  holdPlace(tile, film, address);
  // Without a time some browsers show no picture.
  film.src = address.startsWith('data:') ? address : `${address}#t=0.1`;
  return orSave(tile, film, address, attachment);
}
