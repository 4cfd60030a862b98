// The chat column lies on the desk like the windows do: whoever uses it has it in front of them, and the other way round.
import { watchPage } from '#ui/watch-page.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { panels } from '#windows/desk/state.ts';
import { whenUsedIn } from '#windows/frames.ts';
import { whenPageLost } from '#windows/lost/lost-pages.ts';
import { isSmallScreen } from '#windows/rules/device.ts';
import { roomy } from './column-place.ts';
import { $ } from './dom.ts';

/** On a tablet held upright the chats hide the windows, and Back leads to these. */
const backToWindows = stepWhileOpen(() => bringColumnForward(false));

export function bringColumnForward(forward = true): void {
  $('#column').classList.toggle('is-front', forward);
  if (isSmallScreen(screen)) return;
  backToWindows(forward && !roomy.matches && panels().length > 0);
  if (forward) window.zuntBackFirst?.($('#columnFrame'));
}

export function installInFront(): void {
  const frame = $('#columnFrame');
  whenUsedIn(frame, () => bringColumnForward());
  whenPageLost(frame);
  watchPage('.room-window', (panel) => {
    const back = (): void => bringColumnForward(false);
    back();
    for (const use of ['pointerdown', 'focusin']) panel.addEventListener(use, back, true);
    for (const frame of panel.querySelectorAll('iframe')) whenUsedIn(frame, back);
  });
}
