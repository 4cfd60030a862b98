// The chat column lies on the desk like the windows do: a press brings it in front of them, or them in front of it.
import { watchPage } from '../ui/watch-page.ts';
import { $ } from './dom.ts';

export function bringColumnForward(forward = true): void {
  $('#column').classList.toggle('is-front', forward);
}

export function installInFront(): void {
  whenPressed($('#columnFrame'), () => bringColumnForward());
  watchPage('.room-window', (panel) => {
    const back = (): void => bringColumnForward(false);
    back();
    panel.addEventListener('pointerdown', back, true);
    for (const frame of panel.querySelectorAll('iframe')) whenPressed(frame, back);
  });
}

/** A press inside a frame is seen by its own page alone. */
function whenPressed(frame: HTMLIFrameElement, pressed: () => void): void {
  const listen = (): void => {
    try {
      frame.contentWindow?.addEventListener('pointerdown', pressed, true);
    } catch {
      // The frame has gone to another site.
    }
  };
  listen();
  frame.addEventListener('load', listen);
}
