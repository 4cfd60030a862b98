// The one list of countries of a page. It serves whichever picker is open.
import { onlyOne } from '#page/rules/named.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { isLetter } from '#ui/is-command.ts';
import { keepPlaced } from '#ui/keep-placed.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { type CountryChoice, found, named, ordered, placeBeside, regionOf } from '../rules/country-choice.ts';
import { buttonOf } from './button.ts';
import { choicesOf, countryUse, countUse, language, showFlag } from './choices.ts';

let open: HTMLSelectElement | undefined;
let panel: HTMLElement | undefined;
let active = -1;
const listStep = stepWhileOpen(close);

const search = h('input', {
  class: 'zunt-cp-search',
  type: 'search',
  placeholder: 'Search country',
  'aria-label': 'Search country',
  role: 'combobox',
  'aria-expanded': 'true',
  'aria-autocomplete': 'list',
  'aria-controls': 'zunt-cp-list',
  autocomplete: 'off',
  oninput: draw,
});
const list = h('div', { id: 'zunt-cp-list', class: 'zunt-cp-list', role: 'listbox', 'aria-label': 'Countries' });

/** On the button, letters and arrows open the list, as they do on a select. Where the focus stayed there, its keys are for the list. */
export function pressedOnButton(event: KeyboardEvent, select: HTMLSelectElement): void {
  if (!open && opensList(event)) {
    toggleCountries(select);
    // The letter is a word's by now.
    event.stopPropagation();
    if (event.key.length > 1) event.preventDefault();
    else search.focus({ preventScroll: true });
    return;
  }
  if (open && event.key === 'Tab') close();
  if (!open || ['Enter', ' ', 'Shift'].includes(event.key)) return;
  search.focus({ preventScroll: true });
  pressed(event);
}

const opensList = (event: KeyboardEvent): boolean => event.key === 'ArrowDown' || event.key === 'ArrowUp' || isLetter(event);

/** Opens the list of a select, or closes it when it is that select's already. */
export function toggleCountries(select: HTMLSelectElement): void {
  if (open === select) {
    close();
    return;
  }
  if (open) close();
  panel ??= makePanel();
  open = select;
  search.value = '';
  // Only what stands inside a modal dialog can be used while it is open.
  (select.closest('dialog:modal') ?? document.body).append(panel);
  place();
  panel.classList.add('is-open');
  panel.showPopover?.();
  listStep(true);
  buttonOf(select)?.setAttribute('aria-expanded', 'true');
  draw();
  list.scrollTop = 0;
  const chosen = list.querySelector<HTMLElement>('.is-chosen');
  if (chosen) list.scrollTop = Math.max(0, placeIn(chosen) - (list.clientHeight - chosen.offsetHeight) / 2);
  // On a touch screen the keyboard would cover the list.
  if (matchMedia('(pointer: fine)').matches) search.focus({ preventScroll: true });
}

function makePanel(): HTMLElement {
  const made = h(
    'div',
    { class: 'zunt-cp-panel', role: 'dialog', 'aria-label': 'Countries', popover: 'manual', onkeydown: pressed },
    h('label', { class: 'search' }, icon('i-search'), search),
    list,
  );
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!open || made.contains(target as Node) || buttonOf(open)?.contains(target as Node)) return;
      // Whoever has typed a whole name means it, also where the mouse goes on.
      const meant = onlyOne(named(choicesOf(open), search.value));
      if (meant) choose(meant);
      else close();
    },
    true,
  );
  keepPlaced(
    () => open && place(),
    () => open && close(),
  );
  document.addEventListener('scroll', scrolled, { capture: true, passive: true });
  return made;
}

function scrolled({ target }: Event): void {
  if (!open || panel?.contains(target as Node)) return;
  const button = buttonOf(open)!;
  const { top, bottom } = button.getBoundingClientRect();
  // A phone's keyboard can push the button out of sight, under whoever searches.
  const isSeen = document.activeElement === search || (bottom >= 0 && top <= innerHeight);
  if (!button.isConnected || !isSeen) close();
  else place();
}

