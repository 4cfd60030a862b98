// Hands a letter out: through the device's share sheet, as a mail, as a team message.
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { copyText } from '#page/forms/copy-field.ts';
import { openWhatsApp, ownWhatsApp, shareInWhatsApp } from '#page/own-windows/outside.ts';
import { newId } from '#page/rules/new-id.ts';
import { busy } from '#page/sending/busy.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { postAsFile } from '#page/sending/send-file.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { topFloatingDialog } from '#windows/floating/window-stack.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import { issueLetter, LETTER_CHANGED, letterDocumentTitle, letterReferenceTitle } from '../certify/certification.ts';
import { closeLetterQr } from '../certify/qr-dialog.ts';
import { $ } from '../dom.ts';
import { downloadLetterPdf, prepareLetterPdf } from '../drawing/letter-pdf.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { letterProfile } from '../owner.ts';
import { letterPagePicture } from '../pages/page-picture.ts';
import { letterPages, placedOnPage } from '../pages/pages.ts';
import { state } from '../state.ts';
import { sayNextStep, setLetterActionStatus, setLetterWorking } from '../status.ts';
import { goOnInText } from '../writing/selection.ts';
import { isPdfInTheMaking, letterPdfMade } from './pdf-dialog.ts';

type Channel = 'Signal' | 'WhatsApp';

/** Which state of the letter the send buttons made a PDF of. */
let pdfRevision = -1;

function tell(message: string): void {
  $('#letterPdfStatus').textContent = message;
  sayNextStep(message);
}

/** False when nothing went out. */
async function sendLetterPdf(channel: Channel): Promise<boolean> {
  try {
    if (!state.letterPdfFile) await prepareLetterPdf(letterProfile());
  } catch (failure) {
    tell((failure as Error).message);
    return false;
  }
  const reference = letterReferenceTitle();
  const shared = { files: [state.letterPdfFile!], title: reference, text: reference };
  if (navigator.canShare?.(shared)) {
    try {
      await navigator.share(shared);
      tell(`The PDF file was handed to ${channel}. Confirm the recipient and send it there.`);
      return true;
    } catch (failure) {
      if ((failure as Error).name === 'AbortError') {
        tell('PDF sharing was cancelled.');
        return false;
      }
    }
  }
  downloadLetterPdf();
  const { letterFilingKey: key } = state;
  if (channel === 'WhatsApp') {
    if (ownWhatsApp()) openWhatsApp(reference);
    else shareInWhatsApp(reference);
    tell(`The PDF was downloaded and WhatsApp opened with the reference ${key}. Attach the downloaded PDF to the chat.`);
  } else {
    const isCopied = await copyText(reference);
    tell(
      isCopied
        ? `The PDF was downloaded and its reference ${key} copied. Attach the file in Signal Desktop and paste the reference.`
        : `The PDF was downloaded. Attach it in Signal Desktop and write its reference: ${reference}`,
    );
  }
  return true;
}

/** The PDF of the letter as it stood at the press: another may stand there by now, or half a sentence more. */
async function issuedLetterPdf(profile: string): Promise<File> {
  const { letterDocumentRevision: revision } = state;
  const check = (): void => {
    if (state.letterDocumentRevision !== revision) throw new Error(LETTER_CHANGED);
  };
  const isCertified = await issueLetter(profile);
  check();
  const file = await prepareLetterPdf(profile);
  check();
  if (!isCertified) toast('The PDF has no certificate.', 'error');
  return file;
}

/** A share sheet opens right after a press alone. */
function asksForAnotherTap(channel: Channel): boolean {
  if (navigator.userActivation?.isActive !== false) return false;
  tell(`PDF ready with the reference ${state.letterFilingKey}. Tap ${channel} again to send it.`);
  return true;
}

/** From the PDF's own window, which may still be making it. */
export async function sendShownPdf(channel: Channel): Promise<void> {
  if (isPdfInTheMaking()) {
    await letterPdfMade();
    if (state.letterPdfFile && asksForAnotherTap(channel)) return;
  }
  await sendLetterPdf(channel);
}

const underWay = new Map<string, Promise<boolean>>();
/** A second press joins what the first one began, while the letter is the same. The letter's own button sleeps meanwhile. */
function joined(way: string, button: HTMLButtonElement, begin: () => Promise<boolean>): Promise<boolean> {
  const of = `${way} ${state.letterDocumentRevision}`;
  const known = underWay.get(of);
  if (known) return known;
  setLoading(button, true);
  const running = begin().finally(() => {
    underWay.delete(of);
    setLoading(button, false);
  });
  underWay.set(of, running);
  return running;
}

