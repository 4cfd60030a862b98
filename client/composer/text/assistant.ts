// What the assistant proposes for the message, put in its place. It can be taken back with one press, and nothing is sent.
import { withKeptMeaning } from '#mail/rules/kept-meaning.ts';
import { FORWARDED_MAX_HTML_CHARACTERS, sanitizeRichText } from '#mail/rules/sanitise.ts';
import { toast } from '#page/drawing/toast.ts';
import { $ } from '../dom.ts';
import { noteEdit, shownMessage } from '../message.ts';
import { composeNotice } from '../notice.ts';
import { PICTURE_BOX } from '../pictures/picture-box.ts';
import { applyComposeFont, forgetComposeSelection, goOnAtEnd } from './editor.ts';
import { keepForUndo } from './snapshot.ts';

/** Pictures that the text carries itself. One from an outside address would tell somebody that it was fetched. */
const CARRIED = /^data:image\/(?:png|jpe?g|gif|webp);base64,/i;

export function applyProposal({ subject, bodyHtml }: { subject?: string; bodyHtml: string }): void {
  if (!shownMessage()) return;
  try {
    const { html } = sanitizeRichText(withKeptMeaning(bodyHtml), '', {
      allowEmpty: true,
      imageSrcPattern: CARRIED,
      maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS,
    });
    keepForUndo();
    const body = $('#composeBodyEditor');
    const boxes = new Map([...body.querySelectorAll(PICTURE_BOX)].map((box) => [box.querySelector('img')?.src, box]));
    forgetComposeSelection();
    body.innerHTML = html;
    for (const picture of body.querySelectorAll('img')) picture.replaceWith(boxes.get(picture.src) ?? picture);
    if (document.activeElement === body) goOnAtEnd();
    if (subject !== undefined) $('#composeSubject').value = subject;
    applyComposeFont();
    noteEdit();
    // Beside the button that takes it back.
    composeNotice("IXO updated your draft - review it, then send when you're happy");
  } catch (failure) {
    toast(`IXO's update could not be applied: ${failure instanceof Error ? failure.message : failure}`, 'error');
  }
}
