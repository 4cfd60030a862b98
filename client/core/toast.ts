import { h } from '../ui/h.ts';
import { $ } from './dom.ts';

/** Shows a notice. A click removes it; without a duration it stays until then. */
export function toast(message: string, type: '' | 'error' = '', durationMs = 3800): void {
  const notice = h('div', { class: `toast ${type}`.trim(), onclick: () => notice.remove() }, message);
  $('#toastRegion').append(notice);
  if (durationMs > 0) setTimeout(() => notice.remove(), durationMs);
}