/** False when there is no PDF to send, or nobody to send it to after all. */
export const postLetterVia = (channel: Channel): Promise<boolean> => joined(channel, $(`#letterTo${channel}`), () => post(channel));

async function post(channel: Channel): Promise<boolean> {
  const mailbox = requireLetterMailbox(`send the letter by ${channel}`);
  if (!mailbox) return false;
  if (!state.letterPdfFile || pdfRevision !== state.letterDocumentRevision) {
    setLetterWorking('Creating the PDF...');
    const { letterDocumentRevision: revision } = state;
    try {
      await busy(() => issuedLetterPdf(mailbox.id));
      pdfRevision = revision;
    } catch (failure) {
      setLetterActionStatus(`The PDF could not be created: ${(failure as Error).message}`, true);
      return false;
    }
    if (asksForAnotherTap(channel)) return true;
  }
  return sendLetterPdf(channel);
}

export async function sendLetterToMessages(target: string, note: string): Promise<boolean> {
  const mailbox = requireLetterMailbox('send the letter in Messages');
  if (!mailbox) return false;
  try {
    await busy(async () => {
      const file = await issuedLetterPdf(mailbox.id);
      const dataUrl = `data:application/pdf;base64,${await fileBase64(file)}`;
      const attachments = [{ name: file.name, contentType: 'application/pdf', dataUrl }];
      const body = `${note}\n${letterReferenceTitle()}`;
      const wish = ['letter', mailbox.id, target, state.letterDocumentRevision];
      await postChatMessage(postAsFile, { profile: mailbox.id, target, body, attachments }, { wish });
    });
    return true;
  } catch (failure) {
    setLetterActionStatus(`The letter could not be sent in Messages: ${(failure as Error).message}`, true);
    return false;
  }
}

interface MailOptions {
  subject?: string;
  preamble?: readonly Node[];
  to?: string;
}

export async function openLetterInComposer(
  { subject = letterDocumentTitle(), preamble = [], to }: MailOptions = {},
  expectedProfile = letterProfile(),
): Promise<boolean> {
  if (!requireLetterMailbox('open the secured mail composer')) return false;
  setLetterWorking('Creating and attaching the PDF...');
  try {
    await busy(async () => {
      const file = await issuedLetterPdf(expectedProfile);
      const [first] = state.letterLastRenderedCanvases;
      const embedded = first ? `embed-${newId().slice(0, 12)}` : '';
      const attachment = { name: file.name, contentBase64: await fileBase64(file), size: file.size, type: 'application/pdf', embedded };
      if (letterProfile() !== expectedProfile) throw new Error('The selected mailbox changed before this finished.');
      const content = [
        ...preamble,
        first && letterPagePicture(first, state.letterPageWords.join('\n').trim() || letterDocumentTitle(), embedded),
        h('p', {}, 'The completed corporate letter is attached as a PDF document.'),
        state.letterFilingKey &&
          h('p', {}, 'DOROVarez file reference: ', h('b', {}, state.letterFilingKey), '. Use this reference when filing the response.'),
        ...videoLinks(),
      ].filter((node) => node instanceof Node);
      closeLetterQr();
      await services.composer?.composeWith({
        profile: expectedProfile,
        to,
        subject: letterReferenceTitle(subject),
        content,
        embedded: [attachment],
      });
      // Whoever is done with the mail, which lies in front now, writes on in the letter.
      topFloatingDialog()?.addEventListener('close', goOnInText, { once: true });
    });
    setLetterActionStatus('');
    return true;
  } catch (failure) {
    setLetterActionStatus(`PDF attachment could not be prepared: ${(failure as Error).message}`, true);
    return false;
  }
}

/** On paper a film has its code; in a mail also its link. */
const videoLinks = (): HTMLElement[] =>
  letterPages()
    .flatMap(placedOnPage)
    .flatMap(({ dataset: { videoUrl, videoCaption } }) =>
      videoUrl ? h('p', {}, h('a', { href: videoUrl }, `▶ ${videoCaption || 'Watch the video'}`)) : [],
    );

export const moveLetterToEmail = (expectedProfile?: string): Promise<boolean> =>
  joined('email', $('#letterToEmail'), () => openLetterInComposer({}, expectedProfile));

/** At a press. What is typed while the PDF is made waits for its mail, and the letter stays as it is. */
export function writeAheadOfMail(): void {
  // On the button those letters would be lost.
  const win = topFloatingDialog()!;
  win.tabIndex = -1;
  win.focus({ preventScroll: true });
  // Safari writes wherever the caret stands.
  getSelection()!.removeAllRanges();
  holdWordsFor(document.body);
}

export function writeLetterMail(): Promise<boolean> {
  writeAheadOfMail();
  return moveLetterToEmail();
}
