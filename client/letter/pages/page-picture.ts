// A page of the letter as a picture in a mail.
import { drawScaled } from '#page/files/smaller-picture.ts';
import { h } from '#ui/h.ts';

const WIDEST = 1190;
const SHOWN_WIDTH = 600;
const QUALITY = 0.85;

/** A paragraph for the composer, which gives the picture its controls. With an id it stands for that attachment. */
export function letterPagePicture(page: HTMLCanvasElement, name: string, attachmentId = ''): HTMLParagraphElement {
  const copy = drawScaled(page, page, Math.min(1, WIDEST / page.width));
  const style = `width: ${SHOWN_WIDTH}px; max-width: 100%`;
  const box = h('span', { class: 'compose-inline-image' }, h('img', { src: copy.toDataURL('image/jpeg', QUALITY), alt: name, style }));
  if (attachmentId) {
    box.classList.add('compose-embedded-file');
    Object.assign(box.dataset, { attachmentId, embedKind: 'pdf' });
  }
  return h('p', {}, box);
}
