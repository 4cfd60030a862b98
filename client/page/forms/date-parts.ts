// A date in three choices, of which the year may stay open.
import { BIRTHDAY_MONTHS, type DateParts, lastDayOf } from '#contacts/rules/birthday.ts';
import { h } from '#ui/h.ts';
import { isCommand } from '#ui/is-command.ts';

export type DateSelects = readonly [day: HTMLSelectElement, month: HTMLSelectElement, year: HTMLSelectElement];

const FIRST_YEAR = 1900;
const twoDigits = (number: number): string => String(number).padStart(2, '0');
const option = (value: string, text = value): HTMLOptionElement => h('option', { value }, text);
export const partsOf = ([day, month, year]: DateSelects): DateParts => ({ day: day.value, month: month.value, year: year.value });

const SAME_NUMBER_MS = 1000;

/** A browser finds a choice by its words alone: "05" would find no day, and 12 no month. */
function chooseByNumber(select: HTMLSelectElement): void {
  let [typed, at] = ['', 0];
  select.addEventListener('blur', () => {
    typed = '';
  });
  select.addEventListener('keydown', (event) => {
    if (!/^\d$/.test(event.key) || isCommand(event)) return;
    event.preventDefault();
    typed = (event.timeStamp - at < SAME_NUMBER_MS ? typed : '') + event.key;
    at = event.timeStamp;
    const number = [...select.options].find(({ value }) => value === typed.padStart(2, '0'));
    if (!number || number.selected) return;
    select.value = number.value;
    for (const type of ['input', 'change']) select.dispatchEvent(new Event(type, { bubbles: true }));
  });
}

/** Fills the three choices, and keeps the day within its month. `chosen` is called when a person changes one. */
export function startDateParts(selects: DateSelects, chosen: () => void): void {
  const [day, month, year] = selects;
  const days = Array.from({ length: 31 }, (_, index) => option(twoDigits(index + 1), String(index + 1)));
  const thisYear = new Date().getFullYear();
  const years = Array.from({ length: thisYear - FIRST_YEAR + 1 }, (_, index) => option(String(thisYear - index)));
  day.replaceChildren(option('', 'Day'), ...days);
  month.replaceChildren(option('', 'Month'), ...BIRTHDAY_MONTHS.map((name, index) => option(twoDigits(index + 1), name)));
  year.replaceChildren(option('', 'Year'), ...years);
  for (const select of [day, month]) chooseByNumber(select);
  // The day that was chosen comes back with a month that has it: whoever types "August" passes through April.
  let [wanted, shown] = ['', ''];
  for (const select of selects) {
    select.addEventListener('change', () => {
      chosen();
      if (select === day || day.value !== shown) wanted = day.value;
      const last = lastDayOf(partsOf(selects));
      shown = Number(wanted) > last ? twoDigits(last) : wanted;
      day.value = shown;
    });
  }
}
