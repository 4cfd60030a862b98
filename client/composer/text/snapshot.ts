// The whole composer at one moment, so that what was changed on somebody's behalf can be taken back.
import { revokeAttachmentPreviews } from '#page/files/file-data.ts';
import { $ } from '../dom.ts';
import { renderComposeAttachmentList } from '../files/cards.ts';
import { reconcileEmbeddedAttachments } from '../files/embedded-files.ts';
import { noteEdit, shownMessage } from '../message.ts';
import { composeNotice } from '../notice.ts';
import { RECIPIENT_FIELDS, recipientFieldValue, setComposeRecipients, showComposeCopies } from '../people/recipients.ts';
import { bindComposeImages } from '../pictures/pictures.ts';
import type { ComposeAttachment } from '../rules/records.ts';
import { cleanHtml } from './clean-html.ts';
import { applyComposeFont, goOnAtEnd } from './editor.ts';
import { showQuote } from './quote.ts';
import { showTextTools } from './tools.ts';

/** Fields that hold a plain value. */
const VALUES = {
  subject: 'composeSubject',
  font: 'composeFont',
  size: 'composeFontSize',
  line: 'composeLineHeight',
  prompt: 'composeAiPrompt',
} as const;
type Values = Record<keyof typeof VALUES, string>;

interface ComposeSnapshot extends Values {
  to: string;
  cc: string;
  bcc: string;
  html: string;
  attachments: readonly ComposeAttachment[];
  forwarded: string;
  signature: string;
  signatureHidden: boolean;
  savedAt: number;
}

const valueNames = Object.keys(VALUES) as (keyof typeof VALUES)[];

function composeSnapshot(): ComposeSnapshot {
  const message = shownMessage();
  if (message) reconcileEmbeddedAttachments(message);
  const [to, cc, bcc] = RECIPIENT_FIELDS.map((id) => recipientFieldValue(id, true)) as [string, string, string];
  return {
    ...(Object.fromEntries(valueNames.map((name) => [name, $(`#${VALUES[name]}`).value])) as Values),
    to,
    cc,
    bcc,
    html: $('#composeBodyEditor').innerHTML,
    attachments: message?.attachments ?? [],
    forwarded: $('#composeForwarded').innerHTML,
    signature: $('#composeSignature').innerHTML,
    signatureHidden: !!$('#composeSignature').hidden,
    savedAt: Date.now(),
  };
}

/** Puts a snapshot back. What it does not name becomes empty; without a signature field the signature stays. */
export function restoreComposeDraft(snapshot: Partial<ComposeSnapshot>): void {
  const message = shownMessage();
  if (!message) return;
  const { to, cc, bcc, html = '', attachments = [], forwarded = '', signature } = snapshot;
  [to, cc, bcc].forEach((people, index) => void setComposeRecipients(RECIPIENT_FIELDS[index]!, people));
  for (const name of valueNames) $(`#${VALUES[name]}`).value = snapshot[name] ?? '';
  $('#composeBodyEditor').replaceChildren(cleanHtml(html));
  revokeAttachmentPreviews(message.attachments.filter((item) => !attachments.includes(item)));
  message.attachments = attachments;
  showQuote(cleanHtml(forwarded));
  if (signature !== undefined) {
    $('#composeSignature').replaceChildren(cleanHtml(signature));
    $('#composeSignature').hidden = !!snapshot.signatureHidden;
  }
  for (const part of [$('#composeBodyEditor'), $('#composeForwarded'), $('#composeSignature')]) bindComposeImages(part);
  renderComposeAttachmentList(message);
  showComposeCopies();
  applyComposeFont();
  showTextTools();
  noteEdit();
  composeNotice('Draft restored with attachments.');
}

let beforeChange: ComposeSnapshot | undefined;

/** Keeps what there is before the assistant changes it. */
export function keepForUndo(): void {
  beforeChange = composeSnapshot();
  offerUndo(true);
}

export function forgetUndo(): void {
  beforeChange = undefined;
  offerUndo(false);
}

function offerUndo(can: boolean): void {
  const undo = $('#composeUndoAi');
  undo.disabled = undo.hidden = !can;
}

export function undoAssistant(): void {
  if (!beforeChange) return;
  restoreComposeDraft(beforeChange);
  forgetUndo();
  goOnAtEnd();
}
