// A contact's birthday, of which the year may stay open.

import { type DateSelects, partsOf, startDateParts } from '#page/forms/date-parts.ts';
import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { readBirthday, writeBirthday } from './rules/birthday.ts';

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
  if (parts.year && ![...year.options].some(({ value }) => value === parts.year))
    year.append(h('option', { value: parts.year }, parts.year));
  // As if emptied by hand: no day of the contact before comes back.
  day.value = '';
  day.dispatchEvent(new Event('change'));
  day.value = parts.day;
  month.value = parts.month;
  year.value = parts.year;
  kept = text.trim();
  changed = false;
}

export const contactBirthday = (): string => (changed ? writeBirthday(partsOf(birthdaySelects())) : kept);
