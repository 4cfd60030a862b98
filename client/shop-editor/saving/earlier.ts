// Earlier states of the open page: each layout, and whatever takes much away with one press, leaves the page before it here. "Undo" goes
// from one to the next older one, and after the oldest to the newest again, so nothing that was ever shown is lost.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { kept } from '../canvas/arrangement.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import type { ShopPageDraft } from '../rules/record.ts';
import { say } from '../status.ts';
import { state } from '../working-record.ts';
import { readOthersChanges } from './other-windows.ts';
import { pageAddress } from './page-record.ts';
import { changed, saved } from './saving.ts';

const MOST = 12;
/** A tab keeps some five million letters, of all that it remembers. */
const LONGEST = 2_000_000;

/** They outlive a reload of this tab, the oldest first. */
const key = (): string => `zunt-page-earlier ${pageAddress()}`;
const earlier = (): ShopPageDraft[] => JSON.parse(recallForTab(key()) ?? '[]') as ShopPageDraft[];

function keep(states: readonly ShopPageDraft[]): void {
  const newest = states.slice(-MOST);
  while (newest.length > 1 && JSON.stringify(newest).length > LONGEST) newest.shift();
  rememberForTab(key(), newest.length ? JSON.stringify(newest) : undefined);
  offerUndo();
}

/** What "Undo" brought last: who writes on in it goes back to it first. */
let restored: { address: string; page: ShopPageDraft } | undefined;
const now = (): ShopPageDraft => {
  const { instruction: _, ...page } = kept();
  return page;
};

/** There is a way back where another page was kept than the one on the screen. */
function offerUndo(): void {
  const page = now();
  $('#peUndo').hidden = !earlier().some((one) => !isSame(one, page));
}

const withLast = (states: readonly ShopPageDraft[], page: ShopPageDraft): ShopPageDraft[] => [
  ...states.filter((one) => !isSame(one, page)),
  page,
];

/** Keeps the page as it is, before much of it goes. Gives what forgets it again, for a change that may not come. */
export function keepEarlier(page = now(), isCertain = true): () => void {
  const before = earlier();
  keep(withLast(before, page));
  restored = undefined;
  if (isCertain) $('#peUndo').hidden = false;
  return () => keep(before);
}

async function undo(): Promise<void> {
  // Nothing is written on a page that is about to go.
  $('#pe').inert = true;
  try {
    await goBack();
  } finally {
    $('#pe').inert = false;
  }
}

async function goBack(): Promise<void> {
  // What others have saved since this screen last heard of them is on the page that is kept.
  if (!(await saved())) return;
  await readOthersChanges();
  let states = earlier();
  const page = now();
  if (!states.some((one) => isSame(one, page))) {
    if (restored?.address === pageAddress()) states = withLast(states, restored.page);
    states = withLast(states, page);
  }
  const place = states.findIndex((one) => isSame(one, page));
  const next = place > 0 ? place - 1 : states.length - 1;
  if (next === place) return say('There is no earlier state of this page');
  state.page = structuredClone(states[next]!);
  state.selected = '';
  changed();
  states[next] = now();
  restored = { address: pageAddress(), page: states[next] };
  keep(states);
}

export function bindUndo(): void {
  hub.offerUndo = offerUndo;
  $('#peUndo').addEventListener('click', () => void undo());
}
