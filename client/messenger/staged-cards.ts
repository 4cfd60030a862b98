// The cards of files that wait for the next message or are on their way.

import { base64Blob } from '#page/file-data.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { openTarget } from './place.ts';
import type { StagedFile } from './services.ts';
import { state } from './state.ts';

const keys = new WeakMap<StagedFile, string>();

function keyOf(file: StagedFile): string {
  const key = keys.get(file) ?? crypto.randomUUID();
  keys.set(file, key);
  return key;
}

/** Shows the files of the open conversation; those of others wait there. */
export function drawStagedFiles(): void {
  const target = openTarget();
  const shown = state.messageAttachments.filter(({ sentTo = target }) => sentTo === target);
  drawList($('#teamMessageAttachmentList'), shown, { key: keyOf, mark: ({ isLeaving }) => String(!!isLeaving), draw: card });
}

function card(file: StagedFile): HTMLElement {
  const { name, size, type, isLeaving } = file;
  const remove = () => {
    state.messageAttachments = state.messageAttachments.filter((other) => other !== file);
    drawStagedFiles();
  };
  return h(
    'div',
    { class: `compose-attachment-card${isLeaving ? ' is-leaving' : ''}` },
    type.startsWith('image/') ? preview(file) : icon('i-file'),
    h('b', {}, name),
    h('small', {}, isLeaving ? 'Sending…' : `${Math.max(1, Math.ceil(size / 1024))} KB`),
    !isLeaving && h('button', { class: 'icon-button', type: 'button', 'aria-label': `Remove ${name}`, onclick: remove }, icon('i-x')),
  );
}

function preview({ file, contentBase64 = '', type }: StagedFile): HTMLElement {
  const address = URL.createObjectURL(file ?? base64Blob({ contentBase64, type }));
  const release = () => URL.revokeObjectURL(address);
  return h('img', { src: address, alt: '', onload: release, onerror: release });
}
