import { h } from '../ui/h.ts';

/** Shows a notice in the page's region for them. A click removes it; without a duration it stays until then. */
export function showNotice(region: HTMLElement, message: string, type: '' | 'error' = '', durationMs = 3800): void {
  const notice = h('div', { class: `toast ${type}`.trim(), onclick: () => notice.remove() }, message);
  region.append(notice);
  if (durationMs > 0) setTimeout(() => notice.remove(), durationMs);
}
