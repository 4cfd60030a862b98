// What the controls of a step hold, what they held before somebody wrote there, and how a draft is put back into them.
import type { FieldValue } from '../rules/drafts.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
type State = Pick<FieldValue, 'checked'> & { value?: string };

/** Searches beside the fields are no part of what is registered, and a list keeps what is written in it as one value. */
const SEARCHES = '.zunt-address-search, .xr-card-picker, [data-unkept]';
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

const valueIn = (control: Control): string =>
  control instanceof HTMLSelectElement && control.multiple
    ? JSON.stringify([...control.selectedOptions].map(({ value }) => value))
    : control.value;

const stateOf = (control: Control): Required<State> => ({ value: valueIn(control), checked: 'checked' in control && control.checked });

const before = new WeakMap<Control, State>();

/** From here on a control counts as changed once it holds something else than this. */
export const beginWith = (control: Control, value = valueIn(control)): void =>
  void before.set(control, { value, checked: stateOf(control).checked });

/** What a control held before somebody wrote there; nothing when a draft does not tell. */
export const heldBefore = (control: Control): string | undefined => (before.has(control) ? before.get(control)!.value : control.value);

export const fieldsOf = (pane: HTMLElement): FieldValue[] =>
  controlsOf(pane).map(([key, control]) => {
    const now = stateOf(control);
    const { value: was, checked } = before.get(control) ?? now;
    const type = KINDS.includes(control.type) ? (control.type as FieldValue['type']) : 'text';
    const isSame = was === now.value && checked === now.checked;
    return { key, type, ...now, ...(isSame ? { same: true } : was !== undefined && { was }) };
  });

/** The register has this: whatever is written from here on goes on from it. */
export function goOnFrom(pane: HTMLElement, taken: ReadonlyMap<string, FieldValue>): void {
  for (const [key, control] of controlsOf(pane)) {
    const field = control.type !== 'hidden' && taken.get(key);
    if (field) before.set(control, { value: field.value, checked: field.checked });
  }
}

/** What was put back into a control once is what stands there from then on. */
const met = new WeakSet<Control>();

/** Puts kept values back into controls that were just drawn, and gives those that have one; nobody is told yet. */
export function putBack(pane: HTMLElement, fields: readonly FieldValue[]): Control[] {
  const kept = new Map(fields.map((field) => [field.key, field]));
  return controlsOf(pane).flatMap(([key, control]) => {
    if (met.has(control)) return [];
    met.add(control);
    beginWith(control);
    const field = kept.get(key);
    if (!field || field.same) return [];
    before.set(control, { ...before.get(control)!, value: field.was });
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
