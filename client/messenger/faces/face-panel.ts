// The panel in which somebody changes the picture that others see of them.
import { toast } from '#page/drawing/toast.ts';
import { scaledPhoto } from '#page/files/picture-file.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { persistMemberFace } from './faces.ts';

const LONGEST_EDGE = 1024;

let forgetStep: (() => void) | undefined;

export function showFacePanel(open: boolean): void {
  const panel = $('#chatFacePanel');
  if (!open && panel.hidden) return;
  forgetStep?.();
  forgetStep = open ? letBackUndo(() => showFacePanel(false)) : undefined;
  const hadFocus = panel.contains(document.activeElement);
  panel.hidden = !open;
  $('#chatMe').ariaExpanded = String(open);
  $('#chatFaceRemove').disabled = !state.ownFace;
  panel.onkeydown = closeByEscape;
  if (open) document.addEventListener('pointerdown', closeBeside, { capture: true });
  else document.removeEventListener('pointerdown', closeBeside, { capture: true });
  if (open) (writesOn() ?? $('#chatFacePhoto')).focus();
  else if (hadFocus) $('#chatMe').focus();
}

/** The button that opened it closes it by itself, and what is chosen of a photo belongs to it. */
function closeBeside({ target }: Event): void {
  if (!(target as Element).closest('#chatFacePanel, #chatMe, dialog')) showFacePanel(false);
}

function closeByEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  event.preventDefault();
  event.stopPropagation();
  showFacePanel(false);
}

export const toggleFacePanel = (): void => showFacePanel(!!$('#chatFacePanel').hidden);

export async function saveOwnFace(choice?: { photo: string } | { avatar: string }): Promise<void> {
  const { profile } = state;
  const opening = forgetStep;
  try {
    await persistMemberFace(profile, choice);
    // It may have been opened anew, or somebody looks for the next one in it.
    const isSearching = $('#chatFacePanel').contains(fieldInUse() ?? null);
    if (state.profile === profile && forgetStep === opening && !isSearching) showFacePanel(false);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

export async function chooseFacePhoto(file: File | undefined): Promise<void> {
  if (!file) return;
  const { profile } = state;
  if (window.zuntPictureTool) {
    await window.zuntPictureTool(file);
    return;
  }
  try {
    const photo = await scaledPhoto(file, LONGEST_EDGE);
    if (state.profile === profile) await saveOwnFace({ photo });
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
