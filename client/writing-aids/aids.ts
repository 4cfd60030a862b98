// Brings the writing aids to the page, once.
import './writing-aids.css';
import { $$ } from '#page/dom.ts';
import { services } from '#page/services.ts';
import { installLiquid, watchLandings } from './liquid.ts';
import { hearMenuKey } from './menu-key.ts';
import { installPolish } from './polish.ts';
import { bindSignature } from './signature-pull.ts';
import { scheduleSpellingCheck } from './spelling.ts';
import { bindPhoneTools, bindToolList } from './tool-lists.ts';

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
  for (const kind of ['input', 'compositionstart', 'compositionend']) document.addEventListener(kind, scheduleSpellingCheck, true);
  hearMenuKey();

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
    bindPhoneTools(composer, tools, pictureTools ?? null);
    bindToolList({ area: composer, list: tools, writing: '.compose-document', pictureTools });
  }
  if (letter && letterTools) bindToolList({ area: letter, list: letterTools, writing: '.letter-page' });
  void showMailTools().catch(() => {});
}

async function showMailTools(): Promise<void> {
  const tools = await services.mail?.pointerTools();
  if (!tools) return;
  const { area, list, prepare } = tools;
  document.body.append(list);
  bindToolList({ area, list, writing: `#${area.id}`, everywhere: true, asked: prepare });
}

if (!window.__zuntLiquidWriting) {
  window.__zuntLiquidWriting = true;
  install();
}
