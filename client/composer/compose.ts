// The composer itself, loaded with its first use: its controls come to life here.
import './sending/autosave.ts';
import { addToPage } from '#page/add-to-page.ts';
import { openMessagesWindow } from '#page/own-windows/open.ts';
import { openWhatsApp } from '#page/own-windows/outside.ts';
import { sealsMail } from '#page/page-settings.ts';
import { writesIn } from '#page/people/person.ts';
import type { DraftAction } from '#page/rules/zunt-draft.ts';
import { state } from '#page/state.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { settleCaretInList } from '#ui/caret-in-list.ts';
import { isLetter } from '#ui/is-command.ts';
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
import { $ } from './dom.ts';
import { attachControls, installAttachMenu } from './files/attach-menu.ts';
import { cloudAttachControls } from './files/cloud-attach.ts';
import {
  handleComposeAttachmentDragLeave,
  handleComposeAttachmentDragOver,
  handleComposeAttachmentDrop,
  onPaste,
} from './files/dropped-files.ts';
import { noteEdit, shownMessage } from './message.ts';
import { composeNotice } from './notice.ts';
import { RECIPIENT_FIELDS, recipientFieldValue, toggleComposeCopies } from './people/recipients.ts';
import { renderComposeFromOptions, takeSenderChoice } from './people/sender.ts';
import { moveThroughSuggestions } from './people/suggestions.ts';
import {
  learnRecipients,
  leaveRecipients,
  onComposeRecipientInput,
  onComposeRecipientKeydown,
  onComposeRecipientPaste,
  suggest,
} from './people/typed-recipients.ts';
import { onTextKey } from './pictures/picture-beside.ts';
import { bindPicturePinch } from './pictures/picture-moves.ts';
import { bindPictureLayout, bindPictureSelection, pictureControls } from './pictures/picture-tools.ts';
import { selectComposeImage, selectedComposeImage } from './pictures/selected-picture.ts';
import { CANNOT_SEAL } from './rules/send-answer.ts';
import { backFromCompose, refreshList } from './sending/close.ts';
import { keepDraft, saveDraft, sayNotSaved } from './sending/drafts.ts';
import { sendCompose } from './sending/send.ts';
import { writtenMessage } from './sending/written.ts';
import { composeWithZunt, runQuickAction } from './text/assistant-draft.ts';
import {
  beginFirstLine,
  changed,
  composeEditableContainers,
  composeText,
  dropSwitchedOff,
  formatCompose,
  linkWords,
  onComposeBodyClick,
  rememberComposeSelection,
  rememberedSelection,
  returnToWriting,
} from './text/editor.ts';
import { beforePasted, tidyPasted } from './text/paste.ts';
import { renderComposeSignature } from './text/signature.ts';
import { undoAssistant } from './text/snapshot.ts';
import { followText, stepThroughText } from './text/text-history.ts';
import { installTextTools } from './text/tools.ts';
import { bindComposeWindow } from './window.ts';

export { composeWith, fillCompose, openCompose, openServerDraft } from './open.ts';
export { backFromCompose } from './sending/close.ts';
export { showSignatureAgain } from './text/signature.ts';
export { makeRoom } from './window.ts';

/** The button "Save draft". */
async function saveComposeDraft(): Promise<void> {
  const message = shownMessage();
  if (message?.sending !== 'no') return;
  if (!state.identity || !message.profile) return composeNotice('Sign in before saving a draft.', true);
  const written = writtenMessage(message);
  if (!written.hasContent && !message.draft) return;
  const saved = await saveDraft(message, written);
  if (shownMessage() !== message) return;
  if (saved.kept) composeNotice(saved.warning ?? 'Draft saved.', !!saved.warning);
  else sayNotSaved(saved);
  if (saved.kept) refreshList('drafts');
}

/** A message that changes its mailbox takes its draft along. */
async function onComposeSenderChange(): Promise<void> {
  const message = shownMessage();
  if (!message) return;
  const isOther = takeSenderChoice(message);
  noteEdit();
  if (!isOther) return;
  renderComposeSignature(message);
  void renderComposeFromOptions(message);
  void learnRecipients(message);
  const written = writtenMessage(message);
  if (message.draft && written.hasContent) await keepDraft(message, written);
}

// Words that are typed after a sender was chosen are none that choose another one.
afterChoice($('#composeMailboxSelect'), () => {
  if (!recipientFieldValue('composeTo', true)) $('#composeTo').focus();
  else if (rememberedSelection()) returnToWriting();
  // As by the Tab key, above a letter or a statement.
  else $('#composeBodyEditor').focus();
});

