// One field of a company's data: its control by its type, and what the register last said of it beside what somebody typed since.
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { countriesByName, usualCountry } from '#contacts/rules/country-choice.ts';
import { flag, joinPhone, splitPhone } from '#contacts/rules/phone-numbers.ts';
import { h } from '#ui/h.ts';
import type { CorporateState, IsicSection, RegisterFieldDef } from './rules/records.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

export interface CompanyField {
  node: HTMLElement;
  key: string;
  value(): string;
  /** What the register had when somebody began to change it here. */
  seen(): string;
  /** Shows what the register has, unless somebody has changed it here. A locked field always shows the register's. */
  show(stored: string, locked: boolean): void;
  /** Somebody typed this, over what the register had then. */
  takeUp(typed: string, seen: string): void;
  /** The register has taken what stood here, and keeps it so: what was written since goes on from there. */
  sent(value: string, stored: string): void;
}

const language = navigator.language || 'en';
const NUMBERS = ['shares', 'int', 'nominal'];

const option = (value: string, label: string): HTMLOptionElement => h('option', { value }, label);

const countryOptions = (): HTMLOptionElement[] => countriesByName(language).map(([code, name]) => option(code, name));

const isicChoice = (sections: readonly IsicSection[]): HTMLSelectElement =>
  h(
    'select',
    { size: 8 },
    option('', '—'),
    sections.map(({ code, title, divisions }) =>
      h(
        'optgroup',
        { label: `${code} · ${title}` },
        divisions.map((division) => option(division.code, `${division.code} · ${division.title}`)),
      ),
    ),
  );

function controlOf({ type, max, options, placeholder }: RegisterFieldDef, { isic, currencies }: CorporateState): Control {
  const choice = (...choices: HTMLOptionElement[]): HTMLSelectElement => h('select', {}, option('', 'Choose'), choices);
  if (type === 'country') return Object.assign(choice(...countryOptions()), { autocomplete: 'off' });
  if (type === 'currency') return choice(...currencies.map((code) => option(code, code)));
  if (options) return choice(...options.map((one) => (typeof one === 'string' ? option(one, one) : option(...one))));
  if (type === 'isic') return isicChoice(isic);
  const common = { maxlength: max, placeholder, autocomplete: 'off' };
  if (type === 'textarea') return h('textarea', { ...common, rows: 5 });
  const kind = type === 'date' || type === 'email' ? type : 'text';
  return h('input', { ...common, type: kind, inputmode: NUMBERS.includes(type) && 'decimal' });
}

export function companyField(field: RegisterFieldDef, state: CorporateState): CompanyField {
  const { key, label, type, required, postal } = field;
  const caption = label + (required ? ' *' : '');
  if (type === 'phone') return phoneField(field, caption);
  const control = controlOf(field, state);
  control.name = key;
  // The list boxes only say that they are needed: the register looks at them.
  if (required && type !== 'isic') control.required = true;
  if (type === 'country') control.dataset.countryPicker = 'country';
  if (postal) Object.assign(control.dataset, { postalCountry: postal.country, postalCity: postal.city });
  const isWide = type === 'textarea' || type === 'isic';
  const node = h('label', { class: `field${isWide ? ' company-wide' : ''}` }, caption, control);
  return {
    node,
    key,
    ...following(
      () => control.value,
      (value) => (control.value = value),
      (locked) => (control.disabled = locked || type === 'readonly'),
    ),
  };
}

/** Remembers what the register last said, and so knows what somebody typed over it. */
function following(
  value: () => string,
  put: (value: string) => unknown,
  lock: (locked: boolean) => unknown,
): Pick<CompanyField, 'value' | 'seen' | 'show' | 'takeUp' | 'sent'> {
  let shown: string | undefined;
  return {
    value,
    seen: () => shown ?? '',
    show(stored, locked) {
      if (shown === undefined || locked || value() === shown) {
        if (value() !== stored) put(stored);
        shown = value();
      }
      lock(locked);
    },
    takeUp(typed, seen) {
      put(typed);
      shown = seen;
    },
    sent(sent, stored) {
      if (value() === sent) put(stored);
      shown = stored;
    },
  };
}

/** The calling code beside the number; what is sent is both together. */
function phoneField({ key, label, max }: RegisterFieldDef, caption: string): CompanyField {
  const usual = usualCountry(language);
  const code = h(
    'select',
    { 'aria-label': `${label}: country`, 'data-country-picker': 'dial' },
    ZUVEDIZUZ_COUNTRIES.map((country) => option(country.code, `${flag(country.code)} +${country.dial}`)),
  );
  code.value = usual;
  const number = h('input', { class: 'input', type: 'tel', maxlength: max, 'aria-label': label, autocomplete: 'off' });
  const whole = h('input', { type: 'hidden', name: key });
  const join = (): void => {
    whole.value = joinPhone(code.value, number.value);
  };
  code.addEventListener('change', join);
  number.addEventListener('input', join);
  const put = (text: string): void => {
    const split = splitPhone(text, usual, usual);
    code.value = split.code;
    number.value = split.number;
    whole.value = text;
  };
  const lock = (locked: boolean): void => {
    for (const control of [code, number, whole]) control.disabled = locked;
  };
  const node = h('div', { class: 'field' }, caption, h('span', { class: 'company-phone' }, code, number, whole));
  return { node, key, ...following(() => whole.value, put, lock) };
}
