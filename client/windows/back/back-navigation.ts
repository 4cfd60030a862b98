// The ways back of every page: to the page of the site that people came from, never out of the site, else to a fixed address.
import { isPlainPress } from '#ui/is-plain-press.ts';
import { installBackSteps } from './back-entries.ts';
import { letBackHidePopovers } from './back-steps.ts';
import { closeWindowOr } from './close-window.ts';
import { entryBefore, recordedBefore, rememberThisPage, returnToPageBefore } from './page-trail.ts';

/** How long a window that was asked to close may take. */
const CLOSING = 300;

export function installBackNavigation(): void {
  if (window.zuntGoBack) return;
  installBackSteps();
  letBackHidePopovers();
  rememberThisPage();
  window.zuntPageBefore = isPageBefore;
  window.zuntGoBack = goBack;
  window.zuntLeaveWindow = leaveWindow;
  document.addEventListener('click', (event) => {
    const control = (event.target as Element).closest<HTMLElement>('[data-page-before]');
    if (!control || event.defaultPrevented || !isPlainPress(event)) return;
    event.preventDefault();
    const fallback = control.getAttribute('href') ?? control.dataset.pageBefore ?? '';
    if (isOwnWindow()) leaveWindow(fallback);
    else goBack(fallback);
  });
}

export const isOwnWindow = (): boolean => new URLSearchParams(location.search).get('own') === '1';

/** Is the page before another page of this site? */
function isPageBefore(): boolean {
  try {
    const before = window.navigation ? entryBefore() : { address: recordedBefore() };
    if (!before) return false;
    // An entry of this site whose address the browser keeps to itself.
    if (before.address === undefined) return true;
    if (!before.address) return false;
    const { origin, pathname } = new URL(before.address, location.href);
    return origin === location.origin && pathname !== location.pathname;
  } catch {
    return false;
  }
}

function goBack(fallback: string): boolean {
  if (isPageBefore() && history.length > 1) {
    void returnToPageBefore();
    return true;
  }
  if (fallback) location.assign(fallback);
  return false;
}

function leaveWindow(fallback: string): void {
  closeWindowOr(() => goBack(fallback), CLOSING);
}
