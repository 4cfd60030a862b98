// Brings the writing aids to the page, once.
import './writing-aids.css';
import { $$ } from '#page/dom.ts';
import { installLiquid, watchLandings } from './liquid.ts';
import { mailToolsList, prepareMailTools } from './mail-tools.ts';
import { installPolish } from './polish.ts';
import { bindSignature } from './signature-pull.ts';
import { scheduleSpellingCheck } from './spelling.ts';
import { bindActions, bindPhoneTools, bindToolList, tellFromFrames } from './tool-lists.ts';

declare global {
  interface Window {
    /** Another copy of the aids leaves this page alone. */
    __zuntLiquidWriting?: true;
  }
}

const one = <Found extends HTMLElement>(id: string): Found | undefined => $$<Found>(`#${id}`)[0];

function install(): void {
  installLiquid();
  installPolish();
  document.addEventListener('input', scheduleSpellingCheck, true);

  const composer = one<HTMLDialogElement>('composeDialog');
  const tools = one('composeToolbar');
  const pictureTools = one('composePictureTools');
  const signature = one('composeSignature');
  if (composer) watchLandings(composer);
  const letter = one<HTMLDialogElement>('letterCreatorDialog');
  const letterTools = one('letterFormatToolbar');
  if (letter) watchLandings(letter);
  if (signature) bindSignature(signature);
  if (composer && tools) {
    bindActions(tools);
    bindPhoneTools(composer, tools, pictureTools ?? null);
    bindToolList({ area: composer, list: tools, writing: '.compose-document', pictureTools });
  }
  if (letter && letterTools) bindToolList({ area: letter, list: letterTools, writing: '.letter-page' });
  const mail = one('mailView');
  if (mail) {
    document.body.append(mailToolsList);
    bindToolList({ area: mail, list: mailToolsList, writing: '#mailView', everywhere: true, asked: prepareMailTools });
  }
  const message = one('messageBodyWrap');
  if (message) tellFromFrames(message);
}

if (!window.__zuntLiquidWriting) {
  window.__zuntLiquidWriting = true;
  install();
}
