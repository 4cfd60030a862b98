// The cards of files that wait for the next message or are on their way.

import { attachmentCard } from '#page/files/attachment-card.ts';
import { revokeAttachmentPreviews } from '#page/files/file-data.ts';
import { drawList } from '#ui/draw-list.ts';
import { $ } from '../dom.ts';
import { chatKey } from '../place.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { dropFiles } from './staged-files.ts';

let known: readonly StagedFile[] = [];

/** Shows the files of the open conversation; those of others wait there. */
export function drawStagedFiles(): void {
  revokeAttachmentPreviews(known.filter((file) => !state.messageAttachments.includes(file)));
  known = state.messageAttachments;
  const chat = chatKey(state.messageTarget);
  const shown = known.filter((file) => file.chat === chat);
  drawList($('#teamMessageAttachmentList'), shown, { key: ({ id }) => id, mark: ({ isLeaving }) => String(!!isLeaving), draw: card });
}

function card(file: StagedFile): HTMLElement {
  const drawn = attachmentCard(file, {
    remove() {
      dropFiles([file]);
      drawStagedFiles();
    },
  });
  if (!file.isLeaving) return drawn;
  drawn.classList.add('is-leaving');
  // It opens no viewer any more, and cannot be taken back.
  drawn.inert = true;
  drawn.querySelector('.compose-attachment-remove')!.remove();
  drawn.querySelector('.compose-attachment-name')!.lastChild!.replaceWith(' · Sending…');
  return drawn;
}