/** Its mailbox may have been taken from its writer, or another one given to them. */
export function showSenderAgain(): void {
  const message = shownMessage();
  if (message) void renderComposeFromOptions(message);
}

function tellWhetherSealed(): void {
  const isMissing = $('#composeEncrypted').checked && !sealsMail;
  composeNotice(isMissing ? CANNOT_SEAL : '', isMissing);
}

function insertLink(): void {
  const address = prompt('Enter an https:// link');
  if (address && /^https:\/\//i.test(address)) linkWords(address);
}

/** The message in one piece, for other ways to send it. */
function handOffText(): string {
  const subject = $('#composeSubject').value.trim();
  return [subject && `Subject: ${subject}`, composeText()].filter(Boolean).join('\n\n');
}

const KEYS: Record<string, string> = { b: 'bold', i: 'italic', u: 'underline' };

const UNDO = { z: 'back', y: 'again' } as const;

/** The text keeps its own steps: those of the browsers do not know what the tools did. */
function undoByKey(event: KeyboardEvent): void {
  const way = UNDO[event.key.toLowerCase() as keyof typeof UNDO];
  if (!way || !(event.ctrlKey || event.metaKey) || event.altKey || event.isComposing) return;
  event.preventDefault();
  takeStep(event.shiftKey ? 'again' : way);
}
function undoByMenu(event: InputEvent): void {
  if (!event.inputType.startsWith('history')) return;
  event.preventDefault();
  takeStep(event.inputType === 'historyUndo' ? 'back' : 'again');
}
function takeStep(way: 'back' | 'again'): void {
  if (!stepThroughText(way)) return;
  selectComposeImage(selectedComposeImage());
  changed();
}

/** Not every browser has these keys in a page. */
function formatByKey(event: KeyboardEvent): void {
  const command = KEYS[event.key.toLowerCase()];
  if (!command || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
  event.preventDefault();
  formatCompose(command);
}

async function closeOnCancel(event: Event): Promise<void> {
  event.preventDefault();
  await backFromCompose();
}

const recipientRows = RECIPIENT_FIELDS.flatMap((id): WiringRow[] => [
  { control: `#${id}`, event: 'focus', action: () => suggest(id) },
  { control: `#${id}`, event: 'input', action: (event) => onComposeRecipientInput(id, event as InputEvent) },
  { control: `#${id}`, event: 'compositionend', action: () => onComposeRecipientInput(id) },
  { control: `#${id}`, event: 'keydown', action: (event) => onComposeRecipientKeydown(event as KeyboardEvent) },
  { control: `#${id}`, event: 'paste', action: (event) => onComposeRecipientPaste(event as ClipboardEvent) },
  { control: `#${id}`, event: 'blur', action: () => leaveRecipients(id) },
  { control: `#${id}Suggestions`, event: 'focusout', action: () => leaveRecipients(id) },
  { control: `#${id}Suggestions`, event: 'keydown', action: (event) => moveThroughSuggestions(id, event as KeyboardEvent) },
]);

const rows: readonly WiringRow[] = [
  { control: '#composeForm', event: 'submit', action: (event) => event.preventDefault() },
  { control: '#composeDialog', event: 'cancel', action: closeOnCancel },
  // Every field and every tool tells of its change here.
  {
    control: '#composeDialog',
    event: 'input',
    action() {
      settleCaretInList();
      noteEdit();
    },
  },
  {
    control: '#composeDialog',
    event: 'focusin',
    action: () => {
      writesIn('compose');
    },
  },
  { control: '#composeEncrypted', event: 'change', action: tellWhetherSealed },
  click('#composeClose', backFromCompose),
  click('#composeBack', backFromCompose),
  click('#composeMessages', () => {
    openMessagesWindow();
    return backFromCompose();
  }),
  click('#composeWhatsAppSend', () => openWhatsApp(handOffText())),
  click('#composeSave', saveComposeDraft),
  // Whoever saves in the middle of a sentence goes on writing.
  { control: '#composeSave', event: 'mousedown', action: (event) => event.preventDefault() },
  click('#sendButton', sendCompose),
  click('#composeUndoAi', undoAssistant),
  click('#composeAiButton', (_, { dataset }) => composeWithZunt(dataset.action as DraftAction | undefined)),
  click('[data-ai-action]', (_, { dataset }) => runQuickAction(dataset.aiAction as DraftAction)),
  click('#composeCopyToggle', toggleComposeCopies),
  {
    // It stands on the way from the sender to the recipient.
    control: '#composeCopyToggle',
    event: 'keydown',
    action: (event) => isLetter(event as KeyboardEvent) && $('#composeTo').focus(),
  },
  { control: '#composeMailboxSelect', event: 'change', action: onComposeSenderChange },
  ...recipientRows,
  {
    // Browsers begin anew before the first word.
    control: '#composeSubject',
    event: 'keydown',
    action(event) {
      const { key, shiftKey } = event as KeyboardEvent;
      if (key !== 'Tab' || shiftKey || rememberedSelection()?.part !== $('#composeBodyEditor')) return;
      event.preventDefault();
      returnToWriting();
      // Words that were marked there stay.
      getSelection()!.collapseToEnd();
    },
  },

  { control: '.compose-document', event: 'beforeinput', action: (event) => beforePasted(event as InputEvent) },
  { control: '.compose-document', event: 'input', action: (event) => tidyPasted(event as InputEvent) },
  { control: '.compose-document', event: 'keydown', action: (event) => formatByKey(event as KeyboardEvent) },
  { control: '.compose-document', event: 'keydown', action: (event) => undoByKey(event as KeyboardEvent) },
  { control: '.compose-document', event: 'beforeinput', action: (event) => undoByMenu(event as InputEvent) },
  { control: '#composeBodyEditor', event: 'focus', action: beginFirstLine },
  { control: '#composeBodyEditor', event: 'beforeinput', action: beginFirstLine },
  { control: '#composeBodyEditor', event: 'input', action: (event) => dropSwitchedOff(event as InputEvent) },
  { control: '#composeBodyEditor', event: 'click', action: onComposeBodyClick },
  // A press on a tool leaves the caret where somebody writes.
  {
    control: '#composeToolbar',
    event: 'mousedown',
    action: (event) => !(event.target as Element).closest('select, input, label') && event.preventDefault(),
  },
  // Whoever looks at a file writes on once it is closed; a phone's keyboard stays away.
  { control: '#composeAttachmentList', event: 'mouseup', action: () => matchMedia('(pointer: fine)').matches && returnToWriting() },
  click('#composeDialog [data-format]' as WiringRow['control'], (_, { dataset }) => formatCompose(dataset.format!)),
  { control: '#composeColor', event: 'input', action: () => formatCompose('foreColor', $('#composeColor').value) },
  click('#composeLink', insertLink),

  { control: '#composeBodyEditor', event: 'keydown', action: (event) => onTextKey(event as KeyboardEvent) },
  { control: '#composeBodyEditor', event: 'paste', action: (event) => onPaste(event as ClipboardEvent) },
  { control: '#composeDialog', event: 'dragover', action: (event) => handleComposeAttachmentDragOver(event as DragEvent) },
  { control: '#composeDialog', event: 'dragleave', action: (event) => handleComposeAttachmentDragLeave(event as DragEvent) },
  { control: '#composeDialog', event: 'drop', action: (event) => handleComposeAttachmentDrop(event as DragEvent) },
];

/** A line can end in a break and have words before it all the same. */
const showWhetherWritten = (): unknown => $('#composeBodyEditor').classList.toggle('has-words', !!$('#composeBodyEditor').textContent);
new MutationObserver(showWhetherWritten).observe($('#composeBodyEditor'), { childList: true, characterData: true, subtree: true });

/** After a look at a file, say, or once one was taken away. From a recipient it leads to the field of that one. */
writeOnWithLetters($('#composeDialog'), 'select, dialog:not(#composeDialog), [role="dialog"], [popover], .compose-inline-image', (from) => {
  if (!shownMessage()) return;
  const chips = from.closest('[id$="Chips"]');
  if (chips) document.getElementById(chips.id.slice(0, -'Chips'.length))!.focus();
  else returnToWriting();
});

addToPage({ controls: [...rows, ...pictureControls, ...attachControls, ...cloudAttachControls] });
bindComposeWindow();
bindPictureSelection();
bindPicturePinch();
bindPictureLayout();
installTextTools();
installAttachMenu();
followText(composeEditableContainers());
document.addEventListener('selectionchange', rememberComposeSelection);
// Every line becomes a paragraph in every browser, and colours and sizes are written as styles where that is asked for.
document.execCommand('defaultParagraphSeparator', false, 'p');
// An earlier release kept drafts on the device. Nobody reads them any more.
try {
  indexedDB.deleteDatabase('zunt-compose-drafts');
} catch {
  // This browser keeps none.
}
