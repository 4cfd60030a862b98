// Everything that is changed is saved as the page's draft, shortly after: one save at a time, in the order of the changes.
import { ApiError } from '#page/asking/ask-server.ts';
import { saveChanges } from '#page/forms/save-changes.ts';
import { type Change, changesBetween, withChanges } from '#page/rules/record-changes.ts';
import { busy } from '#page/sending/busy.ts';
import { AGAIN_AFTER } from '#page/sending/request-ids.ts';
import { mayRetry, retry } from '#page/waiting/retry.ts';
import { whenStill } from '../canvas/drag-time.ts';
import { named } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { api, soonFirst } from '../request.ts';
import type { PageSave, SavedPage } from '../rules/answers.ts';
import { pageWords, type SentPage, takenBack } from '../rules/page-merge.ts';
import { saveChain } from '../rules/save-chain.ts';
import { drawStatus, say, show } from '../status.ts';
import { here, state } from '../working-record.ts';
import { tellSaved, whileSaving } from './other-windows.ts';
import { adopt, isRead, pageToSave } from './page-record.ts';
import { letGo } from './taken-away.ts';

interface Copy extends SentPage {
  path: string;
}

/** Made while an earlier save was still on its way. */
let waiting: Copy[] = [];
/** Of this one nobody has heard yet whether it came. */
let lastSent: Copy | undefined;

/** Whether the last save failed. */
let hasFailed = false;

/** A server that is out of reach comes back without a word. */
const LOOK_AGAIN_MS = 15_000;
let lookingAgain: ReturnType<typeof setTimeout> | undefined;
function saveWhatWaits(): void {
  if (isRead() && !chain.isSettled()) void save();
}

/** The save of the open page that may have reached the server without an answer. */
export const unheard = (): SentPage | undefined => (lastSent?.path === here() ? lastSent : undefined);

const WORDS = pageWords((id) => {
  const block = [...state.page.blocks, ...(state.saved?.blocks ?? [])].find((one) => one.id === id);
  return block ? named(block) : 'Block';
});

const chain = saveChain<Copy, SavedPage>({
  copy() {
    const page = pageToSave();
    const copy = { page, path: here(), known: state.known ?? page };
    waiting.push(copy);
    return copy;
  },
  isSamePage: (later, earlier) => later.path === earlier.path,
  async send(copy) {
    waiting = waiting.slice(waiting.indexOf(copy) + 1);
    const { page, path, known } = copy;
    let back = lastSent?.path === path ? takenBack(lastSent, known, page) : [];
    lastSent = copy;
    whileSaving(true);
    const edit = { before: known, after: page, record: `shop-page${path}` };
    const put = (wanted: readonly Change[]): Promise<SavedPage> => {
      const changes = [...wanted, ...back];
      back = [];
      const signal = soonFirst();
      return busy(() => retry(() => api<SavedPage>('PUT', { page, changes } satisfies PageSave, path, signal()), { waits: AGAIN_AFTER }));
    };
    const answer = await saveChanges(edit, put, WORDS);
    if (!answer) throw new Error('Not saved: somebody else changed the same');
    await whenStill();
    return answer;
  },
  taken(answer, sent, isNewest) {
    hasFailed = false;
    offerSignIn(false);
    whileSaving(false);
    lastSent = undefined;
    // What this window has just saved is no change of somebody else's to the next save.
    const changes = changesBetween(sent.known, sent.page);
    for (const copy of waiting) if (copy.path === sent.path) copy.known = withChanges(copy.known, changes, { insist: true }).record;
    // Another page may have been opened since.
    if (sent.path !== here()) return;
    if (answer.version !== state.version) tellSaved();
    // What others changed may have come on the screen since the copy was made.
    adopt(answer, withChanges(state.known ?? sent.known, changes, { insist: true }).record);
    if (isNewest) drawStatus();
  },
  failed(failure) {
    hasFailed = true;
    clearTimeout(lookingAgain);
    if (mayRetry(failure)) lookingAgain = setTimeout(saveWhatWaits, LOOK_AGAIN_MS);
    else lastSent = undefined;
    whileSaving(false);
    say(failure.message, true);
    const status = failure instanceof ApiError && failure.status;
    offerSignIn(status === 401);
    // Taken away in another window: nothing of it holds the seller back from opening another page.
    if (status === 404 && here()) dropSaves();
  },
  clock: {
    start(work, time) {
      const stopped = new AbortController();
      const begin = async (): Promise<void> => {
        await whenStill();
        if (!stopped.signal.aborted) work();
      };
      setTimeout(() => void begin(), time);
      return stopped;
    },
    stop: (timer) => (timer as AbortController).abort(),
  },
});

/** Whose session has ended signs in beside the page, which keeps what was changed meanwhile. */
function offerSignIn(isNeeded: boolean): void {
  const link = $('#peSignIn');
  link.hidden = !isNeeded;
  link.href = `/register?next=${encodeURIComponent(location.pathname + location.search)}&relogin=1#login`;
}

/** Every step that changes the page ends with this. */
export function changed(): void {
  show('Saving…');
  if (isRead()) chain.change();
  hub.draw?.();
}

/** Saves the page in its present state; false when that failed. */
export async function save(): Promise<boolean> {
  if (isRead()) return chain.save();
  say('The page is not available', true);
  return false;
}

/**
 * Sees to it that everything on the screen is saved. Whoever leaves or replaces the page asks first. Of a page that somebody else took away
 * nothing waits any more, though its last save failed.
 */
export async function saved(): Promise<boolean> {
  // A wall's folder still comes onto this page.
  await hub.foldersMade?.();
  return (await chain.saved()) || chain.isSettled();
}

/** Whether the server has everything that is on the screen. */
export const isSettled = (): boolean => chain.isSettled();

/** Whether changes wait here because they can't be saved now: then nothing that is sent as the page goes would arrive either. */
export const isHeldBack = (): boolean => !chain.isSettled() && (hasFailed || !navigator.onLine);

/** Drops what waits to be saved on a page that was taken away. */
export function dropSaves(): void {
  waiting = [];
  whileSaving(false);
  chain.reset();
}

export function bindSaving(): void {
  $('#peAiText').addEventListener('input', () => {
    if (isRead()) chain.change();
    show('Unsaved instructions');
  });
  $('#peProps').addEventListener('focusout', () => {
    if (letGo()) changed();
  });
  document.addEventListener('visibilitychange', () => {
    // Back from signing in again.
    if (!document.hidden && !$('#peSignIn').hidden) void save();
  });
  // What could not be saved without a line goes as soon as there is one.
  window.addEventListener('online', saveWhatWaits);
}
