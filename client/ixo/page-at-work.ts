// Which page the person works in: the one that he stands on, or one in a panel or column over it. A message is mostly written there.
import { watchPage } from '#ui/watch-page.ts';
import { whenUsedIn } from '#windows/frames.ts';
import { activeIn } from '#windows/keyboard/keyboard.ts';

let used: HTMLIFrameElement | null = null;

const frameAt = (target: Element): HTMLIFrameElement | null =>
  target.closest('iframe') ?? target.closest('.room-window')?.querySelector('iframe') ?? null;

export function watchWork(): void {
  const active = activeIn(document);
  if (active instanceof HTMLIFrameElement) used = active;
  watchPage('iframe', (frame) =>
    whenUsedIn(frame as HTMLIFrameElement, () => {
      used = frame as HTMLIFrameElement;
    }),
  );
  for (const sign of ['pointerdown', 'focusin'])
    document.addEventListener(
      sign,
      ({ target }) => {
        if (target instanceof Element && !target.closest('.ixo-character, .ixo-panel')) used = frameAt(target);
      },
      { capture: true },
    );
}

export function pageAtWork(): Window {
  const page = used?.checkVisibility({ visibilityProperty: true }) && used.contentDocument ? used.contentWindow : undefined;
  return page?.__ixoPageContext ? page : window;
}