function place(): void {
  const { left, top, bottom } = buttonOf(open!)!.getBoundingClientRect();
  const at = placeBeside({ left, top: Math.min(top, innerHeight), bottom }, { width: innerWidth, height: innerHeight });
  const pixels = (value: number | undefined): string => (value === undefined ? 'auto' : `${value}px`);
  Object.assign(panel!.style, {
    left: pixels(at.left),
    top: pixels(at.top),
    bottom: pixels(at.bottom),
    width: pixels(at.width),
    maxHeight: pixels(at.maxHeight),
  });
}

function close({ focus = false } = {}): void {
  const button = open && buttonOf(open);
  open = undefined;
  listStep(false);
  panel!.classList.remove('is-open');
  if (panel!.matches(':popover-open')) panel!.hidePopover();
  button?.setAttribute('aria-expanded', 'false');
  if (focus) button?.focus({ preventScroll: true });
}

function draw(): void {
  const choices = choicesOf(open!);
  const query = search.value.trim();
  const heading = (words: string): HTMLElement => h('p', { class: 'zunt-cp-group', role: 'presentation' }, words);
  const rows: HTMLElement[] = [];
  if (query) rows.push(...found(choices, query).map(row));
  else {
    const { most, all } = ordered(choices, countryUse(), regionOf(language));
    if (most.length > 0) rows.push(heading('Most used'), ...most.map(row), heading('All countries'));
    rows.push(...all.map(row));
  }
  list.replaceChildren(...rows);
  for (const [index, item] of items().entries()) item.id = `zunt-cp-${index}`;
  if (!list.querySelector('.zunt-cp-item')) list.append(h('p', { class: 'zunt-cp-none' }, 'No country found'));
  mark(query ? 0 : -1);
}

function row(choice: CountryChoice): HTMLElement {
  const chosen = choice.value === open!.value;
  const flag = h('span', { class: 'zunt-cp-flag' });
  showFlag(flag, choice.code);
  return h(
    'button',
    {
      class: chosen ? 'zunt-cp-item is-chosen' : 'zunt-cp-item',
      type: 'button',
      role: 'option',
      'aria-selected': String(chosen),
      tabindex: -1,
      onclick: () => choose(choice),
    },
    flag,
    h('span', { class: 'zunt-cp-name' }, choice.name),
    choice.dial && h('span', { class: 'zunt-cp-dial' }, `+${choice.dial}`),
  );
}

function choose({ code, value }: CountryChoice): void {
  const select = open!;
  if (code) countUse(code);
  select.value = value;
  for (const type of ['input', 'change']) select.dispatchEvent(new Event(type, { bubbles: true }));
  close({ focus: true });
}

const items = (): HTMLElement[] => [...list.querySelectorAll<HTMLElement>('.zunt-cp-item')];
const placeIn = (item: HTMLElement): number => item.offsetTop - list.offsetTop;

/** Marks the entry that Enter would choose, and shows it whole. Only the list moves, never the page behind. */
function mark(index: number): void {
  const all = items();
  all[active]?.classList.remove('is-active');
  active = Math.min(index, all.length - 1);
  const item = all[active];
  // The focus stays in the search; this is what is read out.
  if (item) search.setAttribute('aria-activedescendant', item.id);
  else search.removeAttribute('aria-activedescendant');
  if (!item) return;
  item.classList.add('is-active');
  const top = placeIn(item);
  list.scrollTop = Math.max(top + item.offsetHeight - list.clientHeight, Math.min(list.scrollTop, top));
}

function pressed(event: KeyboardEvent): void {
  if (event.key === 'Escape') close({ focus: true });
  else if (event.key === 'ArrowDown') mark(active + 1);
  else if (event.key === 'ArrowUp') mark(Math.max(0, active - 1));
  else if (event.key === 'Enter') items()[active]?.click();
  else {
    if (event.key === 'Tab') {
      // What is marked is chosen, as on a select.
      items()[active]?.click();
      // The browser goes on from the button.
      if (open) close({ focus: true });
    }
    return;
  }
  // The window around must not close as well.
  event.preventDefault();
  event.stopPropagation();
}
