import { openOwnWindow } from '#page/own-windows/open.ts';
import { services } from '#page/services.ts';
import { bindDialogDrag, ensureWindowResizeHandles } from '#windows/floating-window.ts';
import { openFloatingWindow } from '#windows/window-stack.ts';
import { $ } from './dom.ts';

/** Opens the video conference in a window of its own, else in the page. */
export function openConferenceDialog(): void {
  if (openOwnWindow('conference')) return;
  bindConferenceDialogDrag();
  openFloatingWindow($('#conferenceDialog'));
  void services.calls?.fillConferenceInvitees?.();
}

let bound = false;

function bindConferenceDialogDrag(): void {
  if (bound) return;
  bound = true;
  const win = $('#conferenceDialog');
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle: win.querySelector('[data-conference-drag-handle]'), fullscreenButton: $('#conferenceFullscreen') });
}
