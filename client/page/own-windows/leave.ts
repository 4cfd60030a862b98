// How a page that shows one feature in a window of its own ends, and how it steps back inside first.

import { closeWindowOr } from '#windows/back/close-window.ts';
import { entryBefore, recordedBefore, returnToPageBefore } from '#windows/back/page-trail.ts';
import { additions, broughtAs } from '../add-to-page.ts';
import { APP_EMBED, APP_IN_PAGE } from '../page-flags.ts';
import { state } from '../state.ts';
import { tellOtherWindows } from '../window-channel.ts';
import { tellEmbeddingPage } from './embedding-page.ts';

/** How long a window that was asked to close may take before the page leaves another way. */
const CLOSING = 400;
const CITY = '/marketplace';

/** Closes this feature's window. In the full client it does nothing. */
export function closeOwnWindow(): void {
  if (!APP_EMBED) return;
  if (window !== window.top) {
    tellEmbeddingPage('done');
    return;
  }
  // A browser closes only windows that a script opened.
  const ordinaryTab = !window.opener && !window.zuntDesktop && history.length > 1;
  if (ordinaryTab) leaveOwnWindow();
  else closeOr(leaveOwnWindow);
}

/** Closes this feature's window, and the pages that stay say what happened in it. */
export function leaveWithNotice(notice: { message: string; error?: true; duration?: number }): void {
  tellOtherWindows('notice', notice);
  tellEmbeddingPage('notice', notice);
  closeOwnWindow();
}

/** Closes the whole client page. */
export function closeMainClient(): void {
  if (window.zuntDesktop?.windowControl) window.zuntDesktop.windowControl('close');
  else if (window !== window.top) parent.postMessage({ source: 'zunt-window', type: 'done', embed: APP_EMBED }, location.origin);
  else {
    closeOr(() => {
      if (window.zuntGoBack) window.zuntGoBack(CITY);
      else location.assign(CITY);
    });
  }
}

const closeOr = (leave: () => void): void => closeWindowOr(leave, CLOSING);

/** Leads to the page before, else to the mail view. */
function leaveOwnWindow(): void {
  try {
    const entry = entryBefore();
    const before = entry ? entry.address : recordedBefore();
    if (before === undefined) {
      void returnToPageBefore();
      return;
    }
    const address = before ? new URL(before, location.href) : undefined;
    if (address?.origin === location.origin && !address.searchParams.has('embed')) {
      if (entry) void returnToPageBefore();
      else location.replace(address);
      return;
    }
  } catch {
    // Without a page before there is still the mail.
  }
  location.replace(`/?app=1&view=mail${state.profile ? `&profile=${encodeURIComponent(state.profile)}` : ''}`);
}

/** One step back inside this window; false when there was none to take. */
const stepBackInWindow = (): boolean => additions().some(({ stepBack }) => stepBack?.());

/** A control by which a person ends this feature's window: the close guard holds it while a save or upload runs. */
export function markOwnClose(control: HTMLElement): void {
  if (APP_EMBED) control.dataset.ownClose = '';
}

/** Closes this feature's window once none of the dialogs is open any more. One may follow another in the same turn. */
export function closeOwnWindowWhenDone(...dialogs: HTMLDialogElement[]): void {
  if (!APP_EMBED) return;
  const closeWhenDone = (): void => {
    if (!dialogs.some(({ open }) => open)) closeOwnWindow();
  };
  for (const dialog of dialogs) {
    dialog.addEventListener('close', () => setTimeout(closeWhenDone));
    for (const close of dialog.querySelectorAll<HTMLElement>(':scope > header [aria-label^="Close"]')) markOwnClose(close);
  }
}

/** Answers the desk around this window when it asks for a step back or for the end. */
export function answerDesk(): void {
  if (!APP_IN_PAGE) return;
  addEventListener('message', ({ source, origin, data }: MessageEvent<{ source?: string; type?: string } | null>) => {
    if (source !== parent || origin !== location.origin || data?.source !== 'zunt-room') return;
    if (data.type === 'back' && stepBackInWindow()) tellEmbeddingPage('stepped');
    else if (data.type === 'back' || data.type === 'close') endWindow(data.type);
  });
}

function endWindow(asked: 'back' | 'close'): void {
  const end = broughtAs('endWindow', APP_EMBED);
  // The desk takes the window away when no answer comes.
  if (end && asked === 'back') tellEmbeddingPage('stepped');
  if (end) void end();
  else closeOwnWindow();
}
