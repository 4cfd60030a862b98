import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { showNotice } from '#ui/notice.ts';

export const $ = pageFinder<PageIds['office']>();

export function toast(message: string, type: '' | 'error' = '', durationMs?: number): void {
  showNotice($('#toastRegion'), message, type, durationMs);
}
