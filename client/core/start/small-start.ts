// What the start does besides: the service worker, the links into the apps, and an installed app that opens from its icon.
import '../../windows/bridges.ts';
import { $, $$ } from '../dom.ts';

const APP_TOKEN = 'ZUNTLandApp';
const SERVICE_WORKER_DELAY_MS = 2000;

/** Registers the site's service worker, late enough not to compete with the first load. */
export function registerServiceWorker(): void {
  if (!('serviceWorker' in navigator)) return;
  const address = navigator.userAgent.includes(APP_TOKEN) ? '/service-worker?app=1' : '/service-worker';
  const register = (): void => void setTimeout(() => navigator.serviceWorker.register(address).catch(() => {}), SERVICE_WORKER_DELAY_MS);
  if (document.readyState === 'complete') register();
  else addEventListener('load', register, { once: true });
}

/** A tablet's browser, where the platform's own app would do better. */
export function openInAppWanted({
  userAgent,
  platform,
  maxTouchPoints,
}: Pick<Navigator, 'userAgent' | 'platform' | 'maxTouchPoints'> = navigator): boolean {
  const inApp = userAgent.includes(APP_TOKEN) || window.zuntDesktop || (window as { zuntPhone?: unknown }).zuntPhone;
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

/** True once when an installed app was opened from its icon and its chats have not been opened in this window yet. */
export function appStarting(): boolean {
  const { classList } = document.documentElement;
  if (!classList.contains('app-starting')) return false;
  classList.remove('app-starting');
  try {
    sessionStorage.setItem('zuntAppStarted', '1');
    return true;
  } catch {
    return false;
  }
}

/** Ends the blank screen under which an app starts on a phone. */
export function appStarted(): void {
  document.documentElement.classList.remove('app-starting-phone', 'zunt-loading');
}
