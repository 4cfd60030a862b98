// A phone number in a form: its country's calling code beside the rest.

import { h } from '#ui/h.ts';
import { $ } from './dom.ts';
import { ZUVEDIZUZ_COUNTRIES } from './rules/countries.ts';
import { countryNames, usualCountry } from './rules/country-choice.ts';
import { flag, joinPhone, splitPhone, wholePhone } from './rules/phone-numbers.ts';

const language = navigator.language || 'en';

/** Every country in the reader's language, by name. */
export const countries = ZUVEDIZUZ_COUNTRIES.map(({ code, dial }) => ({ code, dial, name: countryNames(language)(code) }));
countries.sort((one, other) => one.name.localeCompare(other.name));

export const deviceCountry = usualCountry(language);

export const dialOptions = (): HTMLOptionElement[] =>
  countries.map(({ code, dial }) => h('option', { value: code }, `${flag(code)} +${dial}`));

/** The country of the address in the editor; empty while none of the table is chosen. */
export const addressCountry = (): string => $('#contactEditorCountry').selectedOptions[0]?.dataset.code ?? '';

/** A contact's number as it is dialled from anywhere; `country` is that of the open card. */
export const dialledPhone = (number: string, country = $('#contactEditorCountry').value): string => wholePhone(number, country, language);

/** A choice of calling codes for one more number. */
export function dialSelect(chosen = ''): HTMLSelectElement {
  const select = h('select', {
    class: 'contact-multi-label',
    'aria-label': 'Country calling code',
    dataset: { countryPicker: 'dial' },
  });
  select.append(...dialOptions());
  select.value = chosen || $('#contactEditorPhonePrefix').value || 'AT';
  return select;
}

/** What a field showed of a stored number: while that stands there, the number is saved as it was. */
const shown = new WeakMap<HTMLInputElement, { text: string; code: string; number: string }>();

/** Shows a stored number. */
export function setPhoneFields(prefix: HTMLSelectElement, input: HTMLInputElement, text: string): void {
  const { code, number } = splitPhone(text, prefix.value, addressCountry());
  prefix.value = code;
  input.value = number;
  shown.set(input, { text, code: prefix.value, number: input.value });
}

export const phoneWithPrefix = (prefix: HTMLSelectElement, number: string): string => joinPhone(prefix.value, number);

export const isUntouched = (prefix: HTMLSelectElement, input: HTMLInputElement): boolean => {
  const stored = shown.get(input);
  return !!stored?.text && stored.code === prefix.value && stored.number === input.value;
};

/** What a stored number shows stays as it is, whatever it is. */
export const isShownPhone = (input: HTMLInputElement): boolean => !!shown.get(input)?.text && shown.get(input)!.number === input.value;

/** The number to save; empty when there is none. */
export const phoneIn = (prefix: HTMLSelectElement, input: HTMLInputElement): string =>
  isUntouched(prefix, input) ? shown.get(input)!.text : phoneWithPrefix(prefix, input.value.trim());
