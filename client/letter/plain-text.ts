// What is pasted or dropped into a letter comes in as words alone, so that no other program's looks get into it.
import { letterPageBodies } from './pages.ts';
import { LETTER_TEXT_LIMIT } from './rules/formats.ts';
import { activeLetterPageBody, restoreLetterSelection } from './selection.ts';

const carriesFiles = (transfer: DataTransfer | null): boolean => !!transfer?.types.includes('Files');

export function pastePlainLetterText(event: ClipboardEvent): void {
  if (carriesFiles(event.clipboardData)) event.preventDefault();
  else insertPlainLetterText(event, event.clipboardData);
}

/** Dropped files are the window's to place. */
export function dropPlainLetterText(event: DragEvent): void {
  if (!carriesFiles(event.dataTransfer)) insertPlainLetterText(event, event.dataTransfer);
}

/** Puts the words where somebody writes, as many as the letter has room for. */
export function insertPlainLetterText(event: Event, transfer: DataTransfer | null): void {
  event.preventDefault();
  const written = letterPageBodies().reduce((sum, body) => sum + body.textContent!.length, 0);
  const text = (transfer?.getData('text/plain') ?? '').slice(0, Math.max(0, LETTER_TEXT_LIMIT - written));
  if (!text) return;
  activeLetterPageBody().focus({ preventScroll: true });
  restoreLetterSelection();
  document.execCommand('insertText', false, text);
}
