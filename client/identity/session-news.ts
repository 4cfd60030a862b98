// What the site's open pages tell each other about signing in and out on this device.
import { isCovered, ownerOfPage } from '#page/asking/page-owner.ts';
import { type Channel, openChannel } from '#windows/channel.ts';
import { isAtRisk, staysInTab } from '#windows/closing/unfinished.ts';
import { pageIn, pagesAround } from '#windows/frames.ts';
import { isOwnerSignedIn } from './owner-signed-in.ts';
import { isAdministration } from './rules/sign-in-wanted.ts';

const CHANNEL = 'zunt-signed-in';
const SIGNED_IN = 'signed in';
const ADMINISTRATION_ENTERED = 'administration entered';
const SIGNED_OUT = 'signed out';
const ADMINISTRATION_LEFT = 'administration left';

let channel: Channel<string> | undefined;
/** One for the page, so that it does not hear itself. */
function news(): Channel<string> {
  channel ??= openChannel<string>(CHANNEL);
  return channel;
}

/** `person` took the place of whoever was signed in as a member when this page was drawn: to that one's pages and calls it is a sign-out. */
export function tellSignedIn(toAdministration: boolean, person?: string): void {
  const before = ownerOfPage('member');
  if (!toAdministration && person && before && before !== person) tellSignedOut(false);
  news().tell(toAdministration ? ADMINISTRATION_ENTERED : SIGNED_IN);
}

/** Somebody has signed in, in another window of this device. */
export const hearSignedIn = (toAdministration: boolean, work: () => unknown, until?: { signal: AbortSignal }): void =>
  news().hear((data) => (data === (toAdministration ? ADMINISTRATION_ENTERED : SIGNED_IN) ? work() : undefined), until);

/** The mailbox stays open when only the administration beside it is left. */
export const tellSignedOut = (ofAdministration: boolean): void => news().tell(ofAdministration ? ADMINISTRATION_LEFT : SIGNED_OUT);

declare global {
  interface Window {
    /** Whether this page and those in it may be loaded anew: nothing is lost, and nobody is asked. */
    zuntMayStartAnew?(): boolean;
  }
}

function mayStartAnew(): boolean {
  const guard = window.zuntWindowClose;
  if (guard?.isBusy?.() || guard?.dirty() || isAtRisk()) return false;
  if (!Array.from(document.querySelectorAll('iframe')).every((frame) => pageIn(frame)?.zuntMayStartAnew?.() ?? true)) return false;
  staysInTab();
  return true;
}

/**
 * Nothing of a person stays on screen once they sign out in another window. What would be lost with the page waits there, covered. A page that
 * was drawn for nobody starts anew when a member signs in.
 */
export function followSignOut(): void {
  window.zuntMayStartAnew = mayStartAnew;
  const isNobodys = (): boolean => {
    const { pageOwner } = document.documentElement.dataset;
    return pageOwner !== undefined && !new URLSearchParams(pageOwner).has('member') && !isAdministration(location) && !isSignIn();
  };
  const startAnew = (): void => {
    if (mayStartAnew()) location.reload();
  };
  hearSignedIn(false, () => isNobodys() && startAnew());
  const newsFor = (page: Window): string => (isAdministration(page.location) ? ADMINISTRATION_LEFT : SIGNED_OUT);
  const wanted = newsFor(window);
  const hasOwner = (): boolean => !!ownerOfPage(isAdministration(location) ? 'admin' : 'member');
  /**
   * Somebody else may have signed in after a session that ended by itself, and a member who administers leaves the administration too.
   * Whoever enters or leaves that ends nothing of a member's.
   */
  const isOver = async (data: string | null): Promise<boolean> =>
    (data === SIGNED_IN || isAdministration(location)) && hasOwner() && !isSignIn() && (await isOwnerSignedIn()) === false;
  const hear = async (data: string | null): Promise<void> => {
    // The outermost page that hears the same answers for all that it shows. A covered one looks whether its person is back.
    if (isCovered() || pagesAround().some((page) => page !== window && page.zuntMayStartAnew && newsFor(page) === wanted)) return;
    if (data !== wanted && !(await isOver(data))) return;
    if (mayStartAnew()) location.reload();
    else if (hasOwner() && !isSignIn() && !isCovered()) void cover();
  };
  news().hear(hear);
  // Who steps back may get the page as the browser kept it, and somebody else may have signed in since.
  const [opened] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (opened?.type !== 'back_forward') return;
  if (isNobodys()) void isOwnerSignedIn().then((isMembers) => isMembers && startAnew());
  else void hear(SIGNED_IN);
}

/** It goes on by itself. */
const isSignIn = (): boolean => location.pathname === '/register';

async function cover(): Promise<void> {
  const root = document.documentElement;
  const focused = document.activeElement as HTMLElement | null;
  // While the cover is on its way, too, nothing here asks, signs in or starts anew for whoever comes next.
  root.dataset.covered = '';
  root.hidden = true;
  try {
    const { coverPage } = await import('./covered-page.ts');
    root.hidden = false;
    // The cover gives it back there.
    focused?.focus({ preventScroll: true });
    coverPage(news());
  } catch {
    location.reload();
  }
}
