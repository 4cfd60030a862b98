import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';

/** What stands in place of the mail list when there is nothing to list: a symbol, one line, one sentence. */
export function listState(title: string, message: string, symbol: IconName = 'i-mail-open'): HTMLElement {
  return h('div', { class: 'state' }, icon(symbol), h('h3', {}, title), h('p', {}, message));
}
