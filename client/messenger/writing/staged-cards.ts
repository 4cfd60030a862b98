// The cards of files that wait for the next message or are on their way.

import { attachmentCard } from '#page/attachment-card.ts';
import { revokeAttachmentPreviews } from '#page/file-data.ts';
import { newId } from '#page/rules/new-id.ts';
import { drawList } from '#ui/draw-list.ts';
import { $ } from '../dom.ts';
import { openTarget } from '../place.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';

const keys = new WeakMap<StagedFile, string>();

function keyOf(file: StagedFile): string {
  const key = keys.get(file) ?? newId();
  keys.set(file, key);
  return key;
}

let waiting: readonly StagedFile[] = [];

/** Shows the files of the open conversation; those of others wait there. */
export function drawStagedFiles(): void {
  revokeAttachmentPreviews(waiting.filter((file) => !state.messageAttachments.includes(file)));
  waiting = state.messageAttachments;
  const target = openTarget();
  const shown = state.messageAttachments.filter(({ sentTo = target }) => sentTo === target);
  drawList($('#teamMessageAttachmentList'), shown, { key: keyOf, mark: ({ isLeaving }) => String(!!isLeaving), draw: card });
}

function card(file: StagedFile): HTMLElement {
  const drawn = attachmentCard(file, {
    remove() {
      state.messageAttachments = state.messageAttachments.filter((other) => other !== file);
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
