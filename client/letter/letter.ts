// The letter itself, loaded with its first use: its controls come to life here.
import './letter.css';
import { addToPage } from '#page/add-to-page.ts';
import { quietLine } from '#page/waiting/quiet-line.ts';
import { click } from '#page/wiring.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
import { $ } from './dom.ts';
import { discardLetterDraft } from './kept/drafts.ts';
import { isAtRisk, keepWrittenLetter, tidyKeptPictures } from './kept/kept-letters.ts';
import { beginNewLetter, openLetterList } from './kept/letter-list.ts';
import { bindLetterDialogDrag, bindLetterGalleryDrag } from './letter-windows.ts';
import './assistant/assistant-controls.ts';
import './pictures/picture-controls.ts';
import { pickerControls } from './recipient/picker.ts';
import { invalidateLetterCertification } from './revision.ts';
import { setLetterActionStatus } from './status.ts';
import { addLetterTemplate } from './templates/gallery.ts';
import { saveLetterAsTemplate } from './templates/save-template.ts';
import { changeLetterTemplate, letterClosed, openLetterCreator } from './workspace.ts';
import { formatLetter } from './writing/formatting.ts';
import { goOnInText, writeOn } from './writing/selection.ts';
import './sending/sending-controls.ts';
import './writing/writing-controls.ts';

export { submitLetterIxoMessage } from './assistant/conversation.ts';
export { openReceivedAttachmentInLetterCreator } from './kept/received-pdf.ts';
export { pickDoroVarezLogo } from './pictures/asset-picker.ts';
export { takeRecipient } from './recipient/take-recipient.ts';
export { openLetterCreator, openLetterGallery } from './workspace.ts';
export { letterStep, wholeParagraph } from './writing/reworded.ts';

const FORMATS: Record<string, string> = { b: 'bold', i: 'italic', u: 'underline' };

/** Not every browser has these keys in a page. */
function formatByKey(event: KeyboardEvent): void {
  const command = FORMATS[event.key.toLowerCase()];
  if (!command || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  formatLetter(command);
}

/** On a small screen a panel is a sheet, which what it opens or changes would lie under. It may ask for words first. */
function leaveSheet(panel: HTMLElement): void {
  if (!panel.querySelector('textarea:focus') && panel.matches(':popover-open')) panel.hidePopover();
}

/**
 * A sheet covers the letter. That of "Insert" begins with a field for words; the other gives way to them. While Z.U.N.T writes a letter, words in
 * it would end his work.
 */
function goOnWithLetters(from: Element): void {
  if ($('#letterMore').matches(':popover-open') || from === $('#letterAiRun')) $('#letterAiInstruction').focus();
  else {
    $('#letterAbout').hidePopover();
    writeOn();
  }
}

addToPage({
  controls: [
    click('#letterCreatorClose', () => $('#letterCreatorDialog').close()),
    {
      control: '#letterCreatorDialog',
      event: 'close',
      action() {
        letterClosed();
        keepWrittenLetter();
      },
    },
    // What was saved or restored is no longer what stands there; what is still under way is.
    {
      control: '#letterCreatorDialog',
      event: 'input',
      action: () => $('#letterAiStatus').matches('.error, .working') || setLetterActionStatus(''),
    },
    { control: '#letterDocumentName', event: 'input', action: invalidateLetterCertification },
    {
      control: '#letterDocumentName',
      event: 'keydown',
      action(event) {
        const { key, isComposing } = event as KeyboardEvent;
        if (key !== 'Enter' || isComposing) return;
        event.preventDefault();
        writeOn();
      },
    },
    // Whoever saves in the middle of a sentence goes on writing.
    { control: '#letterSaveDraft', event: 'mousedown', action: (event) => event.preventDefault() },
    // Also whoever looks at the PDF and closes it: the next blank would open it again.
    ...(['#letterPrint', '#letterCertification', '#letterZoomIn', '#letterZoomOut'] as const).map((control) => ({
      control,
      event: 'mousedown',
      action: (event: Event) => matchMedia('(pointer: coarse)').matches || event.preventDefault(),
    })),
    { control: '.letter-canvas', event: 'keydown', action: (event) => formatByKey(event as KeyboardEvent) },
    click('#letterKeptOpen', openLetterList),
    click('#letterKeptClose', () => $('#letterKeptDialog').close()),
    click('#letterNew', beginNewLetter),
    ...pickerControls,
    click('#letterChangeTemplate', changeLetterTemplate),
    click('#letterSaveTemplate', saveLetterAsTemplate),
    click('#letterGalleryClose', () => $('#letterGalleryDialog').close()),
    click('#letterGalleryGoOn', () => {
      $('#letterGalleryDialog').close();
      openLetterCreator();
    }),
    {
      control: '#letterGalleryTemplateUpload',
      event: 'change',
      action(_, chooser) {
        const { files } = chooser as HTMLInputElement;
        const file = files?.[0];
        (chooser as HTMLInputElement).value = '';
        return addLetterTemplate(file);
      },
    },
    {
      control: '.letter-panel',
      event: 'click',
      action(event, panel) {
        // What is done at once has drawn its button anew by now.
        const path = event.composedPath().filter((one) => one instanceof Element);
        const pressed = path.find((one) => one.matches('button, input[type="file"]'));
        if (pressed && !pressed.matches('[aria-haspopup="listbox"]')) leaveSheet(panel);
      },
    },
    { control: '.letter-panel', event: 'change', action: ({ target }, panel) => target instanceof HTMLSelectElement && leaveSheet(panel) },
    click('#letterDeleteDraft', discardLetterDraft),
  ],
});
writeOnWithLetters(
  $('#letterCreatorDialog'),
  'select, [popover]:popover-open, .letter-placed-asset, #letterContactPicker',
  goOnWithLetters,
);
// The button that opened its window also leads back to it.
document.addEventListener('zunt:asked-again', goOnInText);
bindLetterDialogDrag();
bindLetterGalleryDrag();
unfinished({ keep: keepWrittenLetter, isAtRisk });
void quietLine()
  .then(tidyKeptPictures)
  .catch(() => {});
