import { pageFinder } from '#page/find.ts';
import { showNotice } from '#page/notice.ts';
import type { PageIds } from '#page/page-ids.ts';

export const $ = pageFinder<PageIds['office']>();

export function toast(message: string, type: '' | 'error' = '', durationMs?: number): void {
  showNotice($('#toastRegion'), message, type, durationMs);
}
