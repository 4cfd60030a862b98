// The controls of the properties panel. Each is bound to a field and stays the same element while its block is chosen, so that neither the
// focus nor a press is lost when the panel is drawn again.
import { h } from '#ui/h.ts';
import { tidy } from '../rules/geometry.ts';
import type { ShopBlock } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { find, state, view } from '../working-record.ts';

/** One part of the panel. While its mark stays the same, so does its element. */
export interface PanelRow {
  key: string;
  mark?: unknown;
  draw(): HTMLElement;
}

const refreshers = new WeakMap<Element, () => void>();

/** Shows in every control what its field holds now. */
export function refreshControls(panel: HTMLElement): void {
  for (const control of panel.querySelectorAll('[data-bound]')) refreshers.get(control)?.();
}

export function bound<Control extends HTMLElement>(control: Control, refresh: () => void): Control {
  control.dataset.bound = '';
  refreshers.set(control, refresh);
  refresh();
  return control;
}

/** Ends a change of the chosen block: it stays on the page, and is saved. */
function fieldChanged(): void {
  const block = find(state.selected);
  if (block) tidy(block, view());
  changed();
}

export const field = (label: string, ...controls: HTMLElement[]): HTMLElement => h('label', { class: 'field' }, label, ...controls);

/** Several controls under one name. */
export const group = (label: string, ...controls: (HTMLElement | undefined)[]): HTMLElement =>
  h('div', { class: 'field pe-group', role: 'group', 'aria-label': label }, h('span', {}, label), ...controls.map((one) => one ?? false));

type Target<Of> = () => Of;
type Read = (control: HTMLInputElement) => unknown;

export const asNumber: Read = ({ value }) => Math.round(Number(value)) || 0;

interface InputOptions {
  read?: Read;
  maxlength?: number;
  min?: number;
  rows?: number;
  /** Called before the change is drawn and saved. */
  before?(): void;
}

function bind<Of extends object>(
  control: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement,
  of: Target<Of>,
  key: keyof Of,
  { read = ({ value }) => value, before }: InputOptions,
  fallback: unknown = '',
): void {
  /** What the field held when nothing was being typed: what somebody else changed since then must not be written back. */
  let settled = control.value;
  bound(control, () => {
    const value = String(of()[key] ?? fallback);
    if (document.activeElement === control && control.value !== settled && control.value !== value) return;
    if (control.value !== value) control.value = value;
    settled = control.value;
  });
  control.addEventListener('change', () => {
    settled = control.value;
    Object.assign(of(), { [key]: read(control as HTMLInputElement) });
    before?.();
    fieldChanged();
  });
}

export function textInput<Of extends object>(of: Target<Of>, key: keyof Of, { rows, maxlength, ...options }: InputOptions = {}) {
  const control = rows ? h('textarea', { rows, maxlength }) : h('input', { type: 'text', maxlength });
  bind(control, of, key, options);
  return control;
}

/** A block's own words. The page shows every letter as it is written. */
export function wordsInput<Of extends object>(of: Target<Of>, key: keyof Of, options: InputOptions): HTMLElement {
  const control = textInput(of, key, options);
  control.dataset.words = '';
  control.addEventListener('input', () => {
    Object.assign(of(), { [key]: control.value });
    changed();
  });
  return control;
}

export function numberInput<Of extends object>(of: Target<Of>, key: keyof Of, options: InputOptions = {}): HTMLInputElement {
  const control = h('input', { type: 'number', step: 1, min: options.min ?? 0, inputmode: 'numeric' });
  bind(control, of, key, { read: asNumber, ...options }, 0);
  return control;
}

export type PanelChoices = readonly (readonly [value: string, label: string])[];

export function choice<Of extends object>(
  of: Target<Of>,
  key: keyof Of,
  choices: PanelChoices,
  fallback: string | number = '',
  options: InputOptions = {},
): HTMLSelectElement {
  const control = h(
    'select',
    {},
    choices.map(([value, label]) => h('option', { value }, label)),
  );
  bind(control, of, key, options, fallback);
  return control;
}

export const upTo = (most: number): PanelChoices => Array.from({ length: most }, (_, index) => [String(index + 1), String(index + 1)]);

export function tickBox<Of extends object>(
  of: Target<Of>,
  key: keyof Of,
  label: string | (() => string),
  before?: () => void,
): HTMLElement {
  const box = h('input', { type: 'checkbox' });
  const words = h('span', {});
  bound(box, () => {
    box.checked = !!of()[key];
    words.textContent = typeof label === 'string' ? label : label();
  });
  box.addEventListener('change', () => {
    Object.assign(of(), { [key]: box.checked });
    before?.();
    fieldChanged();
  });
  return h('label', { class: 'tick' }, box, words);
}

const FIRST_COLOUR = '#111111';

/** A colour, or none. While the device's own picker is open the page shows every colour that is tried. */
export function colour<Of extends object>(of: Target<Of>, key: keyof Of, label = 'Background'): HTMLElement {
  const picker = h('input', { type: 'color', 'aria-label': label });
  const none = h('input', { type: 'checkbox', 'aria-label': `No ${label.toLowerCase()}` });
  const set = (value: string): void => {
    Object.assign(of(), { [key]: value });
    changed();
  };
  bound(picker, () => {
    const value = String(of()[key] ?? '');
    none.checked = !value;
    if (picker.value !== (value || FIRST_COLOUR)) picker.value = value || FIRST_COLOUR;
    picker.classList.toggle('is-none', !value);
  });
  picker.addEventListener('input', () => set(picker.value));
  none.addEventListener('change', () => set(none.checked ? '' : picker.value));
  return h('div', { class: 'pe-colour' }, picker, h('label', { class: 'tick' }, none, 'None'));
}

export const actionButton = (label: string, press: () => void, className = ''): HTMLButtonElement =>
  h('button', { class: `button ${className}`.trim(), type: 'button', onclick: press }, label);

export type BlockOf = () => ShopBlock;
