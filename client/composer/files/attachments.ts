// Files come into a message here: pictures, PDFs and films into its text, all others as cards below it. A file belongs to the message
// that it was given to, whatever the composer shows by the time it has been read.
import { announce } from '#page/drawing/announce.ts';
import { toast } from '#page/drawing/toast.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { composeInlinePicture } from '#page/files/picture-file.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown, noteEdit, shownMessage } from '../message.ts';
import { composeNotice, takeNoticeBack } from '../notice.ts';
import { insertComposeImage, type PictureItem, writingPlace } from '../pictures/pictures.ts';
import { exceedsLimits, TOO_MANY_FILES } from '../rules/attachment-limits.ts';
import { type ShownKind, shortName, shownKind, subjectFrom } from '../rules/file-kinds.ts';
import type { ComposeAttachment } from '../rules/records.ts';
import { changed } from '../text/editor.ts';
import { renderComposeAttachmentList } from './cards.ts';
import { bringFiles } from './coming-files.ts';
import { composeFileCardPicture, composePdfPicture, composeVideoPicture } from './file-pictures.ts';

/** `intoText`: pictures go to where somebody points or writes, else into the message's own text alone. */
export async function insertComposeFiles(
  files: readonly File[],
  intoText: boolean,
  message: ComposeMessage | undefined = shownMessage(),
): Promise<void> {
  if (files.length > 0) await giveFiles(message, async () => files, intoText);
}

/** Takes files as cards, whatever they are. */
export async function attachComposeFiles(message: ComposeMessage, files: readonly File[]): Promise<void> {
  if (files.length > 0) await bringFiles(message, () => stageComposeAttachments(message, files));
}

/** Gives a message files that are still to be fetched. Rejects when they cannot be had. */
export async function giveFiles(
  message: ComposeMessage | undefined,
  fetchFiles: () => Promise<readonly File[]>,
  intoText = false,
): Promise<void> {
  if (!message) return;
  if (!isShown(message) || message.sending !== 'no') {
    const files = await fetchFiles();
    toast(`Not attached: ${files.map(({ name }) => name).join(', ')}. The message was closed or sent meanwhile.`, 'error');
    return;
  }
  // What was said of the last ones is over.
  takeNoticeBack(TOO_MANY_FILES);
  const place = placeFor(intoText);
  noteEdit(message);
  await bringFiles(message, async () => {
    const cards: File[] = [];
    for (const file of await fetchFiles()) {
      const kind = shownKind(file);
      const refused = kind ? await embedComposeFile(message, file, kind, place).catch((failure: Error) => failure.message) : 'A card';
      if (refused === TOO_MANY_FILES) tell(message, refused);
      // What cannot stand in the text still travels.
      else if (refused !== undefined) cards.push(file);
    }
    if (cards.length > 0) await stageComposeAttachments(message, cards);
  });
}

/** The status line is that of the message in the composer. */
function tell(message: ComposeMessage, failure: string): void {
  if (isShown(message)) composeNotice(failure, true);
  else toast(failure, 'error');
}

function placeFor(intoText: boolean): Range {
  const place = writingPlace();
  // Only what is pasted takes the place of selected words.
  if (!intoText) place.collapse(false);
  return intoText || $('#composeBodyEditor').contains(place.commonAncestorContainer) ? place : endOfText();
}

function endOfText(): Range {
  const end = document.createRange();
  end.selectNodeContents($('#composeBodyEditor'));
  end.collapse(false);
  return end;
}

/** Puts one file into the text of a message. Rejects when it cannot stand there. */
async function embedComposeFile(message: ComposeMessage, file: File, kind: ShownKind, place: Range): Promise<void> {
  if (kind === 'picture') {
    const picture = await composeInlinePicture(file);
    // Whoever doesn't see it is told what it shows, not what its file is called.
    putIntoText(message, { ...picture, name: subjectFrom(file.name) }, place);
  } else {
    const item = await embeddedItem(message, file, kind);
    const picture = kind === 'video' ? composeVideoPicture(file, item.name) : composePdfPicture(item);
    const source = await picture.catch(() => composeFileCardPicture(kind, item.name));
    const contentBase64 = source.slice(source.indexOf(',') + 1);
    // A file goes with the message as long as its picture stands in the message's own text.
    const inBody = $('#composeBodyEditor').contains(place.commonAncestorContainer) ? place : endOfText();
    const box = putIntoText(message, { name: item.name, type: 'image/jpeg', contentBase64 }, inBody);
    box.classList.add('compose-embedded-file');
    box.title = item.name;
    Object.assign(box.dataset, { attachmentId: item.embedded, embedKind: kind });
    Object.assign(box.querySelector('img')!.style, { width: '600px', maxWidth: '100%' });
    box.style.maxWidth = '';
    message.attachments = [...message.attachments, item];
  }
  const subject = $('#composeSubject');
  if (!subject.value.trim()) {
    subject.value = subjectFrom(file.name);
    // Whoever is about to write a subject of their own writes over it.
    if (document.activeElement === subject) subject.select();
  }
  changed();
  announce(`Attached: ${file.name}`);
}

function putIntoText(message: ComposeMessage, picture: PictureItem, place: Range): HTMLElement {
  if (!isShown(message)) throw new Error('The composer shows another message');
  return insertComposeImage(picture, place);
}

const randomPart = (): string => Math.random().toString(36).slice(2, 8).padEnd(6, '0');

async function embeddedItem({ attachments }: ComposeMessage, file: File, kind: 'pdf' | 'video'): Promise<ComposeAttachment> {
  if (exceedsLimits([...attachments, file])) throw new Error(TOO_MANY_FILES);
  return {
    name: shortName(file.name) || (kind === 'pdf' ? 'Document.pdf' : 'Video.mp4'),
    contentBase64: await fileBase64(file),
    size: file.size,
    type: file.type || (kind === 'pdf' ? 'application/pdf' : 'video/mp4'),
    embedded: `embed-${Date.now().toString(36)}-${randomPart()}`,
  };
}

/** Adds files as cards: all of them, or none. */
async function stageComposeAttachments(message: ComposeMessage, files: readonly File[]): Promise<void> {
  const plain = message.attachments.filter(({ embedded }) => !embedded);
  if (exceedsLimits([...plain, ...files])) return tell(message, TOO_MANY_FILES);
  const items: ComposeAttachment[] = [];
  try {
    // One after the other: while it is read, a file stands in memory twice.
    for (const file of files) items.push({ name: file.name, contentBase64: await fileBase64(file), size: file.size, type: file.type });
  } catch (failure) {
    return tell(message, (failure as Error).message);
  }
  const [inText, below] = [message.attachments.filter(({ embedded }) => embedded), message.attachments.filter(({ embedded }) => !embedded)];
  message.attachments = [...inText, ...below, ...items];
  noteEdit(message);
  renderComposeAttachmentList(message);
  announce(`Attached: ${files.map(({ name }) => name).join(', ')}`);
}
