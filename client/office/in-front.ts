// The chat column lies on the desk like the windows do: whoever uses it has it in front of them, and the other way round.
import { watchPage } from '#ui/watch-page.ts';
import { whenUsedIn } from '#windows/frames.ts';
import { whenPageLost } from '#windows/lost-pages.ts';
import { $ } from './dom.ts';

export function bringColumnForward(forward = true): void {
  $('#column').classList.toggle('is-front', forward);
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
