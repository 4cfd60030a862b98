// What was not saved when the page goes is sent after it, and kept in this tab in case it is only loaded again.
import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { type Change, changesBetween, isSame, valueAt } from '#page/rules/record-changes.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import type { PageSave } from '../rules/answers.ts';
import { keptPage, stillMeant, takenBack } from '../rules/page-merge.ts';
import { state } from '../working-record.ts';
import { pageAddress, pageToSave } from './page-record.ts';
import { isHeldBack, unheard } from './saving.ts';

/** Browsers send no more than 64 kB for a page that has gone. */
const AFTER_LEAVING = 60_000;

function keepUnsaved(): void {
  // What is still being written counts as well.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const sent = unheard();
  const { known } = state;
  if (!known) return;
  const now = pageToSave();
  const changes = [
    ...changesBetween(known, now).map((change): Change => ({ ...change, sent: valueAt(sent?.page, change.path) })),
    ...(sent ? takenBack(sent, known, now) : []),
  ];
  if (changes.length === 0) return;
  const body = JSON.stringify({ changes } satisfies PageSave);
  rememberForTab(pageAddress(), JSON.stringify(changes));
  if (body.length > AFTER_LEAVING) return;
  const headers = { 'Content-Type': 'application/json' };
  void fetchAsOwner(pageAddress(), { method: 'PUT', keepalive: true, headers, body }).catch(() => undefined);
}

/** Puts back what a reload of this tab left unsaved; true when there was something. */
export function takeUnsaved(): boolean {
  const kept = recallForTab(pageAddress());
  if (!kept || !state.saved) return false;
  rememberForTab(pageAddress(), undefined);
  const { known, page } = keptPage(state.saved, stillMeant(state.saved, JSON.parse(kept) as Change[]));
  state.known = known;
  state.page = page;
  return !isSame(page, state.saved);
}

export function followLeaving(): void {
  window.addEventListener('pagehide', keepUnsaved);
  unfinished({ endsWithTab: isHeldBack });
}
