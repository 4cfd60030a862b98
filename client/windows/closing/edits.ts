// Which fields somebody has changed since they were touched first or saved last. Pages ask; no close does.
type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | HTMLElement;
type Value = string | boolean;

const FIELDS = 'input:not([type=hidden]):not([type=search]), textarea, select, [contenteditable=true]';

/** What each touched field held at first, or when it was saved. */
const saved = new Map<Field, Value>();

function heldBy(field: Field): Value {
  if (field.isContentEditable) return field.innerHTML;
  if (field instanceof HTMLInputElement && ['checkbox', 'radio'].includes(field.type)) return field.checked;
  return (field as HTMLInputElement).value;
}

function isWatched(field: Field): boolean {
  const { readOnly, disabled } = field as HTMLInputElement;
  return !readOnly && !disabled && !field.closest('[data-unsaved-ignore]');
}

const fieldsIn = (scope: ParentNode): Field[] => [...scope.querySelectorAll<Field>(FIELDS)].filter(isWatched);

export function watchEdits(): void {
  const touched = ({ target }: Event): void => {
    const field = target instanceof Element ? target.closest<Field>(FIELDS) : null;
    if (field && isWatched(field) && !saved.has(field)) saved.set(field, heldBy(field));
  };
  for (const type of ['focusin', 'beforeinput', 'pointerdown']) document.addEventListener(type, touched, { capture: true });
}

export function dirty(scope: Node = document): boolean {
  for (const field of saved.keys()) if (!field.isConnected) saved.delete(field);
  return [...saved].some(([field, value]) => scope.contains(field) && isWatched(field) && heldBy(field) !== value);
}

export function markSaved(scope: ParentNode = document): void {
  for (const field of fieldsIn(scope)) saved.set(field, heldBy(field));
}

export function checkpoint(scope: ParentNode = document): () => void {
  const values = fieldsIn(scope).map((field) => [field, heldBy(field)] as const);
  return () => {
    for (const [field, value] of values) if (field.isConnected) saved.set(field, value);
  };
}
