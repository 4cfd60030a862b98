// Runs before anything of the page is drawn, so that its first paint is already right, and asks for what the page shows first while
// its script is still on its way. It waits for nothing.
import type {} from '#page/asking/ask-ahead.ts';
import { ASKED_FIRST_KEY, askedFirst } from '#page/rules/asked-first.ts';
import { isSmallScreen } from '#windows/rules/device.ts';
import { bankReturn, compactSize, ownWindowMarks, plainAddress } from '../rules/bootstrap-marks.ts';
import { lastStores } from '../rules/last-stores.ts';

const query = new URLSearchParams(location.search);
const framed = window !== window.top;
const root = document.documentElement;
const phone = isSmallScreen(screen);
const shownAs = (...modes: string[]): boolean => modes.some((mode) => matchMedia(`(display-mode: ${mode})`).matches);
const installedWindow = (): boolean => shownAs('standalone', 'window-controls-overlay');

/** Storage can be closed to the page; what depends on it is then left out. */
function attempt(work: () => void): void {
  try {
    work();
  } catch {
    // The page works without it.
  }
}

/** Runs `work` once the whole markup is there. */
function whenParsed(work: () => void): void {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', work, { once: true });
  else work();
}

attempt(() => {
  // The administration has a session of its own; the office desk asks for nothing itself.
  if (location.pathname !== '/' || query.get('as') === 'admin') return;
  const headers = { 'Content-Type': 'application/json' };
  const asked = askedFirst(localStorage.getItem(ASKED_FIRST_KEY), query).map((path) => [path, fetch(path, { headers })] as const);
  // Whoever takes an answer hears of its failure.
  for (const [, answer] of asked) answer.catch(() => {});
  window.zuntAskedAhead = new Map(asked);
});

attempt(() => {
  // A first visit brings the sheet in the markup. The file is fetched once there is time, and later pages come without it.
  const { file } = root.querySelector<HTMLElement>('style[data-file]')?.dataset ?? {};
  if (file) addEventListener('load', () => setTimeout(() => fetch(file).catch(() => {}), 3000), { once: true });
});

attempt(() => {
  const size = Number(localStorage.getItem('zunt-text-size'));
  if (size >= 0.8 && size <= 1.5) root.style.setProperty('--zunt-text', String(size));
});

attempt(() => {
  if (lastStores(localStorage.getItem('zuntLastStores')).length > 0) root.classList.add('has-last-stores');
});

const marks = ownWindowMarks({
  query,
  framed,
  userAgent: navigator.userAgent,
  platform: navigator.platform,
  touchPoints: navigator.maxTouchPoints,
  overPage() {
    try {
      return !!window.frameElement?.closest('.contact-incubator-over');
    } catch {
      return false;
    }
  },
});
root.classList.add(...marks.root);
document.body.classList.add(...marks.body);
if (marks.title) document.title = marks.title;
if (marks.withoutAssistant) document.body.dataset.ixoMount = '0';
if (marks.body.includes('embed-in-page')) {
  whenParsed(() => {
    const close = document.getElementById('contactIncubatorClose');
    if (close) document.getElementById('contactIncubatorRail')?.prepend(close);
  });
}

attempt(() => {
  const apps = window as Window & { __zuntKeepInApp?: unknown };
  const homeScreen = (navigator as { standalone?: boolean }).standalone;
  const app = apps.zuntDesktop || apps.zuntPhone || apps.__zuntKeepInApp || navigator.userAgent.includes('ZUNTLandApp') || homeScreen;
  if (framed || window.opener || !plainAddress(query) || !(app || installedWindow()) || sessionStorage.getItem('zuntAppStarted')) return;
  root.classList.add('app-starting');
  if (phone) root.classList.add('app-starting-phone', 'zunt-loading');
});

attempt(() => {
  if (!marks.waits) return;
  const began = performance.now();
  const layer = document.createElement('div');
  layer.className = 'zunt-window-wait';
  layer.setAttribute('role', 'status');
  layer.innerHTML = '<i></i><p hidden>This window did not open. <button class="button" type="button">Try again</button></p>';
  const late = layer.querySelector('p')!;
  late.querySelector('button')!.onclick = () => location.reload();
  document.body.append(layer);
  const checks = setInterval(() => {
    const shown =
      document.querySelector('dialog[open]') || (query.get('embed') === 'messages' && !document.body.classList.contains('zunt-loading'));
    if (shown) {
      clearInterval(checks);
      layer.remove();
    } else if (performance.now() - began > 20_000) late.hidden = false;
  }, 250);
});

attempt(() => {
  if (query.get('app') !== '1' || query.has('embed')) return;
  const address = bankReturn(sessionStorage.getItem('zunt-bank-return'), location.origin);
  if (!address) return;
  whenParsed(() => {
    if (document.getElementById('zunt-return-bank')) return;
    const link = document.createElement('a');
    link.id = 'zunt-return-bank';
    link.className = 'button';
    link.href = address;
    link.textContent = 'Back to Bank';
    link.setAttribute('aria-label', 'Return to your bank');
    document.body.append(link);
  });
});

attempt(() => {
  if (framed || query.get('own') !== '1' || phone || !installedWindow() || sessionStorage.getItem('zunt-compact-launch')) return;
  sessionStorage.setItem('zunt-compact-launch', '1');
  resizeTo(...compactSize(outerWidth, outerHeight));
});
