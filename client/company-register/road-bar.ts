import type { CompanyApplication } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { ROAD, ROAD_AT } from './rules/road.ts';

/** The company road: what is done, what is at hand and what follows. */
export function roadBar(status?: CompanyApplication['status']): HTMLElement {
  const at = status ? ROAD_AT[status] : 0;
  return h(
    'ol',
    { class: 'xr-road', 'aria-label': 'The company road' },
    ROAD.map((label, place) =>
      h(
        'li',
        { class: place < at ? 'is-done' : undefined, 'aria-current': place === at && 'step' },
        place < at ? h('span', {}, icon('i-check'), h('span', { class: 'visually-hidden' }, '✓')) : h('span', {}, String(place + 1)),
        h('span', { class: 'name' }, label),
      ),
    ),
  );
}
