// How address forms name their fields, and how something chosen is written into several of them.

export type FormField = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const isField = (element: unknown): element is FormField =>
  element instanceof HTMLInputElement || element instanceof HTMLSelectElement || element instanceof HTMLTextAreaElement;

/** The field that a name means beside another field: `#id` anywhere on the page, else a name within the form around it. */
export function fieldNamed(
  name: string | undefined,
  beside: FormField,
  around: ParentNode | null = beside.closest('form, [data-address]') ?? document,
): FormField | undefined {
  if (!name) return undefined;
  const found = name.startsWith('#') ? document.getElementById(name.slice(1)) : around?.querySelector(`[name="${CSS.escape(name)}"]`);
  return isField(found) ? found : undefined;
}

/** Writes every value before any of the fields tells of it: whoever listens, a draft that saves itself say, never sees half of them. */
export function write(values: readonly (readonly [FormField | undefined, string])[]): void {
  const fields = values.filter((entry): entry is [FormField, string] => !!entry[0]);
  for (const [field, value] of fields) field.value = value;
  for (const [field] of fields) for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}
