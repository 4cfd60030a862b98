// Which page the person works in: the one that he stands on, or one in a panel or column over it. A message is mostly written there.

let used: HTMLIFrameElement | null = null;

const frameAt = (target: Element): HTMLIFrameElement | null =>
  target.closest('iframe') ?? target.closest('.room-window')?.querySelector('iframe') ?? null;

export function watchWork(): void {
  // What is pressed or written in a frame is felt there alone; here the window loses the focus to it.
  const look = (): void => {
    if (document.activeElement?.localName === 'iframe') used = document.activeElement as HTMLIFrameElement;
  };
  look();
  addEventListener('blur', look);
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
