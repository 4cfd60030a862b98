import { h } from '#ui/h.ts';
import { bank } from './page.ts';
import { columnsOf, panesOf, sideOf } from './rules/panes.ts';

const OPENS_PANE = 'h2, .bk-st-head, .bk-pos-history, .bk-bar:has(> h2)';

/** Puts a screen's parts into panes and these into columns, where the screen is laid out so. */
export function arrange(tile: string, parts: readonly HTMLElement[]): HTMLElement[] {
  const isAside = sideOf(tile, bank.back);
  if (!isAside || !parts.length) {
    delete bank.view.dataset.cols;
    return [...parts];
  }
  bank.view.dataset.cols = tile;
  const panes = panesOf(parts.map((part) => ({ part, opens: part.matches(OPENS_PANE) }))).map((group) => {
    const [head, bar, ...rest] = group.map(({ part }) => part);
    const hasTop = head!.matches('.bk-st-head') && bar?.matches('.bk-bar');
    return {
      isReview: group.some(({ part }) => part.matches('[data-kyc]')),
      pane: h('section', { class: 'bk-pane' }, hasTop ? [h('div', { class: 'bk-pane-top' }, head, bar), ...rest] : [head, bar, ...rest]),
    };
  });
  const [main, side] = columnsOf(panes, isAside);
  const column = (of: typeof panes): HTMLElement =>
    h(
      'div',
      { class: 'bk-col' },
      of.map(({ pane }) => pane),
    );
  return [side.length ? h('div', { class: 'bk-cols' }, column(main), column(side)) : column(main)];
}
