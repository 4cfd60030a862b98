// Files that are dragged onto the composer, or pasted into its text.

import { toast } from '#page/drawing/toast.ts';
import { bringsWords, filesDropped } from '#page/files/dropped-files.ts';
import { $ } from '../dom.ts';
import { shownMessage } from '../message.ts';
import { placeAt } from '../pictures/picture-box.ts';
import { partAround, rememberComposeSelection, selectRange } from '../text/editor.ts';
import { giveFiles, insertComposeFiles } from './attachments.ts';
import { isCardDragged } from './cards.ts';

const carriesFiles = ({ dataTransfer }: DragEvent): boolean => !!dataTransfer?.types.includes('Files');
const showTint = (isShown: boolean): void => void document.querySelector('.compose-document')!.classList.toggle('is-file-drop', isShown);

/** Words that are dragged are the browser's own business. */
export function handleComposeAttachmentDragOver(event: DragEvent): void {
  if (!carriesFiles(event)) return;
  event.preventDefault();
  event.dataTransfer!.dropEffect = 'copy';
  showTint(true);
}

export function handleComposeAttachmentDragLeave({ relatedTarget }: DragEvent): void {
  if (!$('#composeDialog').contains(relatedTarget as Node | null)) showTint(false);
}

/** Takes files wherever they are dropped on the composer: left to the browser, they would take the place of the page. */
export async function handleComposeAttachmentDrop(event: DragEvent): Promise<void> {
  showTint(false);
  // A card that misses the others is no text.
  if (isCardDragged()) event.preventDefault();
  if (!carriesFiles(event)) return;
  event.preventDefault();
  const { target, clientX, clientY } = event;
  const part = partAround(target as Node);
  if (part) placeComposeCaretAt(part, clientX, clientY);
  const files = filesDropped(event.dataTransfer!);
  await giveFiles(shownMessage(), () => files, !!part).catch(() => toast('What was dropped could not be read.', 'error'));
}

/** Makes the point of a drop the place where somebody writes. */
function placeComposeCaretAt(part: HTMLElement, x: number, y: number): void {
  const place = placeAt(x, y);
  if (place && part.contains(place.startContainer)) selectRange(place);
}

export async function onPaste(event: ClipboardEvent): Promise<void> {
  const data = event.clipboardData;
  const files = [...(data?.files ?? [])];
  if (files.length === 0 || bringsWords(data!)) return;
  event.preventDefault();
  rememberComposeSelection();
  await insertComposeFiles(files, true);
}
