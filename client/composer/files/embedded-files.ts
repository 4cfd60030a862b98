// PDFs and films that stand in the text as a picture and travel as files. The picture carries the file's mark: as long as it stands in
// the text, the file goes with the message.
import { $ } from '../dom.ts';
import type { ComposeMessage } from '../message.ts';
import type { ComposeAttachment } from '../rules/records.ts';

/** Files whose picture has left the text. It can come back: taking something out can be taken back. */
const aside = new WeakMap<ComposeMessage, readonly ComposeAttachment[]>();

/** Brings the files of a message in line with the pictures in its text. */
export function reconcileEmbeddedAttachments(message: ComposeMessage): void {
  const shown = new Set(
    [...$('#composeBodyEditor').querySelectorAll<HTMLElement>('[data-attachment-id]')].map(({ dataset }) => dataset.attachmentId),
  );
  const waiting = aside.get(message) ?? [];
  const stays = ({ embedded }: ComposeAttachment): boolean => !embedded || shown.has(embedded);
  const back = waiting.filter(stays);
  if (back.length === 0 && message.attachments.every(stays)) return;
  const gone = message.attachments.filter((item) => !stays(item));
  aside.set(message, [...waiting.filter((item) => !stays(item)), ...gone]);
  message.attachments = [...message.attachments.filter(stays), ...back];
}

/**
 * Copied from another message, the picture of a file comes without it, and what is left is a picture. Gives the names of the files that are
 * missing.
 */
export function letGoOfForeignFiles(message: ComposeMessage): string[] {
  const own = new Set([...message.attachments, ...(aside.get(message) ?? [])].map(({ embedded }) => embedded));
  const boxes = [...$('#composeBodyEditor').querySelectorAll<HTMLElement>('[data-attachment-id]')];
  return boxes
    .filter(({ dataset }) => !own.has(dataset.attachmentId))
    .map((box) => {
      const { title } = box;
      box.classList.remove('compose-embedded-file');
      for (const mark of ['data-attachment-id', 'data-embed-kind', 'title']) box.removeAttribute(mark);
      return title;
    });
}
