// Under the street field of each address form, a closed box finds whole addresses and fills the form with one.

import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { h } from '#ui/h.ts';
import { writePast } from '#windows/keyboard/write-past.ts';
import type { FoundAddress } from '../rules/answers.ts';
import { codeOf } from './choices.ts';
import { type FormField, fieldNamed, write } from './form-fields.ts';

/** The fields of one address form. */
export interface AddressFields {
  address?: FormField;
  country?: FormField;
  city?: FormField;
  postal?: FormField;
  region?: FormField;
}

interface AddressForm {
  street: string;
  country: string;
  city: string;
  postal: string;
  region?: string;
}

const FORMS: readonly AddressForm[] = [
  {
    street: '#contactEditorStreet',
    country: '#contactEditorCountry',
    city: '#contactEditorCity',
    postal: '#contactEditorPostalCode',
    region: '#contactEditorRegion',
  },
  { street: '#addrLine1', country: '#addrCountry', city: '#addrCity', postal: '#addrPostal' },
  { street: '[name="address"]', country: 'domicile', city: 'city', postal: 'postalCode' },
  { street: '[name="officeAddress"]', country: 'officeCountry', city: 'officeCity', postal: 'officePostalCode' },
  { street: '[name="productAddress"]', country: 'productCountry', city: 'productCity', postal: 'productPostalCode' },
];

const SHORTEST = 3;
const LONGEST = 200;
const LICENCE = 'https://www.openstreetmap.org/copyright';
const UNAVAILABLE = 'Address search is unavailable. Enter the address manually.';

const hasBox = new WeakSet<Element>();
const isClosed = (field: FormField): boolean => field.disabled || (!(field instanceof HTMLSelectElement) && field.readOnly);

/** Whatever can complete an address form; when one of them comes, its form is looked at again. */
export const ADDRESS_FIELDS = FORMS.flatMap(({ street, ...others }) => [
  street,
  ...Object.values(others).map((name: string) => (name.startsWith('#') ? name : `[name="${name}"]`)),
]).join(', ');

/** Adds the box under every street field in a part of the page whose form is complete. */
export function scanAddresses(root: ParentNode = document): void {
  for (const form of FORMS) {
    const streets = [...root.querySelectorAll<HTMLInputElement>(`input${form.street}`)];
    if (root instanceof HTMLInputElement && root.matches(form.street)) streets.push(root);
    for (const street of streets) {
      if (hasBox.has(street) || isClosed(street)) continue;
      const around = street.form ?? street.closest('[data-address]');
      const [country, city, postal, region] = [form.country, form.city, form.postal, form.region].map((name) =>
        fieldNamed(name, street, around),
      );
      if (!country || !city || !postal) continue;
      hasBox.add(street);
      street.autocomplete = 'address-line1';
      // In a label it would be read, and pressed, as a part of it.
      (street.closest('label') ?? street).after(addressBox({ address: street, country, city, postal, region }));
    }
  }
}

function countryOf(field: FormField): string {
  const code = field instanceof HTMLSelectElement ? codeOf(field.selectedOptions[0]) : field.value;
  return /^[A-Z]{2}$/.test(code) ? code : '';
}

function addressBox(fields: AddressFields & Required<Pick<AddressFields, 'address' | 'country' | 'city' | 'postal'>>): HTMLElement {
  let serial = 0;
  const street = fields.address;
  const opener = h('summary', {}, 'Find address worldwide');
  writePast(opener);
  const search = h('input', {
    type: 'search',
    class: 'input',
    placeholder: 'Street, house number, city or postal code',
    'aria-label': 'Search worldwide addresses',
    autocomplete: 'off',
    maxlength: LONGEST,
  });
  const everywhere = h('input', { type: 'checkbox' });
  const button = h('button', { class: 'button', type: 'button', onclick: () => void look() }, 'Search addresses');
  const status = h('p', { role: 'status' });
  const results = h('div', { role: 'group', 'aria-label': 'Matching addresses' });
  const box = h(
    'details',
    { class: 'zunt-address-search' },
    opener,
    search,
    h('label', { class: 'tick' }, everywhere, ' Search all countries'),
    button,
    status,
    results,
    h(
      'small',
      {},
      'Search sends only this address query to Photon. Address data © OpenStreetMap contributors. ',
      h('a', { href: LICENCE, target: '_blank', rel: 'noopener noreferrer' }, 'OpenStreetMap'),
    ),
  );

  /** What was found belongs to what was asked for; when that changes it goes. */
  const outdate = (): void => {
    serial += 1;
    results.replaceChildren();
    status.textContent = '';
    // The next search need not wait for an answer that the line may have lost.
    button.disabled = false;
  };
  const close = (): void => {
    box.open = false;
    street.focus();
  };

  async function look(): Promise<void> {
    if (isClosed(street)) return;
    const query = search.value.trim();
    outdate();
    const mine = serial;
    const wanted = (): boolean => mine === serial && street.isConnected && box.open;
    if (query.length < SHORTEST) {
      status.textContent = 'Enter at least three characters.';
      return;
    }
    status.textContent = 'Searching…';
    button.disabled = true;
    try {
      const country = everywhere.checked ? '' : countryOf(fields.country);
      const { addresses = [] } = await askServer<{ addresses?: FoundAddress[] }>(
        `/api/address-search?${new URLSearchParams({ q: query, country })}`,
        { otherwise: UNAVAILABLE },
      );
      if (!wanted()) return;
      status.textContent = addresses.length
        ? 'Choose an address, then check the house number and postal code.'
        : 'No match found. Refine the search or enter the address manually.';
      results.replaceChildren(
        ...addresses.map((found) =>
          h('button', { class: 'zunt-cp-item', type: 'button', onclick: () => choose(found, mine) }, found.label),
        ),
      );
    } catch (failure) {
      if (wanted()) status.textContent = failure instanceof ApiError ? failure.message : UNAVAILABLE;
    } finally {
      if (mine === serial) button.disabled = false;
    }
  }

  function choose(found: FoundAddress, of: number): void {
    if (of !== serial || isClosed(street)) return;
    fillAddress(fields, found);
    close();
  }

  for (const field of [street, fields.country, fields.city, fields.postal]) {
    for (const type of ['input', 'change']) field.addEventListener(type, outdate);
  }
  search.addEventListener('input', outdate);
  everywhere.addEventListener('change', outdate);
  search.addEventListener('keydown', (event) => {
    if (!['Enter', 'Escape'].includes(event.key)) return;
    event.preventDefault();
    if (event.key === 'Enter') void look();
    else close();
  });
  box.addEventListener('toggle', () => {
    if (!box.open) outdate();
    else
      search.value ||= [street, fields.city, fields.postal]
        .map(({ value }) => value.trim())
        .filter(Boolean)
        .join(' ');
  });
  return box;
}

/** Writes a found address into a form. A part that it lacks empties its field: no old code may stay beside a new street. */
export function fillAddress(fields: AddressFields, found: Partial<FoundAddress>): void {
  const values: [FormField | undefined, string | undefined][] = [
    [fields.address, found.address ?? ''],
    [fields.city, found.city ?? ''],
    [fields.postal, found.postalCode ?? ''],
    [fields.region, found.region ?? ''],
  ];
  if (found.countryCode && fields.country instanceof HTMLSelectElement) {
    const option = [...fields.country.options].find(({ dataset, value }) => (dataset.code || value) === found.countryCode);
    values.push([fields.country, option?.value]);
  }
  write(values.filter((entry): entry is [FormField, string] => !!entry[0] && entry[1] !== undefined && !isClosed(entry[0])));
}
