import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating-window.ts';
import { openFloatingWindow } from '#windows/window-stack.ts';
import { $ } from '../dom.ts';
import { fillConferenceInvitees } from './invites.ts';

export function showConferenceDialog(): void {
  bindConferenceDialogDrag();
  openFloatingWindow($('#conferenceDialog'));
  $('#conferenceReturn').hidden = true;
  void fillConferenceInvitees();
}

let isBound = false;

function bindConferenceDialogDrag(): void {
  if (isBound) return;
  isBound = true;
  const win = $('#conferenceDialog');
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle: win.querySelector('[data-conference-drag-handle]'), fullscreenButton: $('#conferenceFullscreen') });
}
