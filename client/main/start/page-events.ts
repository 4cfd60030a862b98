// What the page listens to beside its own controls: the desk around it, other windows, the keyboard, its own coming and going.

import { broughtAs } from '#page/add-to-page.ts';
import { followTextSize, TEXT_SIZE_KEY } from '#page/device/text-size.ts';
import { toast } from '#page/drawing/toast.ts';
import { answerDesk } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { openChannel } from '#windows/channel.ts';
import { $ } from '../dom.ts';
import { showHeaderRole } from '../shell/header-role.ts';
import { showTextSize } from '../shell/text-size.ts';
import { closeMobileNav } from '../shell/views.ts';
import { loginAsked, noteSignIn, sessionCalls } from './session.ts';

/** Areas that are pages of the site. */
const SITE_AREAS: Record<string, readonly [path: string, title: string]> = {
  shop: ['/my-shop', 'Shop'],
  trading: ['/exchange#exTradingScreen', 'TRADING'],
  search: ['/search', 'AI Search'],
};

/** Opens an area for a window on the desk. For anything that is no area, the window makes way. */
function goTo(area: string, asking: { remove(): void }): true {
  const open = broughtAs('places', area);
  if (open) void open(asking);
  else if (Object.hasOwn(SITE_AREAS, area))
    void import('../own-windows/land-window.ts').then((land) => land.openLandFrame(...SITE_AREAS[area]!));
  else asking.remove();
  return true;
}

/** The person may have signed in or out elsewhere. */
function lookAgain(): void {
  void showHeaderRole();
  if (loginAsked) void sessionCalls.initMailboxes();
}

function showTextSizeAgain(): void {
  followTextSize();
  showTextSize();
}

export function installPageEvents(): void {
  window.zuntWindowGoto = goTo;
  answerDesk();

  openChannel<string>('zunt-signed-in').hear((news) => {
    if (news === 'signed in' || news === 'administration entered') noteSignIn();
    lookAgain();
  });
  // A window that sent something closes before it could say so.
  if (!APP_EMBED) {
    window.zuntShowsNotices = true;
    hearOtherWindows('notice', ({ message, error, duration }) => toast(String(message ?? ''), error === true ? 'error' : '', duration));
  }
  hearOtherWindows('mailbox-activated', () => !sessionCalls.mailboxesReady && void sessionCalls.initMailboxes());
  document.addEventListener('visibilitychange', () => !document.hidden && lookAgain());
  addEventListener('pageshow', () => void showHeaderRole());
  addEventListener('focus', () => void showHeaderRole());
  addEventListener('storage', ({ key }) => (key === TEXT_SIZE_KEY || key === null) && showTextSizeAgain());
  addEventListener('message', (event) => {
    if (event.data?.source === 'zunt-cards') void import('../own-windows/card-window.ts').then(({ onCardMessage }) => onCardMessage(event));
  });
  // Browsers leave a control half out of sight when the keyboard comes to it.
  document.addEventListener('focusin', ({ target }) => {
    const control = target as Element;
    if (control.matches(':focus-visible:not(input, textarea, [contenteditable])'))
      control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });
  document.addEventListener('keydown', (event) => {
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'k') {
      event.preventDefault();
      $('#globalSearch').focus();
    } else if (event.key === 'Escape') closeMobileNav();
  });
}
