import { h } from '#ui/h.ts';

export const labelled = (caption: string, control: HTMLElement, isWide = false): HTMLElement =>
  h('label', { class: `field${isWide ? ' company-wide' : ''}` }, caption, control);

export const choice = (name: string, options: readonly (readonly [value: string, label: string])[], value?: string): HTMLSelectElement =>
  h(
    'select',
    { name },
    options.map(([key, label]) => h('option', { value: key, selected: key === value }, label)),
  );

export const typed = (name: string, more: Record<string, unknown> = {}): HTMLInputElement =>
  h('input', { name, autocomplete: 'off', ...more });

/** What stands in a form, without blanks around it. */
export const valuesOf = (form: HTMLFormElement): Record<string, string> =>
  Object.fromEntries(Array.from(new FormData(form), ([key, value]) => [key, String(value).trim()]));
