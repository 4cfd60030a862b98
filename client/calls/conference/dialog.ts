import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating/floating-window.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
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
  // Firefox would stop at the invitations, which scroll, on the way to their title.
  win.querySelector<HTMLElement>('.conference-side')!.tabIndex = -1;
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle: win.querySelector('[data-conference-drag-handle]'), fullscreenButton: $('#conferenceFullscreen') });
}
