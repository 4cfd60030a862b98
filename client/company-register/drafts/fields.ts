// What the controls of a step hold, and how it is put back into them.
import type { FieldValue } from '../rules/drafts.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Searches beside the fields are no part of what is registered. */
const SEARCHES = '.zunt-address-search, .xr-card-picker';
const UNKEPT = ['file', 'password', 'button', 'submit'];
const KINDS: readonly string[] = ['checkbox', 'radio', 'select-multiple'] satisfies FieldValue['type'][];

/** The controls that count, in their order, each with its key. */
function controlsOf(pane: HTMLElement): [key: string, control: Control][] {
  const counts = new Map<string, number>();
  return [...pane.querySelectorAll<Control>('input, select, textarea')]
    .filter(
      (control) =>
        !control.disabled && !('readOnly' in control && control.readOnly) && !UNKEPT.includes(control.type) && !control.closest(SEARCHES),
    )
    .map((control) => {
      const name = control.name || control.ariaLabel || control.id || control.type;
      const count = (counts.get(name) ?? 0) + 1;
      counts.set(name, count);
      return [`${name}:${count}`, control];
    });
}

/** The fields of a row follow its place, which changes when a row before it goes. */
const ROWS = '[data-rows]';

/** What the controls held when they were drawn, before anything was put back. */
export type Drawn = ReadonlyMap<string, string>;
const stateOf = ({ value, checked }: Pick<FieldValue, 'value' | 'checked'>): string => `${checked} ${value}`;
export const drawnIn = (pane: HTMLElement): Drawn => new Map(fieldsOf(pane).map((field) => [field.key, stateOf(field)]));

export const fieldsOf = (pane: HTMLElement, drawn?: Drawn): FieldValue[] =>
  controlsOf(pane).map(([key, control]) => {
    const field: FieldValue = {
      key,
      type: KINDS.includes(control.type) ? (control.type as FieldValue['type']) : 'text',
      value:
        control instanceof HTMLSelectElement && control.multiple
          ? JSON.stringify([...control.selectedOptions].map(({ value }) => value))
          : control.value,
      checked: 'checked' in control && control.checked,
    };
    return drawn?.get(key) === stateOf(field) && !control.closest(ROWS) ? { ...field, same: true } : field;
  });

/** Puts kept values back and gives the controls that have one; nobody is told yet. */
export function putBack(pane: HTMLElement, fields: readonly FieldValue[]): Control[] {
  const kept = new Map(fields.map((field) => [field.key, field]));
  return controlsOf(pane).flatMap(([key, control]) => {
    const field = kept.get(key);
    if (!field || field.same) return [];
    if (control instanceof HTMLSelectElement && control.multiple) {
      const chosen = listIn(field.value);
      for (const option of control.options) option.selected = chosen.includes(option.value);
    } else control.value = field.value;
    if (control.type === 'checkbox' || control.type === 'radio') (control as HTMLInputElement).checked = field.checked;
    return [control];
  });
}

function listIn(json: string): unknown[] {
  try {
    const list: unknown = JSON.parse(json);
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}
