// The cards below the text: the files that do not stand in it, in the order in which they are sent.
import { attachmentCard } from '#page/files/attachment-card.ts';
import { revokeAttachmentPreviews } from '#page/files/file-data.ts';
import { drawList } from '#ui/draw-list.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown, noteEdit } from '../message.ts';
import { insertComposeImage } from '../pictures/pictures.ts';
import { moved } from '../rules/file-order.ts';
import type { ComposeAttachment } from '../rules/records.ts';

const keys = new WeakMap<ComposeAttachment, string>();
let lastKey = 0;
function keyOf(item: ComposeAttachment): string {
  const key = keys.get(item) ?? String(++lastKey);
  keys.set(item, key);
  return key;
}

let shown: readonly ComposeAttachment[] = [];

/** Shows a card for each file that does not stand in the text. */
export function renderComposeAttachmentList(message: ComposeMessage | undefined): void {
  if (message && !isShown(message)) return;
  const items = message?.attachments.filter(({ embedded }) => !embedded) ?? [];
  drawList($('#composeAttachmentList'), items, { key: keyOf, mark: () => '', draw: (item) => composeAttachmentCard(item, message!) });
  revokeAttachmentPreviews(shown.filter((item) => !items.includes(item)));
  shown = items;
}

function composeAttachmentCard(item: ComposeAttachment, message: ComposeMessage): HTMLElement {
  const change = (attachments: readonly ComposeAttachment[]): void => {
    if (attachments === message.attachments) return;
    message.attachments = attachments;
    noteEdit();
    renderComposeAttachmentList(message);
  };
  const card = attachmentCard(item, {
    remove: () => change(message.attachments.filter((one) => one !== item)),
    insert: () => void insertComposeImage(item),
  });
  const place = (): number => message.attachments.indexOf(item);
  card.draggable = true;
  card.title = 'Open attachment. Drag to reorder; Alt+Left or Alt+Right also moves it.';
  card.addEventListener('dragstart', ({ dataTransfer }) => {
    dataTransfer!.effectAllowed = 'move';
    dataTransfer!.setData('text/plain', String(place()));
    card.classList.add('is-dragging');
  });
  card.addEventListener('dragend', () => card.classList.remove('is-dragging'));
  card.addEventListener('dragover', (event) => {
    if (!isCardDragged()) return;
    event.preventDefault();
    event.dataTransfer!.dropEffect = 'move';
  });
  card.addEventListener('drop', (event) => {
    if (!isCardDragged()) return;
    event.preventDefault();
    change(moved(message.attachments, Number(event.dataTransfer!.getData('text/plain')), place()));
  });
  card.addEventListener('keydown', (event) => {
    const step = event.altKey ? { ArrowLeft: -1, ArrowRight: 1 }[event.key] : undefined;
    if (!step) return;
    event.preventDefault();
    change(moved(message.attachments, place(), place() + step));
    card.querySelector('b')!.focus();
  });
  return card;
}

/** Files and words that are dragged over a card are none of its business. */
export const isCardDragged = (): boolean => !!$('#composeAttachmentList').querySelector('.is-dragging');
