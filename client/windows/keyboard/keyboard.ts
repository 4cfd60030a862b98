// Who has the keyboard in the site's pages around, and whether somebody writes there.
import { outermostPage, pageIn, pagesAround } from '../frames.ts';

/**
 * What of a page has the keyboard, perhaps one of its frames. Where a script gave a frame the focus, Chromium's `activeElement` goes on
 * naming that frame after somebody has pressed into another.
 */
export function activeIn(page: Document): Element | null {
  const { activeElement } = page;
  if (activeElement?.localName !== 'iframe') return activeElement;
  // A dialog that was lifted out of its panel stands in a root of its own.
  const roots = [page, ...[...page.body.children].map(({ shadowRoot }) => shadowRoot)];
  const frames = roots.flatMap((root) => [...(root?.querySelectorAll('iframe') ?? [])]);
  const pageOf = (frame: HTMLIFrameElement): Document | undefined => pageIn(frame)?.document;
  return (
    frames.find((frame) => pageOf(frame)?.hasFocus()) ??
    // Another window of the browser lies in front. A page that was left keeps no field.
    frames.find((frame) => pageOf(frame)?.activeElement?.matches(':not(body, html, iframe)')) ??
    activeElement
  );
}

function focusedIn(page: Document): HTMLElement | null {
  let element = activeIn(page);
  for (;;) {
    const lifted = element?.shadowRoot?.activeElement;
    const inner = element?.localName === 'iframe' && pageIn(element as HTMLIFrameElement);
    if (!lifted && !inner) return element as HTMLElement | null;
    element = lifted ?? activeIn((inner as Window).document);
  }
}

/** What has the keyboard, also within the frames of this site. */
export const focused = (): HTMLElement | null => focusedIn(document);

export const isWrittenIn = (element: HTMLElement): boolean =>
  element.isContentEditable ||
  element.matches(
    'textarea, input:not([type="button"], [type="submit"], [type="reset"], [type="checkbox"], [type="radio"], [type="file"])',
  );

const focusedAround = (): HTMLElement | null => focusedIn(outermostPage().document);

/** The page that has the keyboard, also while nothing in it does: somebody reads there. */
export const pageInUse = (): Window => focusedAround()?.ownerDocument.defaultView ?? window;

/** What has the keyboard in whichever of the site's pages around; nothing while that is a page itself. */
export function inUse(): HTMLElement | undefined {
  const element = focusedAround();
  return element && !element.matches('body, html') ? element : undefined;
}

/** Whether the keyboard is in this window, also in a page that it shows. */
export function holdsKeyboard(win: HTMLElement): boolean {
  for (let now: Element | null | undefined = focusedAround(); now; now = now.ownerDocument.defaultView?.frameElement)
    if (win.contains(now)) return true;
  return false;
}

/** The field in which somebody writes, in whichever of the site's pages it stands: what comes late leaves it the keyboard. */
export function fieldInUse(): HTMLElement | undefined {
  const element = inUse();
  return element && isWrittenIn(element) ? element : undefined;
}

/** Whether something outside of this element has the keyboard, in whichever of the site's pages around: then nobody may move it. */
export function isKeyboardElsewhere(element: HTMLElement): boolean {
  const now = inUse();
  return !!now && !element.contains(now);
}

/**
 * Whether the keyboard went to another window of the desk, or to a field of the page around, while this page was on its way in its own:
 * what opens in it then comes neither to the front nor under anybody's hands.
 */
export function isLeftBehind(): boolean {
  const own = pagesAround().at(-2)?.frameElement;
  const active = own && (activeIn(own.ownerDocument) as HTMLElement | null);
  return !!active && !active.contains(own) && (active.matches('iframe, .room-window, dialog') || isWrittenIn(active));
}
