import { services } from '../../page/services.ts';
import { openFloatingWindow } from '../../windows/window-stack.ts';
import { $ } from '../dom.ts';
import { openOwnWindow } from './open.ts';

/** Opens the video conference in a window of its own, else in the page. */
export function openConferenceDialog(): void {
  if (openOwnWindow('conference')) return;
  openFloatingWindow($('#conferenceDialog'));
  void services.calls?.fillConferenceInvitees();
}
