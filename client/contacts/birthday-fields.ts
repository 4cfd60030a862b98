// A date in three choices, of which the year may stay open.

import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { BIRTHDAY_MONTHS, type DateParts, lastDayOf, readBirthday, writeBirthday } from './rules/birthday.ts';

type DateSelects = readonly [day: HTMLSelectElement, month: HTMLSelectElement, year: HTMLSelectElement];

const FIRST_YEAR = 1900;
const twoDigits = (number: number): string => String(number).padStart(2, '0');
const option = (value: string, text = value): HTMLOptionElement => h('option', { value }, text);
const partsOf = ([day, month, year]: DateSelects): DateParts => ({ day: day.value, month: month.value, year: year.value });

/** Fills the three choices, and keeps the day within its month. `chosen` is called when a person changes one. */
export function startDateParts(selects: DateSelects, chosen: () => void): void {
  const [day, month, year] = selects;
  const days = Array.from({ length: 31 }, (_, index) => option(twoDigits(index + 1), String(index + 1)));
  const thisYear = new Date().getFullYear();
  const years = Array.from({ length: thisYear - FIRST_YEAR + 1 }, (_, index) => option(String(thisYear - index)));
  day.replaceChildren(option('', 'Day'), ...days);
  month.replaceChildren(option('', 'Month'), ...BIRTHDAY_MONTHS.map((name, index) => option(twoDigits(index + 1), name)));
  year.replaceChildren(option('', 'Year'), ...years);
  for (const select of selects) {
    select.addEventListener('change', () => {
      chosen();
      const last = lastDayOf(partsOf(selects));
      if (Number(day.value) > last) day.value = twoDigits(last);
    });
  }
}

/** The stored text stays as it is until somebody changes a choice: it may be written in a way that these cannot show. */
let kept = '';
let changed = false;

const birthdaySelects = (): DateSelects => [
  $('#contactEditorBirthdayDay'),
  $('#contactEditorBirthdayMonth'),
  $('#contactEditorBirthdayYear'),
];

export function startContactBirthday(): void {
  startDateParts(birthdaySelects(), () => {
    changed = true;
  });
}

export function setContactBirthday(text: string): void {
  const [day, month, year] = birthdaySelects();
  const parts = readBirthday(text);
  if (parts.year && ![...year.options].some(({ value }) => value === parts.year)) year.append(option(parts.year));
  day.value = parts.day;
  month.value = parts.month;
  year.value = parts.year;
  kept = text.trim();
  changed = false;
}

export const contactBirthday = (): string => (changed ? writeBirthday(partsOf(birthdaySelects())) : kept);
