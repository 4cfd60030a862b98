// The chat column lies on the desk like the windows do: whoever uses it has it in front of them, and the other way round.
import { watchPage } from '../ui/watch-page.ts';
import { $ } from './dom.ts';

export function bringColumnForward(forward = true): void {
  $('#column').classList.toggle('is-front', forward);
}

export function installInFront(): void {
  whenUsed($('#columnFrame'), () => bringColumnForward());
  watchPage('.room-window', (panel) => {
    const back = (): void => bringColumnForward(false);
    back();
    panel.addEventListener('pointerdown', back, true);
    for (const frame of panel.querySelectorAll('iframe')) whenUsed(frame, back);
  });
}

/** What happens inside a frame is seen by its own page alone. The keyboard comes with the focus. */
function whenUsed(frame: HTMLIFrameElement, used: () => void): void {
  const listen = (): void => {
    try {
      for (const sign of ['pointerdown', 'focus']) frame.contentWindow?.addEventListener(sign, used, true);
    } catch {
      // The frame has gone to another site.
    }
  };
  listen();
  frame.addEventListener('load', listen);
}
