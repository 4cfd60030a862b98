import { showNotice } from '#ui/notice.ts';
import { $ } from '../dom.ts';

/** Shows a notice. A click removes it; without a duration it stays until then. */
export function toast(message: string, type: '' | 'error' = '', durationMs?: number): void {
  showNotice($('#toastRegion'), message, type, durationMs);
}
