// The pages of this site around this one, and those in its frames.
import type { Panel } from './bridges.ts';

/** This window and the pages of the same site around it, from the inside out. */
export function pagesAround(): Window[] {
  const pages: Window[] = [window];
  try {
    for (let page = window.parent; page !== pages.at(-1) && page.location.origin === location.origin; page = page.parent) pages.push(page);
  } catch {
    // The next page is another site's.
  }
  return pages;
}

/** The outermost of these pages. What all of them are to know together, such as where somebody pressed last, stands there. */
export const outermostPage = (): Window => pagesAround().at(-1)!;

/** The outermost of these pages that has a desk, or undefined. */
export const pageWithDesk = (): Window | undefined => pagesAround().findLast((page) => page.zuntWindows);

/** The page in a frame; undefined while another site's page or none is there. */
export function pageIn(frame: HTMLIFrameElement): Window | undefined {
  return (frame.contentDocument && frame.contentWindow) || undefined;
}

/** The windows of the desk with their pages, the one in front first. */
export function pagesOnDesk(): { panel: Panel; page: Window }[] {
  const desk = pageWithDesk()?.zuntWindows;
  const panels = [...(desk?.layer.querySelectorAll<Panel>('[data-embed]') ?? [])];
  panels.sort((one, other) => Number(other.style.zIndex) - Number(one.style.zIndex));
  return panels.flatMap((panel) => {
    const frame = panel.querySelector('iframe');
    const page = frame && pageIn(frame);
    return page ? [{ panel, page }] : [];
  });
}

/** What happens inside a frame is felt by its own page alone, so each page that loads there is listened to. */
export function whenUsedIn(frame: HTMLIFrameElement, used: () => void): void {
  const listen = (): void => {
    // The keyboard comes with the focus.
    const page = pageIn(frame);
    page?.addEventListener('focus', used, { capture: true });
    page?.document.addEventListener('pointerdown', used, { capture: true });
  };
  listen();
  frame.addEventListener('load', listen);
}
