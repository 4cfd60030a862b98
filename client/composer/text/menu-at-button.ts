import { keepPlaced } from '#ui/keep-placed.ts';
import { between } from '#windows/rules/geometry.ts';

const GAP = 4;
const EDGE = 8;

/**
 * A menu that opens at its button, in front of everything. Arrows go through its entries; Escape, a press elsewhere and a choice close
 * it. Opened by a press, it leaves the focus where somebody writes, unless `takesFocus` says otherwise.
 */
export function menuAtButton(button: HTMLElement, menu: HTMLElement, { takesFocus = false } = {}): void {
  menu.popover = 'manual';
  const isOpen = (): boolean => menu.matches(':popover-open');
  const close = (): void => {
    if (!isOpen()) return;
    menu.hidePopover();
    button.ariaExpanded = 'false';
  };
  let before: Element | null = null;
  const place = (): void => {
    const { left, top, bottom } = button.getBoundingClientRect();
    const { offsetWidth, offsetHeight } = menu;
    const fitsBelow = bottom + GAP + offsetHeight <= innerHeight - EDGE;
    Object.assign(menu.style, {
      left: `${between(EDGE, left, innerWidth - offsetWidth - EDGE)}px`,
      top: `${fitsBelow ? bottom + GAP : Math.max(EDGE, top - GAP - offsetHeight)}px`,
    });
  };
  const open = (isFocused: boolean): void => {
    before = document.activeElement;
    menu.showPopover();
    button.ariaExpanded = 'true';
    place();
    const chosen = menu.querySelector<HTMLElement>('[aria-selected="true"]');
    chosen?.scrollIntoView({ block: 'nearest' });
    if (isFocused) (chosen ?? entries()[0])?.focus();
  };
  const entries = (): HTMLElement[] =>
    [...menu.children].filter((entry): entry is HTMLElement => entry instanceof HTMLElement && !entry.hidden);
  button.addEventListener('click', ({ detail }) => (isOpen() ? close() : open(takesFocus || detail === 0)));
  // Once the entry has begun its work: a file chooser opens from its label.
  menu.addEventListener('click', () => setTimeout(close));
  menu.addEventListener('keydown', (event) => {
    const all = entries();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) all.at((all.indexOf(document.activeElement as HTMLElement) + step) % all.length)?.focus();
    else return;
    event.preventDefault();
  });
  // Escape would close the window around, wherever the focus is.
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || !isOpen()) return;
      event.preventDefault();
      event.stopPropagation();
      // Who wrote before writes on.
      if (menu.contains(document.activeElement))
        (before instanceof HTMLElement && before !== document.body ? before : button).focus({ preventScroll: true });
      close();
    },
    { capture: true },
  );
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!menu.contains(target as Node) && !button.contains(target as Node)) close();
    },
    { capture: true },
  );
  keepPlaced(() => isOpen() && place(), close);
}
