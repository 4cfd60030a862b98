// What comes into the text from elsewhere, pasted or dragged: there it becomes what can be sent, and whoever pasted it writes on behind it.
import { canTravel } from '#mail/rules/opening-tag.ts';
import { $ } from '../dom.ts';
import { letGoOfForeignFiles } from '../files/embedded-files.ts';
import { shownMessage } from '../message.ts';
import { composeNotice } from '../notice.ts';
import { bindComposeImages } from '../pictures/pictures.ts';
import { goBehindPasted, notePastePlace, pasteWithoutEmptyEnds } from './paste-place.ts';
import { noteOwnElements, tidyPastedLooks } from './pasted-looks.ts';

const isPasted = ({ inputType = '' }: InputEvent): boolean => inputType.startsWith('insertFrom');

export function beforePasted(event: InputEvent): void {
  if (!isPasted(event)) return;
  noteOwnElements(event.target as HTMLElement);
  // Words that were dragged stay chosen.
  if (event.inputType !== 'insertFromPaste') return;
  notePastePlace();
  pasteWithoutEmptyEnds(event);
}

/** What is pasted keeps its ids, and an element with the id of one of the page's own would be found in its place. */
export function tidyPasted(event: InputEvent): void {
  if (!isPasted(event)) return;
  const { currentTarget, target } = event;
  const parts = (currentTarget as Element).querySelectorAll('[contenteditable] [id]:not([id^="from-mail-"])');
  for (const part of parts) part.removeAttribute('id');
  // The room that a letter keeps for a picture, which stays there.
  for (const room of (currentTarget as Element).querySelectorAll('.letter-anchor')) room.remove();
  tidyPastedLooks(target as HTMLElement);
  takeOutFarPictures();
  if (event.inputType === 'insertFromPaste') goBehindPasted(target as HTMLElement);
  // Copied with its box, a picture loses what makes the box one.
  bindComposeImages($('#composeBodyEditor'));
  const message = shownMessage();
  const missing = message ? letGoOfForeignFiles(message) : [];
  if (missing.length > 0) composeNotice(`Only the picture of ${missing.join(', ')} was pasted. Attach the file itself here.`, true);
}

/** They would be missing in the mail that arrives. */
function takeOutFarPictures(): void {
  const own = [...$('#composeBodyEditor').querySelectorAll('img'), ...$('#composeSignature').querySelectorAll('img')];
  const far = own.filter((picture) => !canTravel(picture.getAttribute('src') ?? ''));
  for (const picture of far) picture.remove();
  if (far.length > 0) composeNotice('A pasted picture can’t travel from its site with a mail. Save it there and attach it here.', true);
}
