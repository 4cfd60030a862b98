// Lifts one element of the page into a small window that stays above all others, and puts it back when that window closes.
import type { DetachOptions } from '../bridges.ts';

type Requests = EventTarget & {
  window: Window | null;
  requestWindow(options: { width: number; height: number; disallowReturnToOpener: boolean }): Promise<Window | null>;
};
const requests = (): Requests | undefined => (window as { documentPictureInPicture?: Requests }).documentPictureInPicture;

let away: { key: string; element: HTMLElement; shown: Window; restore(): void } | undefined;
let opening = false;

export async function detach(key: string, element: HTMLElement, options: DetachOptions = {}): Promise<Window | null> {
  if (away?.shown.closed) away.restore();
  if (away) {
    if (away.key !== key || away.element !== element) return null;
    away.shown.focus();
    return away.shown;
  }
  const parent = element.parentElement;
  const styles = ownSheets(options.styles ?? []);
  if (!mayOpen() || !parent || element.ownerDocument !== document || !element.isConnected || !key || typeof key !== 'string' || !styles)
    return null;

  const next = element.nextSibling;
  let moved = false;
  let shown: Window | null = null;
  const restore = (): void => {
    if (away?.element === element) away = undefined;
    if (!moved) return;
    moved = false;
    delete element.dataset.zuntDetached;
    // What the page has dropped meanwhile, at sign-out for example, never comes back.
    if (!parent.isConnected) element.remove();
    else if (element.ownerDocument !== document) parent.insertBefore(element, next?.parentNode === parent ? next : null);
    try {
      options.onRestore?.();
    } catch (failure) {
      reportError(failure);
    }
  };
  opening = true;
  try {
    const size = { width: pixels(options.width, 720), height: pixels(options.height, 540) };
    shown = await requests()!.requestWindow({ ...size, disallowReturnToOpener: true });
    if (!shown || shown.closed || element.parentElement !== parent || !parent.isConnected) throw new Error('The element has moved on.');
    shown.addEventListener('pagehide', restore, { once: true });
    for (const address of styles) shown.document.head.append(sheetLink(shown.document, address));
    shown.document.documentElement.classList.add('zunt-document-floating');
    element.dataset.zuntDetached = '';
    moved = true;
    shown.document.body.append(element);
    away = { key, element, shown, restore };
    return shown;
  } catch {
    restore();
    shown?.close();
    return null;
  } finally {
    opening = false;
  }
}

/** One window at a time, from the top page, at a person's press. */
function mayOpen(): boolean {
  const free = !opening && window.isSecureContext && window === window.parent && navigator.userActivation?.isActive !== false;
  const facility = requests();
  return free && !!facility && !facility.window;
}

const pixels = (wanted: unknown, otherwise: number): number =>
  Number.isFinite(wanted) && Number(wanted) > 0 ? Math.max(240, Math.min(2000, Math.round(Number(wanted)))) : otherwise;

/** The resolved addresses; null when one is not the site's own over a secure connection. */
function ownSheets(styles: unknown): string[] | null {
  if (!Array.isArray(styles) || styles.length > 20) return null;
  const addresses = styles.map((style) =>
    typeof style === 'string' && URL.canParse(style, document.baseURI) ? new URL(style, document.baseURI) : null,
  );
  const own = (address: URL | null): address is URL =>
    address?.protocol === 'https:' && address.origin === location.origin && !address.username && !address.password;
  return addresses.every(own) ? addresses.map(({ href }) => href) : null;
}

function sheetLink(page: Document, href: string): HTMLLinkElement {
  const known = [...document.querySelectorAll<HTMLLinkElement>('link[rel~="stylesheet"]')].find((link) => link.href === href && link.nonce);
  return Object.assign(page.createElement('link'), { rel: 'stylesheet', href, nonce: known?.nonce ?? '' });
}
