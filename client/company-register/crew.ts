// A company's crew: the Managing Board, and beside it what the platform is.
import { h } from '#ui/h.ts';
import { boardView } from './board.ts';
import { platformPanel } from './platform-panel.ts';
import type { BoardRecord } from './rules/page-config.ts';

export const crew = (board: readonly BoardRecord[], ...more: HTMLElement[]): HTMLElement =>
  h(
    'section',
    { class: 'xr-crew', 'aria-label': 'Robots and their activities' },
    h('div', {}, board.length > 0 && [h('h3', {}, 'Managing Board'), boardView(board)], more),
    platformPanel(),
  );
