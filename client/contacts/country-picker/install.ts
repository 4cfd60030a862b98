// For any page with address or phone forms: selects marked `data-country-picker="country"` or `"dial"` become buttons with a flag and
// a list that can be searched, postal code fields offer their places, and known street fields a search for whole addresses. Pages
// import this module; what is added to them later is found by itself.
import { watchPage } from '#ui/watch-page.ts';
import { type CountryChoice, found, ordered, regionOf } from '../rules/country-choice.ts';
import { dialOf, flag, joinPhone, splitPhone } from '../rules/phone-numbers.ts';
import { ADDRESS_FIELDS, type AddressFields, fillAddress, scanAddresses } from './address-search.ts';
import { addButton, buttonOf } from './button.ts';
import { language } from './choices.ts';
import './country-picker.css';
import { pressedOnButton, toggleCountries } from './panel.ts';
import { watchPostalCode, watchPostalCountries } from './postal-places.ts';

const SELECT = 'select[data-country-picker]';
const POSTAL = 'input[data-postal-country]';
const watched = new WeakSet<HTMLInputElement>();

const bridge = {
  enhance(select: Element): void {
    if (select instanceof HTMLSelectElement && select.matches(SELECT) && !buttonOf(select))
      addButton(select, { toggle: toggleCountries, key: pressedOnButton });
  },
  scan(root: HTMLElement): void {
    for (const element of [root, ...root.querySelectorAll(`${SELECT}, ${POSTAL}`)]) {
      if (!element.matches(POSTAL)) bridge.enhance(element);
      else if (!watched.has(element as HTMLInputElement)) {
        watched.add(element as HTMLInputElement);
        watchPostalCode(element as HTMLInputElement);
      }
    }
  },
  splitPhone,
  joinPhone,
  dialOf,
  flag,
  ordered: (choices: readonly CountryChoice[], counts: Readonly<Record<string, number>>) => ordered(choices, counts, regionOf(language)),
  found,
};
const addresses = {
  scan: scanAddresses,
  fill: (fields: AddressFields, found: Parameters<typeof fillAddress>[1]) => fillAddress(fields, found),
};

declare global {
  interface Window {
    zuntCountryPicker?: typeof bridge;
    zuntAddressPicker?: typeof addresses;
  }
}

// Scripts of other releases can stand in the same window.
if (!window.zuntCountryPicker) {
  window.zuntCountryPicker = bridge;
  window.zuntAddressPicker = addresses;
  watchPage(`${SELECT}, ${POSTAL}`, bridge.scan);
  watchPage(ADDRESS_FIELDS, () => scanAddresses());
  watchPostalCountries();
}
