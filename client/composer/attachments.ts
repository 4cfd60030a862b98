// The files that travel with a message.
import { fileBase64 } from '#page/file-data.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { type ComposeMessage, isShown, noteEdit, shownMessage } from './message.ts';
import { composeNotice } from './notice.ts';
import { exceedsLimits, TOO_MANY_FILES } from './rules/attachment-limits.ts';
import type { ComposeAttachment } from './rules/records.ts';

/** Takes files into the message that the composer shows now. `_intoText`: pictures go to where somebody writes. */
export async function insertComposeFiles(files: readonly File[], _intoText: boolean): Promise<void> {
  const message = shownMessage();
  if (message) await stageComposeAttachments(message, files);
}

/** Takes the files that were dropped or pasted; anything else is the browser's own. */
export function takeDroppedFiles(event: DragEvent | ClipboardEvent): unknown {
  const files = [...((event instanceof DragEvent ? event.dataTransfer : event.clipboardData)?.files ?? [])];
  if (files.length === 0) return;
  event.preventDefault();
  return insertComposeFiles(files, true);
}

async function stageComposeAttachments(message: ComposeMessage, files: readonly File[]): Promise<void> {
  const plain = message.attachments.filter(({ embedded }) => !embedded);
  if (exceedsLimits([...plain, ...files])) return composeNotice(TOO_MANY_FILES, true);
  const items: ComposeAttachment[] = [];
  // One after the other: while it is read, a file stands in memory twice.
  for (const file of files) items.push({ name: file.name, contentBase64: await fileBase64(file), size: file.size, type: file.type });
  message.attachments = [...message.attachments, ...items];
  message.edits += 1;
  renderComposeAttachmentList(message);
}

const keys = new WeakMap<ComposeAttachment, string>();
let lastKey = 0;
function keyOf(item: ComposeAttachment): string {
  const key = keys.get(item) ?? String(++lastKey);
  keys.set(item, key);
  return key;
}

/** Shows a card for each file that does not stand in the text. */
export function renderComposeAttachmentList(message: ComposeMessage | undefined): void {
  if (message && !isShown(message)) return;
  drawList($('#composeAttachmentList'), message?.attachments.filter(({ embedded }) => !embedded) ?? [], {
    key: keyOf,
    mark: () => '',
    draw: (item) => card(item, message!),
  });
}

function card(item: ComposeAttachment, message: ComposeMessage): HTMLElement {
  const remove = (): void => {
    message.attachments = message.attachments.filter((one) => one !== item);
    noteEdit();
    renderComposeAttachmentList(message);
  };
  return h(
    'div',
    { class: 'compose-attachment-card' },
    icon('i-file-text'),
    h('span', {}, h('strong', {}, item.name), ` · ${Math.max(1, Math.ceil(item.size / 1024))} KB`),
    h('button', { class: 'icon-button', type: 'button', 'aria-label': `Remove ${item.name}`, onclick: remove }, icon('i-x')),
  );
}
