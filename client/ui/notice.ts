import { h } from './h.ts';

/** Shows a notice in the page's region for them. A click removes it; without a duration it stays until then. */
export function showNotice(region: HTMLElement, message: string, type: '' | 'error' = '', durationMs = 3800): void {
  const stays = durationMs <= 0;
  // The keyboard must be able to send away what does not go by itself.
  const notice = h(stays ? 'button' : 'div', { class: `toast ${type}`.trim(), onclick: () => notice.remove() }, message);
  region.append(notice);
  if (!stays) setTimeout(() => notice.remove(), durationMs);
}
