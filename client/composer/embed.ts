// PDFs and films that stand in the text as a picture and travel as files.
import { $ } from './dom.ts';
import type { ComposeMessage } from './message.ts';

/** Files whose picture has left the text go with it. */
export function reconcileEmbeddedAttachments(message: ComposeMessage): void {
  const shown = new Set(
    [...$('#composeBodyEditor').querySelectorAll<HTMLElement>('[data-attachment-id]')].map(({ dataset }) => dataset.attachmentId),
  );
  const left = message.attachments.filter(({ embedded }) => !embedded || shown.has(embedded));
  if (left.length < message.attachments.length) message.attachments = left;
}
