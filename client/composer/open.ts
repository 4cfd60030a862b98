// Opens the composer: for a new message, an answer, a forwarded message or a draft. What it showed before is kept first.
import { addressWrittenTo, answeredAddresses, othersInMessage } from '#mail/rules/reply-addresses.ts';
import type { MailMessage } from '#mail/services.ts';
import { type ApiError, api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { leaveWithNotice } from '#page/own-windows/leave.ts';
import { speakingAs, writesIn } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { retry } from '#page/waiting/retry.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { $ } from './dom.ts';
import { attachComposeFiles, insertComposeFiles } from './files/attachments.ts';
import { renderComposeAttachmentList } from './files/cards.ts';
import { loadForwardedAttachments } from './files/forwarded-files.ts';
import { type ComposeMessage, isShown, newMessage, noteEdit, showMessage, shownMessage } from './message.ts';
import { composeNotice } from './notice.ts';
import {
  answerTo,
  RECIPIENT_FIELDS,
  recipientFieldValue,
  setAllRecipients,
  setComposeRecipients,
  showComposeCopies,
  tellLeftOut,
} from './people/recipients.ts';
import { renderComposeFromOptions } from './people/sender.ts';
import { learnRecipients } from './people/typed-recipients.ts';
import { PICTURE_BOX } from './pictures/picture-box.ts';
import { bindComposeImages, boxPictures, keepLineAbove } from './pictures/pictures.ts';
import { answerSubject } from './rules/answering.ts';
import { namesOf } from './rules/kept-contents.ts';
import type { ComposeMode, ServerDraft } from './rules/records.ts';
import { keepLeftMessage, leaveEmptied, onRefusedDraft } from './sending/close.ts';
import { unsavedMessage } from './sending/drafts.ts';
import { showSending } from './sending/send-button.ts';
import type { Written } from './sending/written.ts';
import type { MessageFilling } from './services.ts';
import { cleanHtml } from './text/clean-html.ts';
import { addComposeText, applyComposeFont, emptyComposeText, goOnAtEnd } from './text/editor.ts';
import { quoteMessage, showQuote } from './text/quote.ts';
import { renderComposeSignature, showOwnSignature } from './text/signature.ts';
import { forgetUndo } from './text/snapshot.ts';
import { forgetTextSteps } from './text/text-history.ts';
import { showTextTools } from './text/tools.ts';
import { showComposeWindow } from './window.ts';

const FOCUS_MS = 30;

/** An empty composer for a new record. The message that it showed goes on as a copy. */
function begin(profile: string): ComposeMessage {
  leaveEmptied();
  const left = unsavedMessage();
  if (left) void keepLeftMessage(left.message, left.written);
  const message = newMessage(profile);
  showMessage(message);
  for (const id of RECIPIENT_FIELDS) setComposeRecipients(id);
  showComposeCopies(false);
  $('#composeSubject').value = '';
  $('#composeEncrypted').checked = false;
  $('#composeAttachments').value = '';
  $('#composeAttachments').disabled = false;
  emptyComposeText();
  showQuote();
  renderComposeAttachmentList(message);
  showSending(message);
  composeNotice('');
  $('#composeAiPrompt').value = '';
  forgetUndo();
  return message;
}

/** Shows the composer once its fields are filled. */
function show(message: ComposeMessage): void {
  void renderComposeFromOptions(message);
  renderComposeSignature(message);
  applyComposeFont();
  showTextTools();
  forgetTextSteps();
  services.mail?.holdMailboxChoice(true);
  writesIn('compose');
  showComposeWindow();
  void learnRecipients(message);
}

/** Who writes elsewhere goes on there. */
const isAwaited = (): boolean => mayTakeKeyboard() || $('#composeDialog').contains(document.activeElement);

/** Whom a message is for comes first, and its text once that is given. */
const beginning = (to = recipientFieldValue('composeTo')): HTMLElement => $(to ? '#composeBodyEditor' : '#composeTo');

/** At once, since the next blank would press “Send”, and again for a window that gets the keyboard only then. */
function focusBeginning(message: ComposeMessage): void {
  const focus = (): void => {
    // Who writes in another field already goes on there.
    if (isShown(message) && !$('#composeForm').contains(document.activeElement) && mayTakeKeyboard()) beginning().focus();
  };
  focus();
  setTimeout(focus, FOCUS_MS);
}

/** The open message with its text, which may still be on its way to the reader. */
async function wholeMessage(): Promise<MailMessage | undefined> {
  const { selected, profile } = state;
  if (!selected || 'body' in selected) return selected as MailMessage | undefined;
  const from = selected.profile ?? profile;
  const address = `/api/mail/${encodeURIComponent(selected.id)}?${new URLSearchParams({ profile: from, peek: '1' })}`;
  return { ...(await api<MailMessage>(address)), profile: from, mailbox: selected.mailbox };
}

const tellFailure = (failure: Error): undefined => void toast(failure.message, 'error');

export async function openCompose(mode: ComposeMode, answered?: MailMessage): Promise<void> {
  const quoted = mode === 'new' ? undefined : (answered ?? (await wholeMessage().catch(tellFailure)));
  const message = begin(quoted?.profile ?? speakingAs());
  let leftOut = 0;
  if (quoted) {
    message.writtenTo = addressWrittenTo({ ...quoted, profile: message.profile }, state.mailboxes);
    $('#composeSubject').value = answerSubject(mode, quoted.subject);
    if (mode !== 'forward') {
      const answered = answeredAddresses({ ...quoted, profile: message.profile }, state.mailboxes);
      leftOut = answerTo('composeTo', answered);
      if (mode === 'replyAll') leftOut += answerTo('composeCc', othersInMessage(quoted, state.mailboxes, answered));
    }
    quoteMessage(message, quoted, mode);
    if (mode !== 'forward') $('#composeAiPrompt').value = 'Draft a concise, professional reply to the selected message.';
  }
  show(message);
  tellLeftOut(leftOut);
  focusBeginning(message);
  if (!quoted || mode !== 'forward') return;
  try {
    await loadForwardedAttachments(message, quoted);
  } catch (failure) {
    if (isShown(message)) composeNotice((failure as Error).message, true);
  }
}

export async function fillCompose({ to, subject, text, content, embedded, files = [], cards = [] }: MessageFilling): Promise<void> {
  const message = shownMessage();
  if (!message) return;
  if (to !== undefined) setComposeRecipients('composeTo', to);
  // A paper can take longer to come than somebody needs for a subject and first words of their own.
  if (subject !== undefined) $('#composeSubject').value ||= subject;
  if (text !== undefined) addComposeText(text);
  if (content) {
    const editor = $('#composeBodyEditor');
    editor.replaceChildren(...content);
    bindComposeImages(editor);
    const picture = editor.querySelector<HTMLElement>(PICTURE_BOX);
    if (picture) keepLineAbove(editor, picture);
  }
  if (embedded) message.attachments = [...embedded];
  noteEdit();
  showComposeWindow();
  await insertComposeFiles(files, false, message);
  await attachComposeFiles(message, cards);
}

export async function composeWith(filling: MessageFilling): Promise<void> {
  const message = begin(filling.profile ?? speakingAs());
  show(message);
  // Before its files come in: they would take the caret into the text, and its end into sight.
  if (isAwaited()) beginning(filling.to).focus();
  focusBeginning(message);
  await fillCompose(filling);
}

/** The message was sent after its page had ended. */
const SENT = 410;

/** Opens a draft by its own id, or by that of the message which it was kept for. False when there is none. */
export async function openServerDraft(id: string, { quietly = false } = {}): Promise<boolean> {
  const { profile } = state;
  try {
    const address = `/api/mail/draft/${encodeURIComponent(id)}?${new URLSearchParams({ profile })}`;
    const read = () => api<ServerDraft>(address);
    const draft = await (quietly ? retry(read) : read());
    const message = begin(profile);
    message.draft = { id: draft.id, profile, version: draft.version ?? '' };
    showDraft(message, draft);
    message.kept = namesOf(
      { attachments: draft.attachments ?? [], bodyHtml: draft.editableHtml ?? '', forwardedHtml: draft.forwardedHtml ?? '' },
      draft.kept,
    );
    return true;
  } catch (failure) {
    const { status, message } = failure as ApiError;
    if (status === SENT) {
      leaveWithNotice({ message });
      return true;
    }
    if (quietly) return false;
    services.mail?.workAsShown();
    toast(message, 'error');
    return false;
  }
}

/** Base64 and nothing else: it travels on as it is. */
const isContent = (content: string): boolean => /^[\w+/=]*$/.test(content);

function showDraft(message: ComposeMessage, draft: Omit<ServerDraft, 'id'>): void {
  setAllRecipients(draft);
  $('#composeSubject').value = draft.subject ?? '';
  $('#composeEncrypted').checked = !!draft.encrypted;
  const editor = $('#composeBodyEditor');
  editor.replaceChildren(unwrapped(cleanHtml(draft.editableHtml ?? '')));
  boxPictures(editor);
  bindComposeImages(editor);
  showQuote(cleanHtml(draft.forwardedHtml ?? ''));
  message.attachments = (draft.attachments ?? [])
    .filter(({ contentBase64 }) => isContent(contentBase64))
    .map((file) => ({ ...file, type: file.contentType }));
  renderComposeAttachmentList(message);
  message.answers = draft.answers;
  message.fromAddress = draft.fromAddress;
  show(message);
  composeNotice(whatHappened(draft), true);
  if (draft.signatureHtml !== undefined) showOwnSignature(draft.signatureHtml);
  if (isAwaited()) goOnAtEnd();
}

/** What its page could not finish. */
function whatHappened({ unsent, missing = [] }: Pick<ServerDraft, 'unsent' | 'missing'>): string {
  const lost = missing.length > 0 ? `${missing.join(', ')} had not gone up when the page closed. Attach it again.` : '';
  return [unsent ? 'This message was not sent yet.' : '', lost].filter(Boolean).join(' ');
}

/** A saved message stands in an element with its font, which is made anew at the next save. */
function unwrapped(content: DocumentFragment): DocumentFragment {
  const whole = content.firstElementChild;
  if (content.childNodes.length !== 1 || !(whole instanceof HTMLDivElement) || !whole.style.fontFamily) return content;
  const font = [...$('#composeFont').options].find(
    ({ dataset }) => dataset.stack?.replace(/["']/g, '') === whole.style.fontFamily.replace(/["']/g, ''),
  );
  if (font) $('#composeFont').value = font.value;
  const size = whole.style.fontSize.replace('px', '');
  if ([...$('#composeFontSize').options].some(({ value }) => value === size)) $('#composeFontSize').value = size;
  if ([...$('#composeLineHeight').options].some(({ value }) => value === whole.style.lineHeight))
    $('#composeLineHeight').value = whole.style.lineHeight;
  // Its last paragraph was saved without the room around it, and whatever is written on is made like that one.
  const last = whole.lastElementChild as HTMLElement | null;
  const before = last?.previousElementSibling as HTMLElement | null | undefined;
  if (last?.matches('p') && last.style.margin === '0px' && before?.style.margin !== '0px') last.style.margin = '';
  content.replaceChildren(...whole.childNodes);
  return content;
}

onRefusedDraft((written: Written, reason: string) => {
  const { fields, quote } = written;
  const message = begin(fields.profile);
  message.edits = 1;
  const [to, cc, bcc] = [fields.to, fields.cc, fields.bcc].map((field) => [field]) as [string[], string[], string[]];
  const attachments = fields.attachments.map((file) => ({ ...file, size: Math.floor(file.contentBase64.length * 0.75) }));
  const { subject, bodyHtml, encrypted, ownSignature, signatureRemoved, answers, fromAddress } = fields;
  const signatureHtml = ownSignature ? (signatureRemoved ? '' : fields.signatureHtml) : undefined;
  const texts = { subject, editableHtml: bodyHtml, forwardedHtml: quote.whole, signatureHtml };
  showDraft(message, { to, cc, bcc, ...texts, attachments, encrypted, answers, fromAddress });
  composeNotice(reason, true);
});
