// Which page of the site stood in this tab before. Pages of every release keep the same records under the same names.
import { backFromSteps, stepsInPage } from './back-entries.ts';

const LEFT_KEY = 'zunt-left';
/** A record of the page left counts for the page that follows at once. */
const TRUSTED = 10_000;

const here = (): string => location.pathname + location.search;
const isRecord = (value: unknown): value is Record<string, unknown> => value === undefined || value === null || typeof value === 'object';

/** Where the browser does not list its history, the page before this one; else empty. */
let trailed = '';

/** Notes this page for the pages that follow, and works out the one before it. */
export function rememberThisPage(): void {
  const top = window === window.top;
  if (top) addEventListener('pagehide', notePageLeft);
  try {
    if (window.navigation) stampEntry(window.navigation);
    else if (top) trailed = pageLeftBefore();
  } catch {
    // The records stay as they were.
  }
}

/** The page that a sign-in led to has taken its place. */
const SIGN_IN = '/register';

function notePageLeft(): void {
  if (location.pathname === SIGN_IN) return;
  try {
    sessionStorage.setItem(LEFT_KEY, JSON.stringify({ path: here(), at: Date.now() }));
  } catch {
    // This tab keeps nothing; the ways back use their fixed addresses.
  }
}

function stampEntry(navigation: Navigation): void {
  const state: unknown = navigation.currentEntry?.getState();
  if (isRecord(state) && !state?.zuntPage) navigation.updateCurrentEntry({ state: { ...state, zuntPage: here() } });
}

function pageLeftBefore(): string {
  const state: unknown = history.state;
  if (isRecord(state) && typeof state?.zuntBefore === 'string') return state.zuntBefore;
  const left = JSON.parse(sessionStorage.getItem(LEFT_KEY) ?? 'null') as { path?: unknown; at?: number } | null;
  const [arrival] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const fresh = !!left && (!arrival || arrival.type === 'navigate') && Date.now() - Number(left.at) < TRUSTED;
  const before = fresh ? String(left.path) : '';
  if (isRecord(state)) history.replaceState({ ...state, zuntBefore: before }, '');
  return before;
}

/** The page before as this window's own history names it: without an address where the browser withholds that; undefined without one. */
export function entryBefore(): { address?: string } | undefined {
  const { navigation } = window;
  const index = (navigation?.currentEntry?.index ?? -1) - stepsInPage();
  const entry = index > 0 ? navigation.entries()[index - 1] : undefined;
  if (!entry) return undefined;
  const stamp = (entry.getState() as { zuntPage?: string } | null | undefined)?.zuntPage;
  return { address: entry.url ?? stamp };
}

/** The page before by the records of the site and the browser's word; empty when neither knows one. */
export function recordedBefore(): string {
  if (trailed) return trailed;
  const { referrer } = document;
  const isSignIn = referrer.startsWith(location.origin) && new URL(referrer).pathname === SIGN_IN;
  return isSignIn ? '' : referrer;
}

/** Whether somebody was asked about unsaved work, and stayed. */
let hasStayed = false;
addEventListener('beforeunload', (event) => {
  setTimeout(() => {
    hasStayed ||= event.defaultPrevented;
  });
});

export async function returnToPageBefore(): Promise<void> {
  // The way back over the entries of what has just closed would break this one off.
  await backFromSteps();
  const steps = 1 + stepsInPage();
  const { navigation } = window;
  const before = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - steps];
  // Pressed again while the page before is on its way, this leads there and no further.
  // Chromium takes it for the same press also after somebody stayed.
  if (before && !hasStayed) for (const end of Object.values(navigation.traverseTo(before.key))) end?.catch(() => {});
  else history.go(-steps);
}
