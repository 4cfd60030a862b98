// Other windows, and other people's, may have the same page on their screens.
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { api } from '../request.ts';
import type { SavedPage, ShopEditorState } from '../rules/answers.ts';
import { here, state } from '../working-record.ts';
import { adopt, isRead, pageAddress } from './page-record.ts';

/** Other windows with this page on the screen take in what was saved. */
export const tellSaved = ({ version = 0 }: SavedPage): void => tellOtherWindows('shop-page-saved', { page: pageAddress(), version });

/** Reads the page again. What was changed here stays. */
async function readOthersChanges(): Promise<void> {
  const page = pageAddress();
  const answer = await api<ShopEditorState>('GET', undefined, `${here()}${here() ? '&' : '?'}only=page`).catch(() => undefined);
  if (answer && page === pageAddress() && (answer.version ?? 0) > (state.version ?? 0)) adopt(answer);
}

export function followOtherWindows(): void {
  hearOtherWindows('shop-page-saved', ({ page, version }) => {
    if (page === pageAddress() && version > (state.version ?? 0)) void readOthersChanges();
  });
  // Somebody else may look after the shop on another device.
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden && isRead()) void readOthersChanges();
  });
}
