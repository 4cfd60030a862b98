// The letter itself, loaded with its first use: its controls come to life here.
import './letter.css';
import { addToPage } from '#page/add-to-page.ts';
import { click } from '#page/wiring.ts';
import { unfinished } from '#windows/unfinished.ts';
import { $ } from './dom.ts';
import { downloadLetterPdf, openLetterPdfDialog, revokeLetterPdf } from './drawing/letter-pdf.ts';
import { discardLetterDraft, saveLetterDraft } from './kept/drafts.ts';
import { isAtRisk, keepLetterSoon, keepWrittenLetter } from './kept/kept-letters.ts';
import { beginNewLetter, openLetterList } from './kept/letter-list.ts';
import { bindLetterDialogDrag } from './letter-windows.ts';
import { setLetterActionStatus } from './status.ts';
import { formatLetter } from './writing/formatting.ts';
import './writing/writing-controls.ts';

export { openReceivedAttachmentInLetterCreator } from './kept/received-pdf.ts';
export { openLetterCreator, openLetterGallery } from './workspace.ts';

const FORMATS: Record<string, string> = { b: 'bold', i: 'italic', u: 'underline' };

/** Not every browser has these keys in a page. */
function formatByKey(event: KeyboardEvent): void {
  const command = FORMATS[event.key.toLowerCase()];
  if (!command || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  formatLetter(command);
}

addToPage({
  controls: [
    click('#letterCreatorClose', () => $('#letterCreatorDialog').close()),
    { control: '#letterCreatorDialog', event: 'close', action: keepWrittenLetter },
    // What was saved or restored is no longer what stands there.
    { control: '#letterCreatorDialog', event: 'input', action: () => $('#letterAiStatus').matches('.error') || setLetterActionStatus('') },
    { control: '#letterDocumentName', event: 'input', action: keepLetterSoon },
    click('#letterSaveDraft', saveLetterDraft),
    // Whoever saves in the middle of a sentence goes on writing.
    { control: '#letterSaveDraft', event: 'mousedown', action: (event) => event.preventDefault() },
    { control: '.letter-canvas', event: 'keydown', action: (event) => formatByKey(event as KeyboardEvent) },
    click('#letterKeptOpen', openLetterList),
    click('#letterKeptClose', () => $('#letterKeptDialog').close()),
    click('#letterNew', beginNewLetter),
    click('#letterDeleteDraft', discardLetterDraft),
    click('#letterPrint', openLetterPdfDialog),
    click('#letterPdfDownload', downloadLetterPdf),
    click('#letterPdfClose', () => $('#letterPdfDialog').close()),
    { control: '#letterPdfDialog', event: 'close', action: revokeLetterPdf },
  ],
});
bindLetterDialogDrag();
unfinished({ keep: keepWrittenLetter, isAtRisk });
