// While a postal code is typed, the places that have it drop down under its field.

import { askServer } from '#page/asking/ask-server.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { isInSight } from '#ui/in-sight.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import type { Place } from '../rules/answers.ts';
import { codeOf } from './choices.ts';
import { type FormField, fieldNamed, write } from './form-fields.ts';

const PAUSE = 300;
const SHORTEST = 3;
const MOST = 12;

interface Question {
  code: string;
  country: string;
}

let typing: ReturnType<typeof setTimeout> | undefined;
/** The page's latest question; none while nothing is asked. */
let asked: Question | undefined;
let list: HTMLElement | undefined;
let shownFor: HTMLInputElement | undefined;

const named = (field: HTMLInputElement, what: 'postalCountry' | 'postalCity' | 'postalRegion'): FormField | undefined =>
  fieldNamed(field.dataset[what], field);

export function watchPostalCode(field: HTMLInputElement): void {
  field.autocomplete = 'postal-code';
  field.addEventListener('input', () => {
    clearTimeout(typing);
    typing = setTimeout(() => void look(field), PAUSE);
  });
  field.addEventListener('keydown', (event) => {
    if (!shownFor) return;
    if (event.key === 'Escape') hide();
    else if (event.key === 'ArrowDown') {
      askNoMore();
      list!.querySelector('button')!.focus();
    } else return;
    event.preventDefault();
  });
}

/** A form may ask for the country after the code. */
export function watchPostalCountries(): void {
  document.addEventListener('change', ({ target }) => {
    for (const field of document.querySelectorAll<HTMLInputElement>('input[data-postal-country]')) {
      if (field.value.trim() && named(field, 'postalCountry') === target && !named(field, 'postalCity')?.value) void look(field, true);
    }
  });
}

function countryOf(field: FormField | undefined): string {
  if (field instanceof HTMLSelectElement) return codeOf(field.selectedOptions[0]);
  const typed = field?.value.trim().toUpperCase() ?? '';
  return /^[A-Z]{2}$/.test(typed) ? typed : '';
}

const questionOf = (field: HTMLInputElement): Question => ({
  code: field.value.trim(),
  country: countryOf(named(field, 'postalCountry')),
});

/** Whoever writes elsewhere is not covered by the list. After a country was chosen nobody needs to stand in the code's field. */
async function look(field: HTMLInputElement, isCountryNew = false): Promise<void> {
  const question = questionOf(field);
  const { code, country } = question;
  if (code.length < SHORTEST || !country) {
    asked = undefined;
    hide();
    return;
  }
  asked = question;
  const places = await placesWith(country, code);
  // The form can show another address by now.
  if (asked !== question || !isSame(questionOf(field), question)) return;
  const isFree = field === document.activeElement || (isCountryNew && !fieldInUse());
  if (places.length > 0 && isFree) show(field, places.slice(0, MOST));
  else hide();
}

/** Somebody types on when there is no answer, so a failure is none. */
async function placesWith(country: string, code: string): Promise<Place[]> {
  const answer = askServer<{ places?: Place[] }>(`/api/postal-places?${new URLSearchParams({ country, code })}`);
  return (await answer.catch(() => undefined))?.places ?? [];
}

function show(field: HTMLInputElement, places: readonly Place[]): void {
  list ??= makeList();
  shownFor = field;
  (field.closest('dialog:modal') ?? document.body).append(list);
  list.replaceChildren(
    ...places.map((place) =>
      h(
        'button',
        {
          class: 'zunt-cp-item',
          type: 'button',
          role: 'option',
          tabindex: -1,
          onclick: () => choose(field, place),
          // The next Tab goes on in the form.
          onmousedown: (event: MouseEvent) => event.preventDefault(),
        },
        h('span', { class: 'zunt-cp-dial' }, place.postalCode),
        h('span', { class: 'zunt-cp-name' }, [place.city, place.region].filter(Boolean).join(' · ')),
      ),
    ),
  );
  place(field);
  list.classList.add('is-open');
  list.showPopover?.();
}

function place(field: HTMLInputElement): void {
  const { left, bottom } = field.getBoundingClientRect();
  Object.assign(list!.style, {
    left: `${Math.max(8, Math.min(left, innerWidth - 328))}px`,
    top: `${bottom + 4}px`,
    width: `${Math.min(320, innerWidth - 16)}px`,
  });
}

function makeList(): HTMLElement {
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (shownFor && target !== shownFor && !list!.contains(target as Node)) hide();
    },
    true,
  );
  // Whoever goes on by keyboard would write beneath it.
  document.addEventListener('focusin', ({ target }) => {
    if (shownFor && target !== shownFor && !list!.contains(target as Node)) hide();
  });
  // A wheel moves the form, and the keyboard stays in the field.
  const follow = ({ target }: Event): void => {
    if (!shownFor || list!.contains(target as Node)) return;
    if (isInSight(shownFor)) place(shownFor);
    else hide();
  };
  document.addEventListener('scroll', follow, { capture: true, passive: true });
  const made = h('div', {
    class: 'zunt-cp-places',
    role: 'listbox',
    'aria-label': 'Places with this postal code',
    popover: 'manual',
    onkeydown(event: KeyboardEvent) {
      if (!['Escape', 'Tab'].includes(event.key)) return;
      if (event.key === 'Escape') event.preventDefault();
      hide();
    },
  });
  arrowRows(made, '.zunt-cp-item');
  return made;
}

function hide(): void {
  if (!shownFor) return;
  // Whoever stood in the list goes on from the code.
  if (list!.contains(document.activeElement)) shownFor.focus({ preventScroll: true });
  shownFor = undefined;
  list!.classList.remove('is-open');
  if (list!.matches(':popover-open')) list!.hidePopover();
}

function choose(field: HTMLInputElement, { postalCode, city, region }: Place): void {
  const chosen: [FormField | undefined, string][] = [
    [field, postalCode],
    [named(field, 'postalCity'), city],
    [named(field, 'postalRegion'), region],
  ];
  write(chosen.filter(([, value]) => value));
  // What was chosen is not offered again.
  askNoMore();
  hide();
}

function askNoMore(): void {
  clearTimeout(typing);
  asked = undefined;
}
