// Every close of a page or a panel passes here, and that of a dialog which was bound. It waits for a running save or upload alone; whatever
// else would be lost asks by itself, at `zunt:before-close`.
import { decorateNativeControls } from '../apps/native-controls.ts';
import { closeWindowOr } from '../back/close-window.ts';
import type { CloseGuard } from '../bridges.ts';
import { markManagedPage } from '../desk/managed-page.ts';
import { isFreeEscape } from '../keyboard/free-escape.ts';
import { checkpoint, dirty, markSaved, watchEdits } from './edits.ts';

type Scope = Document | HTMLElement;

/** How many saves and uploads run in a dialog or in the page. */
const running = new Map<Scope, number>();
/** Since when the page has been busy without a pause, and whether anything of it failed. */
let busySince = 0;
let failed = false;
/** A line that gives no answer for so long may give none for hours. */
const LONG_MS = 10_000;
const bound = new WeakSet<HTMLDialogElement>();
/** On in a window of its own that has no close of its own: its unmarked close buttons count as the window's. */
let closesByAnyButton = false;

export function installWindowClose(): void {
  if (window.zuntWindowClose) return;
  const panel = panelAround();
  const syncPanel = (): void => {
    if (panel) markManagedPage(window, panel.querySelector('.room-window-bar'));
  };
  syncPanel();
  if (panel) window.addEventListener('resize', syncPanel);
  watchEdits();
  document.addEventListener('click', passPageClose, { capture: true });
  window.zuntWindowClose = {
    dirty,
    markSaved,
    checkpoint,
    begin,
    isBusy,
    isBusyForLong,
    hasFailed,
    allow,
    request,
    bind,
    closePage,
  } satisfies CloseGuard;
  const mount = (): void => {
    syncPanel();
    decorateNativeControls();
    closeAsOwnWindow();
  };
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', mount, { once: true });
  else mount();
}

function panelAround(): Element | undefined {
  try {
    return window.frameElement?.closest('.room-window') ?? undefined;
  } catch {
    return undefined;
  }
}

function begin(scope: Scope = document.activeElement?.closest('dialog') ?? document): (hasFailed?: boolean) => void {
  if (running.size === 0) {
    busySince = performance.now();
    failed = false;
  }
  running.set(scope, (running.get(scope) ?? 0) + 1);
  let ended = false;
  return (isFailure = false) => {
    if (ended) return;
    ended = true;
    failed ||= isFailure;
    const left = running.get(scope)! - 1;
    if (left) running.set(scope, left);
    else running.delete(scope);
  };
}

const isBusy = (): boolean => running.size > 0;
const isBusyForLong = (): boolean => isBusy() && performance.now() - busySince > LONG_MS;
const hasFailed = (): boolean => failed;

function allow(root: Scope = document): boolean {
  // A dialog that saves may stand in the outer page by now, or in none: the page still waits for it.
  const holds = (scope: Scope): boolean => scope === document || root === document || scope.contains(root) || root.contains(scope);
  if ([...running.keys()].some(holds)) {
    alert('A save or upload is still running. Wait for it to finish before closing.');
    return false;
  }
  return root.dispatchEvent(new CustomEvent('zunt:before-close', { cancelable: true, detail: { root } }));
}

function request(close: () => void, scope: Scope = document): boolean {
  const allowed = allow(scope);
  if (allowed) close();
  return allowed;
}

function bind(dialog: HTMLDialogElement | null, _ignored?: unknown, { keepOnEscape = false } = {}): void {
  if (!dialog || bound.has(dialog)) return;
  bound.add(dialog);
  const opener = document.activeElement;
  const closeButton = dialog.querySelector('button[aria-label^="Close"], button[data-window-close]');
  const close = (): void => void request(() => dialog.close(), dialog);
  dialog.addEventListener(
    'click',
    (event) => {
      if (closeButton?.contains(event.target as Node) && !allow(dialog)) stop(event);
    },
    { capture: true },
  );
  dialog.addEventListener('keydown', (event) => {
    if (keepOnEscape || !isFreeEscape(event) || (event.target as Element).closest('dialog') !== dialog) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  });
  dialog.addEventListener('cancel', (event) => {
    // A file choice inside that is given up sends the same event.
    if (event.target !== dialog) return;
    event.preventDefault();
    close();
  });
  dialog.addEventListener('close', () => {
    // The browser gives the focus back to what had it when the dialog opened; this is for when that has gone.
    if (document.activeElement === document.body && opener instanceof HTMLElement && opener.isConnected) opener.focus();
  });
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

const CLOSES_PAGE = '[data-own-close], [data-page-close]';
const CLOSE_BUTTON = 'button[aria-label="Close"], button[aria-label="Close window"], a[aria-label="Close"]';

/** Holds a press on the page's own close control while a save runs; the page itself closes. */
function passPageClose(event: Event): void {
  const target = event.target as Element;
  const control = target.closest(CLOSES_PAGE) ?? (closesByAnyButton ? standaloneClose(target) : null);
  if (!control) return;
  if (allow()) markSaved();
  else stop(event);
}

function standaloneClose(target: Element): Element | null {
  const control = target.closest<HTMLButtonElement>(CLOSE_BUTTON);
  const counts = control && !control.disabled && !control.closest('dialog, [role="dialog"], [hidden]');
  return counts && control.checkVisibility({ visibilityProperty: true }) ? control : null;
}

function closePage(): void {
  request(() => {
    markSaved();
    if (window.parent !== window) parent.postMessage({ source: 'zunt-window', type: 'done' }, location.origin);
    else if (window.zuntDesktop?.windowControl) window.zuntDesktop.windowControl('close');
    else leave();
  });
}

/** Browsers close only windows that a script opened; any other goes back. */
function leave(): void {
  closeWindowOr(() => {
    const before = location.pathname.startsWith('/admin') ? '/admin' : '/?app=1&view=mail';
    if (window.zuntGoBack) window.zuntGoBack(before);
    else location.assign(before);
  }, 300);
}

/** A page opened as a window of its own, without a close of its own, closes on Escape. */
function closeAsOwnWindow(): void {
  const query = new URLSearchParams(location.search);
  if (query.get('zuntWindow') !== '1' && query.get('own') !== '1') return;
  const isChat = location.pathname === '/ixo/helper' || (location.pathname === '/' && query.get('embed') === 'messages');
  const ownClose = `${CLOSES_PAGE}, button[aria-label="Close settings"], button[aria-label="Close window"]`;
  if (!isChat && (window.zuntDesktop?.windowControl || document.querySelector(ownClose))) return;
  if (window.parent !== window) return;
  closesByAnyButton = true;
  document.addEventListener('keydown', (event) => {
    if (!isFreeEscape(event) || document.querySelector('dialog[open]')) return;
    event.preventDefault();
    closePage();
  });
}
