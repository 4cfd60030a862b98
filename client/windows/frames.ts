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

/** The outermost of these pages that has a desk, or undefined. */
export const pageWithDesk = (pages: Window[] = pagesAround()): Window | undefined => pages.findLast((page) => page.zuntWindows);

/** The page in a frame; undefined while another site's page or none is there. */
export function pageIn(frame: HTMLIFrameElement): Window | undefined {
  return (frame.contentDocument && frame.contentWindow) || undefined;
}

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

const focusedAround = (): HTMLElement | null => focusedIn(pagesAround().at(-1)!.document);

/** The page that has the keyboard, also while nothing in it does: somebody reads there. */
export const pageInUse = (): Window => focusedAround()?.ownerDocument.defaultView ?? window;

/** What has the keyboard in whichever of the site's pages around; nothing while that is a page itself. */
export function inUse(): HTMLElement | undefined {
  const element = focusedAround();
  return element && !element.matches('body, html') ? element : undefined;
}

/** The field in which somebody writes, in whichever of the site's pages it stands: what comes late leaves it the keyboard. */
export function fieldInUse(): HTMLElement | undefined {
  const element = inUse();
  return element && isWrittenIn(element) ? element : undefined;
}

/** Whether the keyboard is in this element, or nowhere on the site's pages around: only then it may be moved. */
export function hasKeyboard(element: HTMLElement): boolean {
  const now = inUse();
  return !now || element.contains(now);
}

/**
 * Whether the keyboard went to another window of the desk, or to a field of the page around, while this page was on its way in its own:
 * what opens in it then comes neither to the front nor under anybody's hands.
 */
export function isLeftBehind(): boolean {
  const own = pagesAround().at(-2)?.frameElement;
  const active = own && (activeIn(own.ownerDocument) as HTMLElement | null);
  return !!active && !active.contains(own) && (active.matches('iframe, .room-window') || isWrittenIn(active));
}

const wordsIn = (element?: HTMLElement): string =>
  !element || !isWrittenIn(element) ? '' : element.isContentEditable ? element.textContent! : (element as HTMLInputElement).value;

/**
 * Called at a press; what it gives says later whether its person is still there. An answer takes the focus, and scrolls, only then: while
 * nothing has the keyboard, or what had it at the press, with the same words in it. `document.hasFocus()` does not tell, since it is also
 * true around a panel in which somebody writes.
 */
export function stillThere(): () => boolean {
  const at = inUse();
  const words = wordsIn(at);
  return () => {
    const now = inUse();
    return !now || (now === at && wordsIn(now) === words);
  };
}

/** Until nobody has typed in a field for so long, for a question that opens by itself. */
export async function untilHandsRest(milliseconds: number): Promise<void> {
  for (let field = fieldInUse(); field; ) {
    const words = wordsIn(field);
    await new Promise((resolve) => setTimeout(resolve, milliseconds));
    const now = fieldInUse();
    if (!now || (now === field && wordsIn(now) === words)) return;
    field = now;
  }
}

let touches: number | undefined;

function countTouches(): number {
  touches = 0;
  const note = (): void => {
    touches! += 1;
  };
  for (const touch of ['click', 'input']) addEventListener(touch, note, { capture: true });
  return touches;
}

/** Called at a press; what it gives says later whether nothing else was pressed or typed in this page since: then it may show another place. */
export function untouched(): () => boolean {
  const before = touches ?? countTouches();
  return () => touches === before;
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
