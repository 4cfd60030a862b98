// The fields of the register's forms, drawn from their definitions.
import type { FieldType, FormSection, RegisterFieldDef } from '#company/rules/records.ts';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { countriesByName } from '#contacts/rules/country-choice.ts';
import { flag } from '#contacts/rules/phone-numbers.ts';
import { h } from '#ui/h.ts';
import type { Control } from './drafts/fields.ts';
import { showEuropean } from './number-field.ts';
import { page } from './page.ts';
import { europe } from './rules/numbers.ts';
import { shownPhone } from './rules/phones.ts';
import { sheet, sheets } from './sheets.ts';

const NUMERIC: readonly FieldType[] = ['int', 'amount', 'decimal', 'shares', 'nominal'];
export const isNumeric = (type: FieldType): boolean => NUMERIC.includes(type);
const WIDE: readonly FieldType[] = ['textarea', 'isic'];

let countries: [code: string, name: string][] | undefined;
/** Every country by its name in the reader's language. */
function countryOptions(): readonly [code: string, name: string][] {
  countries ??= countriesByName(navigator.language || 'en');
  return countries;
}

const option = (value: string, label: string): HTMLOptionElement => h('option', { value }, label);

/** Long lists are built once and copied. */
const built = new Map<string, DocumentFragment>();
function list(name: string, choices: () => Node[]): DocumentFragment {
  const fragment = built.get(name) ?? document.createDocumentFragment();
  if (!built.has(name)) fragment.append(...choices());
  built.set(name, fragment);
  return fragment.cloneNode(true) as DocumentFragment;
}

const countryList = (): DocumentFragment => list('countries', () => countryOptions().map(([code, name]) => option(code, name)));
const dialList = (): DocumentFragment =>
  list('dials', () => {
    const dials = new Map(ZUVEDIZUZ_COUNTRIES.map(({ code, dial }) => [code, dial]));
    return countryOptions().map(([code, name]) => option(code, `${flag(code)} +${dials.get(code)} ${name}`));
  });
const isicList = (): DocumentFragment =>
  list('isic', () =>
    page.config.company.isic.map(({ code, title, divisions }) =>
      h(
        'optgroup',
        { label: `${code} · ${title}` },
        divisions.map((division) => option(division.code, `${division.code} · ${division.title}`)),
      ),
    ),
  );

const plainList = ({ type, options }: RegisterFieldDef): Node[] | undefined => {
  const choices = options ?? (type === 'currency' ? page.config.company.currencies : undefined);
  return choices?.map((choice) => (typeof choice === 'string' ? option(choice, choice) : option(...choice)));
};

let drawn = 0;

interface Drawing {
  disabled?: boolean;
  /** What the register gives to fields that nobody fills in. */
  auto?: Readonly<Record<string, string>>;
}

/** A field with its caption. */
export function field(definition: RegisterFieldDef, value = '', { disabled = false, auto = {} }: Drawing = {}): HTMLLabelElement {
  const { key, label, type, required } = definition;
  drawn += 1;
  const common = {
    id: `xr-${key}-${drawn}`,
    name: key,
    disabled: disabled || type === 'readonly',
    'aria-required': required && 'true',
  } as const;
  const control = type === 'phone' ? phoneField(definition, value, common) : controlOf(definition, common, value, auto);
  return h(
    'label',
    { class: WIDE.includes(type) ? 'field wide' : 'field', for: common.id },
    h('span', { class: required ? 'is-required' : undefined }, label, type === 'green' && ' · optional, added later'),
    control,
  );
}

type Common = Readonly<{ id: string; name: string; disabled: boolean; 'aria-required': 'true' | false | undefined }>;

function controlOf(definition: RegisterFieldDef, common: Common, value: string, auto: Readonly<Record<string, string>>): Control {
  const { key, type, max, postal, placeholder } = definition;
  const none = option('', '—');
  const selected = (select: HTMLSelectElement): HTMLSelectElement => {
    select.value = value;
    return select;
  };
  if (type === 'isic') return selected(h('select', { ...common, size: 8 }, none, isicList()));
  if (type === 'country') return selected(h('select', { ...common, 'data-country-picker': 'country' }, none, countryList()));
  const choices = plainList(definition);
  if (choices) return selected(h('select', common, none, choices));
  if (type === 'textarea') return h('textarea', { ...common, maxlength: max ?? 2000, rows: 5 }, value);
  const isNumber = isNumeric(type);
  const input = h('input', {
    ...common,
    type: type === 'date' || type === 'email' ? type : 'text',
    autocomplete: 'off',
    maxlength: max ?? 140,
    readonly: type === 'readonly',
    inputmode: isNumber && 'decimal',
    class: isNumber ? 'number' : undefined,
    placeholder,
    'data-postal-country': postal?.country,
    'data-postal-city': postal?.city,
  });
  input.value = type === 'readonly' ? value || (auto[key] ?? '') : isNumber ? europe(value) : value;
  if (isNumber) showEuropean(input);
  return input;
}

const prefixes = new WeakMap<Element, HTMLSelectElement>();
/** The country beside a phone number. */
export const prefixOf = (control: Element): HTMLSelectElement | undefined => prefixes.get(control);

function phoneField({ key, label, max }: RegisterFieldDef, value: string, common: Common): HTMLElement {
  const prefix = h(
    'select',
    { name: `${key}Prefix`, 'aria-label': `${label}: country`, disabled: common.disabled, 'data-country-picker': 'dial' },
    option('', '—'),
    dialList(),
  );
  const input = h('input', { ...common, class: 'input', type: 'tel', autocomplete: 'off', maxlength: max ?? 40, inputmode: 'tel' });
  prefixes.set(input, prefix);
  putPhone(prefix, input, value);
  return h('span', { class: 'xr-phone' }, prefix, input);
}

export function putPhone(prefix: HTMLSelectElement, input: HTMLInputElement, value: string): void {
  const { code, number } = shownPhone(value);
  prefix.value = code;
  input.value = number;
}

/** A form whose fields are sent by a button; Enter alone sends nothing. */
export function formOf(look: string, ...children: (Node | Node[])[]): HTMLFormElement {
  const form = h('form', { class: look, novalidate: true }, ...children);
  form.addEventListener('submit', (event) => event.preventDefault());
  return form;
}

export const grid = (fields: readonly HTMLElement[]): HTMLElement => h('div', { class: 'xr-fields' }, ...fields);

/** The sheets of a data form, and what else stands among them. */
export const sections = (
  list: readonly FormSection[],
  values: Readonly<Record<string, string>>,
  isLocked: (definition: RegisterFieldDef) => boolean,
  ...more: (HTMLElement | undefined)[]
): HTMLElement =>
  sheets(
    ...list.map(({ title, fields }) =>
      sheet(title, grid(fields.map((definition) => field(definition, values[definition.key], { disabled: isLocked(definition) })))),
    ),
    ...more,
  );
