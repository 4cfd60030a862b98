// What a marked select offers, and what this device chose before.
import { recall, remember } from '#page/device/device-storage.ts';
import { ZUVEDIZUZ_COUNTRIES } from '../rules/countries.ts';
import { type CountryChoice, countryNames } from '../rules/country-choice.ts';
import { dialOf } from '../rules/phone-numbers.ts';

const USE = 'zunt-country-use';

export const language = navigator.language || 'en';
const inLanguage = countryNames(language);
const inEnglish = countryNames('en');
const TABLE_PLACE = new Map(ZUVEDIZUZ_COUNTRIES.map(({ code }, place) => [code, place]));

/** The country that an option means; empty when its own values name none. */
export function codeOf(option: HTMLOptionElement | undefined): string {
  const code = option?.dataset.code || option?.value || '';
  return /^[A-Z]{2}$/.test(code) ? code : '';
}

export const isDial = (select: HTMLSelectElement): boolean => select.dataset.countryPicker === 'dial';

export function choiceOf(option: HTMLOptionElement, dial: boolean): CountryChoice {
  const code = codeOf(option);
  return {
    value: option.value,
    code,
    name: code ? inLanguage(code) : option.text,
    english: code ? inEnglish(code) : option.text,
    dial: dial ? dialOf(code) : '',
  };
}

export const choicesOf = (select: HTMLSelectElement): CountryChoice[] =>
  [...select.options].filter(({ value }) => value).map((option) => choiceOf(option, isDial(select)));

/** How often each country was chosen on this device, in any picker of the site. */
export function countryUse(): Record<string, number> {
  try {
    const counts: unknown = JSON.parse(recall(USE) ?? '');
    return counts && typeof counts === 'object' ? (counts as Record<string, number>) : {};
  } catch {
    return {};
  }
}

export function countUse(code: string): void {
  const counts = countryUse();
  remember(USE, JSON.stringify({ ...counts, [code]: (Number(counts[code]) || 0) + 1 }));
}

/** Shows a country's flag on an element. Some computers lack flags among their letters, so they are drawn. */
export function showFlag(element: HTMLElement, code: string): void {
  const place = TABLE_PLACE.get(code);
  element.hidden = place === undefined;
  if (place !== undefined) element.style.backgroundPosition = `${(place % 16) * -22 - 1}px ${Math.floor(place / 16) * -16 - 1}px`;
}
