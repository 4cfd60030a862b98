// The two grips that make the folders and the message list wider or narrower, or close them.

import { recall, remember } from '#page/device/device-storage.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { COLUMN_GRIPS, type ColumnGrip, readWidth, settledWidth, widestColumn } from './rules/columns.ts';

const KEY_STEP = 24;
const roomForColumns = matchMedia('(min-width: 701px)');

/** The element whose layout the width sets, the column itself, and where its grip stands. */
const placesOf = ({ name }: ColumnGrip): { host: HTMLElement; column: HTMLElement; place: HTMLElement } =>
  name === 'folders'
    ? { host: $('#mailNav').parentElement!, column: $('#mailNav'), place: $('.main-surface')! }
    : { host: $('#mailView'), column: $('.message-list-panel')!, place: $('#mailView') };

/** Sets a column's width: 0 closes it, none at all leaves it to the page. */
function sizeColumn(grip: ColumnGrip, width: number | undefined): void {
  const { host } = placesOf(grip);
  if (width === undefined) {
    delete host.dataset[grip.name];
    host.style.removeProperty(`--${grip.name}`);
  } else {
    host.dataset[grip.name] = width > 0 ? 'open' : 'closed';
    host.style.setProperty(`--${grip.name}`, `${width}px`);
  }
}

function resetColumn(grip: ColumnGrip): void {
  sizeColumn(grip, undefined);
  remember(grip.storageKey, undefined);
}

/** A new list is never invisible: a closed column opens again. */
export function bringBackMessageList(): void {
  if ($('#mailView').dataset.list === 'closed') resetColumn(COLUMN_GRIPS.find(({ name }) => name === 'list')!);
}

export function mailColumnGrips(): void {
  if (APP_EMBED && APP_EMBED !== 'mail') return;
  for (const grip of COLUMN_GRIPS) addGrip(grip);
}

function addGrip(grip: ColumnGrip): void {
  const { host, column, place } = placesOf(grip);
  const width = (): number => column.getBoundingClientRect().width;
  const viewWidth = (): number => $('#mailView').clientWidth;
  const element = h('div', {
    class: `column-grip column-grip-${grip.name}`,
    role: 'separator',
    tabindex: '0',
    title: grip.label,
    'aria-label': grip.label,
    'aria-orientation': 'vertical',
    'aria-valuemin': '0',
  });

  const placeGrip = (): void => {
    const { display, position } = getComputedStyle(column);
    const shown = display !== 'none' && position !== 'fixed' && $('#mailView').getClientRects().length > 0;
    const inColumns = grip.name === 'folders' || getComputedStyle(place).gridTemplateColumns.includes(' ');
    const now = Math.round(width());
    const widest = widestColumn(grip, viewWidth());
    element.hidden = !shown || !inColumns || !roomForColumns.matches;
    element.setAttribute('aria-valuenow', String(now));
    element.setAttribute('aria-valuemax', String(widest));
    if (grip.name === 'list') element.style.left = `${now}px`;
  };
  const settle = (wanted: number): void => {
    const settled = settledWidth(grip, wanted, viewWidth());
    sizeColumn(grip, settled);
    remember(grip.storageKey, String(Math.round(settled)));
    placeGrip();
  };

  let from = 0;
  let widest = 0;
  gesture(element, {
    start: ({ clientX }) => {
      const { left } = column.getBoundingClientRect();
      from = width() || Math.max(0, clientX - left);
      widest = widestColumn(grip, viewWidth());
      element.classList.add('dragging');
      return true;
    },
    move: ({ x }) => sizeColumn(grip, Math.min(Math.max(0, from + x), widest)),
    end: ({ x }) => {
      element.classList.remove('dragging');
      // A press alone, as in a double click, changes nothing.
      if (x !== 0) settle(Math.max(0, from + x));
    },
  });
  // A double press would choose words beside it, and the browser would drag those with the next pull.
  element.addEventListener('mousedown', (event) => event.detail > 1 && event.preventDefault());
  element.addEventListener('keydown', ({ key }) => {
    const now = width();
    if (key === 'ArrowLeft') settle(Math.max(0, now - KEY_STEP));
    // A closed column opens with one press.
    if (key === 'ArrowRight') settle(Math.max(now + KEY_STEP, grip.closesBelow));
  });
  element.addEventListener('dblclick', () => {
    resetColumn(grip);
    placeGrip();
  });

  sizeColumn(grip, readWidth(recall(grip.storageKey)));
  place.append(element);
  placeGrip();
  const sizes = new ResizeObserver(placeGrip);
  sizes.observe(host);
  sizes.observe(column);
  addEventListener('resize', placeGrip);
}
