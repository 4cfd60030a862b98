// On wide screens the open message's action bar stands in the top bar of the page, above its message. In the markup it follows the
// list, so that the keyboard comes from a message to what can be done with it.

import { APP_EMBED } from '#page/page-flags.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { bindMailActionGlass, markMailGlassKeys } from './action-glass.ts';
import { $ } from './dom.ts';

interface Bar {
  bar: HTMLElement;
  /** The part of the reader that the bar belongs to. */
  pane: HTMLElement;
  hiddenAtStart: boolean;
  /** Marks the bar's place in the reader. */
  place: Comment;
  reset(inside?: Element): void;
}

export function bindMailHeaderActions(): void {
  const host = $('#mailHeaderActions');
  if (host.dataset.bound) return;
  host.dataset.bound = 'true';
  const view = $('#mailView');
  const panel = $('#readerPanel');
  const wide = matchMedia('(min-width: 701px)');

  const bars = [
    { bar: $('.reader-toolbar')!, pane: $('#messageReader'), keys: 'button' },
    { bar: $('.reader-empty-bar')!, pane: $('#readerEmpty'), keys: 'button' },
  ].map(({ bar, pane, keys }): Bar => {
    markMailGlassKeys(bar, keys);
    const place = document.createComment('');
    bar.before(place);
    return { bar, pane, hiddenAtStart: !!bar.hidden, place, reset: bindMailActionGlass(bar) };
  });

  let hosted = false;
  const settle = (): void => {
    const shown = !view.hidden && view.classList.contains('active');
    const wanted = !APP_EMBED && wide.matches && shown && !panel.classList.contains('is-max');
    if (wanted !== hosted) {
      hosted = wanted;
      for (const { bar, place, reset } of bars) {
        reset();
        if (hosted) host.append(bar);
        else place.after(bar);
      }
      panel.classList.toggle('mail-actions-hosted', hosted);
      host.classList.toggle('is-hosting', hosted);
    }
    for (const { bar, pane, hiddenAtStart, reset } of bars) {
      bar.hidden = hiddenAtStart || (hosted && pane.hidden);
      if (pane.hidden || !shown) reset();
    }
    host.hidden = !hosted || bars.every(({ bar }) => bar.hidden);
    lie();
  };
  const room = $('#mailActionsRoom');
  /** Once for all changes of a turn, or the page is laid out anew after each of them. */
  const lie = onceAFrame(() => {
    const width = host.offsetWidth;
    const least = `${width}px`;
    if (room.style.minWidth !== least) room.style.minWidth = least;
    const place = room.getBoundingClientRect();
    const above = $('#readerPanel').getBoundingClientRect();
    const text = $('#messageReader').getBoundingClientRect();
    const left = Math.max(place.left, Math.min(text.left || above.left, place.right - width));
    Object.assign(host.style, { left: `${left}px`, top: `${place.top}px`, height: `${place.height}px` });
  });
  settle();
  const sizes = new ResizeObserver(lie);
  for (const element of [room, host, panel, $('#messageReader')]) sizes.observe(element);
  const changes = new MutationObserver(settle);
  for (const element of [view, panel, $('#messageReader'), $('#readerEmpty')])
    changes.observe(element, { attributeFilter: ['hidden', 'class'] });
  wide.addEventListener('change', settle);
}
