// What a received message's own document offers: its web links, and pictures that stand for attached files.
import { findOutside } from '#page/drawing/outside-document.ts';
import { bindMailWebLinks } from './mail-links.ts';
import { openAttachmentViewer } from './received-viewer.ts';
import type { ReceivedAttachment } from './rules/attachment-url.ts';
import { filesShownInside, type TextPicture } from './rules/shown-inside.ts';

interface DocumentPicture extends TextPicture {
  element: HTMLImageElement;
}

/** The pictures of a document that have a source, with what they say of the file they stand for. */
export function picturesOf(document: Document): DocumentPicture[] {
  return findOutside<HTMLImageElement>(document, 'img[src]').map((element) => ({
    element,
    marker: element.dataset.zuntAttachment,
    alternative: element.alt,
  }));
}

export function bindInlineAttachments(document: Document, attachments: readonly ReceivedAttachment[]): void {
  bindMailWebLinks(document);
  for (const [item, { element }] of filesShownInside(attachments, picturesOf(document))) {
    element.style.cursor = 'pointer';
    element.tabIndex = 0;
    element.setAttribute('role', 'button');
    element.setAttribute('aria-label', `Open ${item.name}`);
    const open = (event: Event): void => {
      event.preventDefault();
      openAttachmentViewer(item);
    };
    element.addEventListener('click', open);
    element.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' || event.key === ' ') open(event);
    });
  }
}
