// Who is signed in on this page, and what happens when the server no longer knows them.
import { apiRules } from '#page/asking/api.ts';
import { isCovered } from '#page/asking/page-owner.ts';
import { APP_EMBED, APP_ON_DESK } from '#page/page-flags.ts';
import { isAdministrationsBook } from '#page/rules/session-header.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { $ } from '../dom.ts';
import { openAdmin } from '../own-windows/administration.ts';
import { showAppHeaderMenu } from '../shell/menu-strip.ts';
import { state } from '../state.ts';
import { lockedOut } from './locked-out.ts';

/** What the session needs of the start, which needs the session itself: the start fills it in. */
export const sessionCalls: {
  /** The mailboxes have been shown once in this page. */
  mailboxesReady: boolean;
  initMailboxes(): Promise<void>;
} = { mailboxesReady: false, initMailboxes: async () => {} };

/** Where a sign-in leads that needs nothing more from this page than to go on. */
const APP_START = '/?app=1';

/** A sign-in was asked for after the start; the next sign of one starts the mailboxes again. */
export let loginAsked = false;
let signedInAt = 0;
let isOvertaken = false;
let recognisedTried = false;
let mailboxesLookedUp = false;
/** Under way while the server looks whether it knows this device. */
export let recognising: Promise<void> | undefined;

Object.assign(apiRules, {
  refused(sentAt: number, reason: string) {
    // It was on its way while somebody signed in.
    if (sentAt < signedInAt) {
      isOvertaken = true;
      return;
    }
    if (sessionCalls.mailboxesReady) void lockedOut();
    showLogin(reason);
  },
  mailboxRefused() {
    // Somebody else signed in on this device, or the mailbox was taken from its person. Once is enough to know.
    if (!sessionCalls.mailboxesReady || mailboxesLookedUp) return;
    mailboxesLookedUp = true;
    void sessionCalls.initMailboxes();
  },
} satisfies typeof apiRules);

/** Whether something was refused that was asked before the latest sign-in: now it would be answered. */
export function takeOvertaken(): boolean {
  const was = isOvertaken;
  isOvertaken = false;
  return was;
}

/** Asks for a sign-in: once by way of the known device, then by the person. */
export function showLogin(message = ''): void {
  if (recognising) return;
  const { zuntSignIn } = window;
  // Behind a cover the device may know somebody else by now.
  if (!recognisedTried && zuntSignIn && !isCovered()) {
    recognisedTried = true;
    recognising = zuntSignIn.recognised().then(
      ({ redirect }) => {
        recognising = undefined;
        const elsewhere = redirect && redirect !== APP_START && !sessionCalls.mailboxesReady && !APP_EMBED;
        if (!elsewhere || !goSignedIn(redirect)) void sessionCalls.initMailboxes();
      },
      (refusal: Error & { data?: { passwordDue?: boolean } }) => {
        recognising = undefined;
        showLogin(refusal.data?.passwordDue ? refusal.message : message);
      },
    );
  } else if (!sessionCalls.mailboxesReady) {
    const guestChat = APP_EMBED === 'messages' && location.pathname !== '/chatixo/messages';
    location.replace(guestChat ? '/chatixo/' : signInPage());
  } else {
    const again = loginAsked;
    loginAsked = true;
    if (!APP_EMBED) headerLogin(true);
    const isOffered = isCovered() || (!APP_EMBED && isOnTop($('#headerLogin')));
    // What asks by itself every few seconds must not take the keyboard from whoever is signing in.
    const isSigningIn = document.activeElement instanceof HTMLIFrameElement;
    // Whoever writes on with the window behind theirs knows of it.
    if (!isOffered && (!again || (document.hasFocus() && !isSigningIn && !fieldInUse()))) openLoginWindow({ byItself: true });
  }
}

/** What was refused before is not asked about any more, however late its answer comes. */
export function noteSignIn(): void {
  signedInAt = performance.now();
}

/** The person is signed in. */
export function hideLogin(): void {
  loginAsked = false;
  headerLogin(false);
  recognisedTried = false;
  noteSignIn();
  $('#appShell').classList.toggle('landing-active', state.view === 'home');
  showAppHeaderMenu();
  dispatchEvent(new Event('ixo:signed-in'));
}

const signInPage = (): string => `/register?next=${encodeURIComponent(location.pathname + location.search)}#login`;

/** Shows the header's link to the sign-in in place of the account, or the account again. */
function headerLogin(on: boolean): void {
  const link = $('#headerLogin');
  link.href = signInPage();
  link.hidden = !on;
  $('#accountButton').hidden = on;
}

/** The address book, for one, lies over the whole header of a phone. */
function isOnTop(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

/**
 * Opens the sign-in in a window of its own, so that this page keeps what was typed in it. Its address names no page: those of several
 * panels share one.
 */
export function openLoginWindow({ byItself = false } = {}): void {
  const options = { name: 'login', title: 'Login', width: 560, height: 820, byItself, onTop: true };
  const whose = isAdministrationsBook(location.search) ? 'another=1&' : '';
  if (!window.zuntDesktopWindow?.(`/register?${whose}relogin=1#login`, options)) location.assign(signInPage());
}

/** Follows the address that a sign-in gave; false when this page stays and goes on by itself. */
function goSignedIn(redirect: string): boolean {
  const address = new URL(redirect, location.origin);
  if (APP_ON_DESK && address.origin === location.origin && address.pathname === '/admin') {
    openAdmin(address.searchParams.get('page') ?? '');
    return false;
  }
  location.assign(signedInAddress(redirect));
  return true;
}

/** Where a sign-in leads this page. In a frame it stays on its own site, in the form that the page around expects. */
export function signedInAddress(redirect: string, { framed = window !== window.top, onDesk = APP_ON_DESK } = {}): string {
  if (!framed) return redirect;
  const { origin } = location;
  const address = new URL(redirect, origin);
  if (address.origin === origin && address.pathname === '/admin') address.searchParams.set('embed', '1');
  if (address.origin === origin && address.pathname === '/' && onDesk) {
    address.searchParams.set('window', '1');
    address.searchParams.set('desk', '1');
  }
  return address.pathname + address.search + address.hash;
}
