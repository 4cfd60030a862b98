// What a form sent, and what was written in it since. An answer takes a while, and whoever goes on writing keeps their words.

import { sayAtField } from '#ui/say-at-field.ts';

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** No element has this id. */
const NO_FORM = 'no-form';
/** No field holds these words. */
const NO_WORDS = '\0';

const isField = (control: Element): control is Field => control.matches('input, select, textarea');
/** Lists, ticks and dates: a choice that suits what is written beside it. */
const isChosen = (field: Field): boolean =>
  field.matches('select, [type="checkbox"], [type="radio"], [type="date"], [type="time"], [type="datetime-local"], [type="month"]');

function standsIn(field: Field): string {
  if (field instanceof HTMLSelectElement) return JSON.stringify([...field.selectedOptions].map(({ value }) => value));
  if (field.matches('[type="checkbox"], [type="radio"]')) return String((field as HTMLInputElement).checked);
  if (field.type === 'file')
    return JSON.stringify([...((field as HTMLInputElement).files ?? [])].map(({ name, size, lastModified }) => [name, size, lastModified]));
  return field.value;
}

/** A form's fields, each under a name of its own, by which it is found again when the form was drawn anew meanwhile. */
function fieldsIn(form: HTMLFormElement): [key: string, field: Field][] {
  const count = new Map<string, number>();
  return [...form.elements].filter(isField).map((field) => {
    const place = count.get(field.name) ?? 0;
    count.set(field.name, place + 1);
    return [`${field.name} ${place}`, field];
  });
}

/** Leaves a field out of the reset of its form; setting its value afterwards would hide what is stored there later. Gives the way back. */
function leaveOut(field: Field): () => void {
  if (!field.isConnected) {
    // Its person looks elsewhere: only on a page does the attribute count.
    const place = document.createComment('');
    field.replaceWith(place);
    return () => place.replaceWith(field);
  }
  const own = field.getAttribute('form');
  // Firefox takes none back that had an empty name in place of a form's.
  field.setAttribute('form', NO_FORM);
  return () => (own === null ? field.removeAttribute('form') : field.setAttribute('form', own));
}

/**
 * Takes out of a form what was sent with it: each field that still holds it is emptied, or shows what is stored by now. One that was
 * written in since stays as it is, and with it whatever is chosen beside it, or the next booking would go the way of a new one. With
 * `keepsLists` what was chosen in a list stays in any case: else the next amount would go to whoever stands first there.
 * Gives whether nothing was written since.
 */
function empty(form: HTMLFormElement, sent: (key: string, field: Field) => string | undefined, keepsLists = true): boolean {
  const fields = fieldsIn(form).map(([key, field]) => ({ field, isNew: standsIn(field) !== (sent(key, field) ?? standsIn(field)) }));
  const isTouched = fields.some(({ isNew }) => isNew);
  const kept = fields
    .filter(({ field, isNew }) => isNew || (isTouched && isChosen(field)) || (keepsLists && field.matches('select, [type="radio"]')))
    .map(({ field }) => field);
  const backs = kept.filter(({ type }) => type !== 'radio').map(leaveOut);
  // Outside its form, one of several choices would take the place of another form's.
  const chosen = kept.filter((field) => field.matches('[type="radio"]:checked')) as HTMLInputElement[];
  // `form.reset` looks for a field of that name first, and Safari then no longer finds by name what comes back below.
  HTMLFormElement.prototype.reset.call(form);
  for (const back of backs) back();
  for (const radio of chosen) radio.checked = true;
  return !isTouched;
}

/**
 * Called at the press; what it gives empties the form once its answer has come. A form that closes with its answer is emptied whole. That of
 * a record keeps no lists: they show the record, as its other fields do. An answer `isLate` that comes after its sender had given up.
 */
export function formAsSent(form: HTMLFormElement, { keepsLists = true } = {}): (isLate?: boolean) => boolean {
  const sent = new Map(fieldsIn(form).map(([key, field]) => [key, standsIn(field)]));
  /** Typed once more, the same words are the next ones, but after a lost answer they are to be sent again. */
  const typed = new Set<EventTarget | null>();
  const follow = ({ target }: Event): unknown => typed.add(target);
  form.addEventListener('input', follow);
  return (isLate = false) => {
    form.removeEventListener('input', follow);
    return empty(form, (key, field) => (!isLate && typed.has(field) && !isChosen(field) ? NO_WORDS : sent.get(key)), keepsLists);
  };
}

/** The same for what turns out to have arrived after all, by the names of its fields. What was chosen in a list stays. */
export function emptySent(form: HTMLFormElement, sent: Readonly<Record<string, unknown>>): boolean {
  const standing = (_: string, field: Field): string | undefined => {
    const value = String(sent[field.name] ?? '');
    if (field.matches('[type="checkbox"], [type="radio"]')) return String(value === field.value);
    if (field.type === 'file' || !field.name) return undefined;
    return field instanceof HTMLSelectElement ? JSON.stringify([value]) : value;
  };
  return empty(form, standing);
}

/**
 * What is typed after a press is the next amount, also while the last one is on its way and its button sleeps: 10 and then 25 would stand
 * there as 1025. Not in the form of a record, whose words are still the same ones.
 */
export function beginsAnew(place: HTMLElement, hasAmount = (): boolean => true): void {
  /** Where somebody was since the last press: whoever comes back there corrects the next one. */
  const begun = new Set<EventTarget | null>();
  let unsay = (): void => {};
  const isResting = ({ form }: Partial<HTMLInputElement>): boolean => !!form?.querySelector('button:disabled');
  place.addEventListener('input', ({ target }) => begun.add(target));
  place.addEventListener('keydown', ({ key, isComposing, target }) => {
    if (key !== 'Enter' || isComposing || !hasAmount()) return;
    const field = target as HTMLInputElement;
    if (begun.has(field) && isResting(field)) unsay = sayAtField(field, 'One at a time: the last one was still on its way.');
    field.select?.();
  });
  place.addEventListener('click', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.closest('button')) {
      begun.clear();
      unsay();
    } else if (!begun.has(field) && isResting(field) && hasAmount()) field.select?.();
    begun.add(field);
  });
}
