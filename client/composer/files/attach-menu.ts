// The paperclip with every way to attach a file.
import { openCameraInto } from '#page/device/camera.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, shownMessage } from '../message.ts';
import { menuAtButton } from '../text/menu-at-button.ts';
import { insertComposeFiles } from './attachments.ts';

/** The message that files were asked for last: the system's own window for files stays open whatever happens here. */
let asked: ComposeMessage | undefined;

async function takeChosen(event: Event): Promise<void> {
  const input = event.target as HTMLInputElement;
  const files = [...(input.files ?? [])];
  // The same file can be chosen again.
  input.value = '';
  const message = asked ?? shownMessage();
  asked = undefined;
  await insertComposeFiles(files, false, message);
}

/** Called once. */
export function installAttachMenu(): void {
  menuAtButton($('#composeAttachPick'), $('#composeAttachMenu'), { takesFocus: true });
}

export const attachControls: readonly WiringRow[] = [
  click('#composeAttachMenu', () => {
    asked = shownMessage();
  }),
  click('#composeFilesPick', () => $('#composeAttachments').click()),
  click('#composePhotosPick', () => $('#composePhotos').click()),
  { control: '#composeAttachments', event: 'change', action: takeChosen },
  { control: '#composePhotos', event: 'change', action: takeChosen },
  click('#composeCaptureButton', () => openCameraInto($('#composeAttachments'))),
  click('#composeVideoButton', () => openCameraInto($('#composeAttachments'), { video: true })),
];
