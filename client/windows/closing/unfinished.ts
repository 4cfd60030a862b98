// What is unfinished in this window, and what its end does to it: what can be kept is kept, what runs ends first, and only what would be
// lost all the same is asked about. Pages end without warning: by a reload, a closed window, a phone that needs the memory, or a call
// that takes the chat's place.
import { openChannel } from '../channel.ts';
import { pagesAround } from '../frames.ts';

interface Unfinished {
  /** Puts away what can be kept, at once: on this device, or by a request that outlives the page. Called whenever the page may end. */
  keep?(): unknown;
  /** Ends what runs, such as an upload, before the window shows something else. It fails when it can't. */
  finish?(): Promise<unknown>;
  /** Whether something would be lost if the page ended now. */
  isAtRisk?(): boolean;
  /** Whether something would be lost if the tab closed now. A later page in this tab goes on with it. */
  endsWithTab?(): boolean;
}

const list = new Set<Unfinished>();

/** Puts work on the list. Gives what takes it off again. */
export function unfinished(work: Unfinished): () => void {
  list.add(work);
  return () => void list.delete(work);
}

/** Whether something would be lost if this page ended now. */
export const isAtRisk = (): boolean => [...list].some((work) => work.isAtRisk?.());

/** Whether words would be gone with this page that may lie on no device. The chats that they belong to may be closed. */
export const holdsUnkeptWords = (page: Window): boolean =>
  [...(page.zuntUnkeptWords?.values() ?? [])].some(({ text, before, above = [] }) => !!(text.trim() || before?.trim() || above.length > 0));

function keepAll(): void {
  for (const work of list) work.keep?.();
}

/** So long an agreed loss holds; the page that was to leave may stay after all. */
const AGREED_MS = 5000;
let agreedUntil = 0;
/** The same for another page in this tab. */
let staysUntil = 0;

/** Ends what runs and keeps what can be kept. */
export async function endAll(): Promise<void> {
  await Promise.allSettled([...list].map((work) => work.finish?.()));
  keepAll();
}

/** This tab shows another page next, which goes on with what is kept for it. */
export function staysInTab(): void {
  staysUntil = performance.now() + AGREED_MS;
}

/** Whether this window may show another page: ends what runs, keeps what can be kept, and asks about the rest. */
export async function mayLeave(): Promise<boolean> {
  await endAll();
  staysInTab();
  if (!isAtRisk()) return true;
  const leaves = confirm('Something here is not saved yet. Leave all the same?');
  if (leaves) agreedUntil = performance.now() + AGREED_MS;
  return leaves;
}

/** One page asks all others to keep their work; each says when it begins and when it has. */
export type KeepingNews = Partial<Record<'ask' | 'begun' | 'kept', string>>;
export const keepingNews = openChannel<KeepingNews>('zunt-unfinished');
keepingNews.hear(async (news) => {
  const ask = news?.ask;
  if (!ask || list.size === 0) return;
  keepingNews.tell({ begun: ask });
  await endAll();
  keepingNews.tell({ kept: ask });
});

addEventListener('beforeunload', (event) => {
  keepAll();
  const now = performance.now();
  // Browsers don't tell a closed tab from a page that is loaded again.
  const endsTab = now > staysUntil && [...list].some((work) => work.endsWithTab?.());
  if ((isAtRisk() && now > agreedUntil) || endsTab) event.preventDefault();
});
addEventListener('pagehide', keepAll);
document.addEventListener('visibilitychange', () => document.hidden && keepAll());

/**
 * Has the pages around this one ask before they end, while `isAtRisk`: what runs in a frame ends with them, and a browser asks for a frame
 * only if somebody has pressed in it. This page itself may end without a question.
 */
export function askAround(isAtRisk: () => boolean): void {
  const around = pagesAround().slice(1);
  const ask = (event: Event): void => {
    if (isAtRisk()) event.preventDefault();
  };
  for (const page of around) page.addEventListener('beforeunload', ask);
  addEventListener('pagehide', () => {
    for (const page of around) page.removeEventListener('beforeunload', ask);
  });
}
