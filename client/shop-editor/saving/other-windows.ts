// Other windows, and other people's, may have the same page on their screens.
import { isSame } from '#page/rules/record-changes.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { hub } from '../hub.ts';
import { api } from '../request.ts';
import type { ShopEditorState } from '../rules/answers.ts';
import { drawStatus } from '../status.ts';
import { pageAlone, state } from '../working-record.ts';
import { adopt, isRead, pageAddress, pageToSave } from './page-record.ts';

const recordName = (): string => `shop-page${pageAddress()}`;

/** Other windows with this page on the screen take in what was saved. */
export const tellSaved = (): void => tellOtherWindows('record-saved', { record: recordName() });

let isSaving = false;
let isPutOff = false;

/** The answer to a save brings what others changed. What is read meanwhile may hold the save or not, and nobody could tell whose it is. */
export function whileSaving(on: boolean): void {
  isSaving = on;
  if (on || !isPutOff) return;
  isPutOff = false;
  void readOthersChanges();
}

/** Reads the page again. What was changed here stays. */
export async function readOthersChanges(): Promise<void> {
  isPutOff = isSaving;
  if (isSaving) return;
  const page = pageAddress();
  const answer = await api<ShopEditorState>('GET', undefined, pageAlone()).catch(() => undefined);
  // Before this page was read nobody goes on to another one, which the late answer would cover.
  if (!answer || !isRead() || page !== pageAddress()) return;
  if (answer.pages && !isSame(answer.pages, state.pages)) {
    state.pages = answer.pages;
    hub.drawPages?.();
    hub.draw?.();
  }
  if ((answer.version ?? 0) <= (state.version ?? 0)) return;
  isPutOff = isSaving;
  if (isSaving) return;
  adopt(answer);
  if (isSame(state.saved, pageToSave())) drawStatus();
}

const LOOK_AGAIN_MS = 15_000;

export function followOtherWindows(): void {
  hearOtherWindows('record-saved', ({ record }) => {
    if (record === recordName()) void readOthersChanges();
  });
  // Somebody else may look after the shop on another device.
  const look = (): void => {
    if (!document.hidden && isRead()) void readOthersChanges();
  };
  document.addEventListener('visibilitychange', look);
  setInterval(look, LOOK_AGAIN_MS);
}
