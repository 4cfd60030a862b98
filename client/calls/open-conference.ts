import { $ } from '#page/dom.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { services } from '#page/services.ts';
import { openFloatingWindow } from '#windows/window-stack.ts';

/** Opens the video conference in a window of its own, else in the page. */
export function openConferenceDialog(): void {
  if (openOwnWindow('conference')) return;
  openFloatingWindow($('#conferenceDialog'));
  void services.calls?.fillConferenceInvitees();
}
