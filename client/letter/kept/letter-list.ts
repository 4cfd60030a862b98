// The other letters that this device keeps, to go on with one of them or to begin a new one.
import { formatDate } from '#page/drawing/format.ts';
import { listState } from '#page/drawing/list-state.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';
import { beginLetterPages, requireLetterMailbox } from '../mailbox.ts';
import { letterProfile } from '../owner.ts';
import { updateLetterFooterMeta } from '../pages/footer.ts';
import { UNNAMED } from '../rules/document-name.ts';
import type { KeptLetter } from '../rules/records.ts';
import { resetLetterHistory } from '../writing/history.ts';
import { goOnInText } from '../writing/selection.ts';
import { beginLetter, showKeptLetter } from './drafts.ts';
import { keepWrittenLetter, keptLetters, letterPlace, removeLetter } from './kept-letters.ts';
import { claimLetter } from './one-window.ts';
import { dropDocument } from './received-documents.ts';
import { documentOf, openReceivedAttachmentInLetterCreator } from './received-pdf.ts';

export function openLetterList(): void {
  if (!requireLetterMailbox('see your letters')) return;
  keepWrittenLetter();
  drawLetters();
  openFloatingWindow($('#letterKeptDialog'));
}

/** A letter without a name of its own is known by its first words. */
function nameOf({ draft }: KeptLetter): string {
  const { documentName, pages } = draft;
  if (documentName && documentName !== UNNAMED) return documentName;
  const page = document.createElement('template');
  page.innerHTML = pages[0] ?? '';
  const lines = [...page.content.children].filter((line) => !(line as HTMLElement).dataset.letterDateLine);
  const words = lines.map(({ textContent }) => textContent!.replace(/^Reference\s/, '').trim()).find(Boolean);
  return words?.slice(0, 100) || UNNAMED;
}

function drawLetters(): void {
  const others = keptLetters(letterProfile()).filter(({ place }) => place !== letterPlace());
  const rows = others.map((letter) =>
    h(
      'div',
      { 'data-key': letter.place || 'first' },
      h(
        'button',
        { class: 'row', type: 'button', onclick: () => void goOnWith(letter) },
        icon('i-file-text'),
        h('span', { class: 'title' }, nameOf(letter)),
        h('span', { class: 'detail' }, formatDate(letter.draft.savedAt, true)),
      ),
      h(
        'button',
        { class: 'icon-button', type: 'button', 'aria-label': `Delete ${nameOf(letter)}`, onclick: () => remove(letter) },
        icon('i-trash-2'),
      ),
    ),
  );
  fill($('#letterKeptList'), rows.length > 0 ? rows : listState('No other letters', 'What you write is kept here by itself.', 'i-files'));
}

function remove(letter: KeptLetter): void {
  if (!confirm(`Delete “${nameOf(letter)}”? This cannot be undone.`)) return;
  removeLetter(letterProfile(), letter.place);
  if (letter.draft.received) void dropDocument(documentOf(letter.draft.received));
  drawLetters();
}

async function goOnWith(letter: KeptLetter): Promise<void> {
  $('#letterKeptDialog').close();
  const { received } = letter.draft;
  if (received) {
    await openReceivedAttachmentInLetterCreator(received, undefined, letter.place);
    return;
  }
  beginLetterPages();
  showKeptLetter(letter);
  goOnInText();
  claimLetter();
  updateLetterFooterMeta();
  resetLetterHistory();
}

export function beginNewLetter(): void {
  $('#letterKeptDialog').close();
  beginLetter();
  claimLetter();
}
