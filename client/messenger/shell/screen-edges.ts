// A chat that fills a phone from inside a frame keeps clear of the phone's own bars, and holds the page behind it still.
import { onceAFrame } from '#ui/once-a-frame.ts';
import { fillsPhone, insetsAt } from '../rules/screen-edges.ts';

export function installScreenEdges(): void {
  if (window === window.parent) return;
  let host: Window;
  let frame: Element;
  try {
    host = window.parent;
    if (!window.frameElement || !host.document) return;
    frame = window.frameElement;
  } catch {
    // Another site's page stands around.
    return;
  }
  const { style: root } = host.document.documentElement;
  let held: { x: number; y: number; overflow: string } | undefined;

  const release = (): void => {
    if (held) root.overflow = held.overflow;
    held = undefined;
  };
  const look = (): void => {
    const box = frame.getBoundingClientRect();
    const { innerWidth: width, innerHeight, visualViewport, screen } = host;
    const height = Math.min(innerHeight, visualViewport?.height ?? innerHeight);
    const insets = insetsAt(box, height, safeArea(host.document));
    document.documentElement.style.setProperty('--phone-top', insets.top);
    document.documentElement.style.setProperty('--phone-bottom', insets.bottom);
    if (!fillsPhone(box, width, screen)) release();
    else if (!held) {
      held = { x: host.scrollX, y: host.scrollY, overflow: root.overflow };
      root.overflow = 'hidden';
    }
  };
  look();
  const listening = new AbortController();
  const { signal } = listening;
  const lookSoon = onceAFrame(look);
  addEventListener('resize', lookSoon, { signal });
  addEventListener('focusin', lookSoon, { signal });
  host.addEventListener('resize', lookSoon, { signal });
  frame.closest('dialog')?.addEventListener('close', look, { signal });
  // The keyboard would scroll the page behind to the writing box.
  host.addEventListener('scroll', () => (held ? host.scrollTo(held.x, held.y) : lookSoon()), { signal });
  addEventListener(
    'pagehide',
    () => {
      listening.abort();
      release();
    },
    { once: true },
  );
}

/** Measured where the device tells them: in the page that touches the screen's edges. */
function safeArea(page: Document): { top: string; bottom: string } {
  const probe = page.createElement('div');
  probe.style.cssText =
    'position:fixed;visibility:hidden;padding-top:env(safe-area-inset-top,0px);padding-bottom:env(safe-area-inset-bottom,0px)';
  page.documentElement.append(probe);
  const { paddingTop: top, paddingBottom: bottom } = page.defaultView!.getComputedStyle(probe);
  probe.remove();
  return { top, bottom };
}
