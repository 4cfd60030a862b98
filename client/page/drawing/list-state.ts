import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';

/** What stands in place of a list when there is nothing to list: a symbol, one line, one sentence, and a way to try again. */
export function listState(title: string, message: string, symbol: IconName = 'i-mail-open', again?: () => unknown): HTMLElement {
  const button = again && h('button', { class: 'button', type: 'button', onclick: () => void again() }, 'Try again');
  return h('div', { class: 'state' }, icon(symbol), h('h3', {}, title), h('p', {}, message), button);
}
