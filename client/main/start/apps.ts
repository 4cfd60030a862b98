// The platform's own apps: the links that lead into them, and one that opens from its icon.
import '#windows/apps/app-bridges.ts';
import { $$ } from '#page/dom.ts';
import { $ } from '../dom.ts';

/** How the apps name themselves in `navigator.userAgent`. */
const APP_TOKEN = 'ZUNTLandApp';

/** A tablet's browser, where the platform's own app would do better. */
export function openInAppWanted({
  userAgent,
  platform,
  maxTouchPoints,
}: Pick<Navigator, 'userAgent' | 'platform' | 'maxTouchPoints'> = navigator): boolean {
  const inApp = userAgent.includes(APP_TOKEN) || window.zuntDesktop || window.zuntPhone;
  if (inApp || /iPhone|iPod/.test(userAgent)) return false;
  return userAgent.includes('iPad') || (/Mac/.test(userAgent + platform) && maxTouchPoints > 1);
}

const openInAppAddress = (path: string): string => `zuntland://open?path=${encodeURIComponent(path)}`;

export function showOpenInApp(): void {
  if (!openInAppWanted()) return;
  for (const link of $$<HTMLAnchorElement>('[data-open-in-app]')) {
    link.href = openInAppAddress(location.pathname + location.search);
    link.hidden = false;
  }
}

export function showAppSwitch(): void {
  $('#appSwitch').hidden = true;
}

/** Ends the blank screen under which an app starts on a phone. */
export function appStarted(): void {
  document.documentElement.classList.remove('app-starting-phone', 'zunt-loading');
}
