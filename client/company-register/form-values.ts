// What stands in a form, as the register keeps it: all of it, and what somebody has changed there.
import type { RegisterFieldDef } from '#company/rules/records.ts';
import { beginWith, type Control, heldBefore } from './drafts/fields.ts';
import { isNumeric, prefixOf, putPhone } from './fields.ts';
import { europe, plainNumber } from './rules/numbers.ts';
import { keptPhone, shownPhone } from './rules/phones.ts';

/** Puts a value into a field as if it had been typed. */
export function put(control: Element | null, value = ''): void {
  if (!isControl(control) || control.disabled) return;
  const prefix = prefixOf(control);
  if (prefix) {
    putPhone(prefix, control as HTMLInputElement, value);
    prefix.dispatchEvent(new Event('change', { bubbles: true }));
  } else control.value = value;
  control.dispatchEvent(new Event('change', { bubbles: true }));
}

const isControl = (element: Element | null): element is Control => !!element?.matches('input, select, textarea');

/** What a field says, as the register keeps it. */
export function keptValue({ type }: RegisterFieldDef, control: Control, valueIn = ({ value }: Control): string => value): string {
  if (isNumeric(type)) return plainNumber(valueIn(control));
  const prefix = prefixOf(control);
  return prefix ? keptPhone({ code: valueIn(prefix), number: valueIn(control) }) : valueIn(control);
}

export const controlNamed = (form: Element, key: string): Control | null => form.querySelector<Control>(`[name="${CSS.escape(key)}"]`);

/** The fields of a form that somebody can write in. What is locked is not sent. */
const openFields = (form: Element, definitions: readonly RegisterFieldDef[]): { definition: RegisterFieldDef; control: Control }[] =>
  definitions.flatMap((definition) => {
    const control = controlNamed(form, definition.key);
    return control && !control.disabled && definition.type !== 'readonly' ? [{ definition, control }] : [];
  });

/** What a form says, by field. */
export const valuesOf = (form: Element, definitions: readonly RegisterFieldDef[]): Record<string, string> =>
  Object.fromEntries(openFields(form, definitions).map(({ definition, control }) => [definition.key, keptValue(definition, control)]));

/** What the register had where somebody has written since; nothing where a draft does not tell. */
function seenValue(definition: RegisterFieldDef, control: Control): string | undefined {
  const parts = [prefixOf(control), control].filter((one) => !!one);
  return parts.some((one) => heldBefore(one) === undefined) ? undefined : keptValue(definition, control, (one) => heldBefore(one)!);
}

export const seenValues = (form: Element, definitions: readonly RegisterFieldDef[]): Record<string, string | undefined> =>
  Object.fromEntries(openFields(form, definitions).map(({ definition, control }) => [definition.key, seenValue(definition, control)]));

/** What somebody has changed in a form. Whatever else another device has saved meanwhile stays so. */
export function changedValues(form: Element, definitions: readonly RegisterFieldDef[]): Record<string, string> {
  const seen = seenValues(form, definitions);
  return Object.fromEntries(Object.entries(valuesOf(form, definitions)).filter(([key, value]) => value !== seen[key]));
}

/**
 * Shows what the register has now, but where somebody is writing. After a save, `sent` is what it has taken from here: what was written
 * since goes on from that.
 */
export function showValues(
  form: Element,
  definitions: readonly RegisterFieldDef[],
  values: Readonly<Record<string, string>>,
  sent?: Readonly<Record<string, string>>,
): void {
  for (const { definition, control } of openFields(form, definitions)) {
    const { key, type } = definition;
    const kept = values[key] ?? '';
    const typed = keptValue(definition, control);
    const isFree = [seenValue(definition, control), sent?.[key], kept].includes(typed);
    const prefix = prefixOf(control);
    const phone = prefix && shownPhone(kept);
    const shown = phone?.number ?? (isNumeric(type) ? europe(kept) : kept);
    for (const [one, value] of [[prefix, phone?.code] as const, [control, shown] as const]) {
      if (!one || value === undefined) continue;
      if (isFree && typed !== kept) {
        one.value = value;
        one.dispatchEvent(new Event('change', { bubbles: true }));
      }
      if (isFree) beginWith(one);
      else if (sent) beginWith(one, value);
    }
  }
}
