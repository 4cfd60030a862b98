// What is typed in a form for something new stays for this tab, because closing asks nobody: a later page shows it there again. Passwords
// and files are kept nowhere.
import { unfinished } from '#windows/closing/unfinished.ts';
import { recallForTab, rememberForTab } from '../device/device-storage.ts';

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;
type Written = [key: string, value: string | boolean][];

const KEPT = 'input:not([type="password"], [type="file"], [type="hidden"], [type="search"]), select, textarea';

function fieldsIn(form: Element): Map<string, Field> {
  const count = new Map<string, number>();
  const fields = new Map<string, Field>();
  for (const field of form.querySelectorAll<Field>(KEPT)) {
    const name = field.ariaLabel || field.name || field.id;
    const place = count.get(name) ?? 0;
    count.set(name, place + 1);
    fields.set(`${name} ${place}`, field);
  }
  return fields;
}

const isTick = (field: Field): field is HTMLInputElement => field.matches('[type="checkbox"], [type="radio"]');
const heldBy = (field: Field): string | boolean => (isTick(field) ? field.checked : field.value);

function putInto(field: Field, value: string | boolean): void {
  if (isTick(field)) field.checked = !!value;
  else field.value = String(value);
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}

interface KeptForm {
  place: string;
  /** What stood there before anybody wrote. */
  begun: ReadonlyMap<string, string | boolean>;
}

/** Keeps each form of a panel that is marked so; `placeOf` says whose it is and where it belongs. */
export function keepForms(panel: HTMLElement, placeOf: () => string): { isKept(form: Element): boolean } {
  const forms = new Map<HTMLFormElement, KeptForm>();
  const writtenIn = (form: Element, { begun }: KeptForm): Written =>
    [...fieldsIn(form)].flatMap(([key, field]) => (heldBy(field) === (begun.get(key) ?? '') ? [] : [[key, heldBy(field)]]));

  function keep(): void {
    for (const [form, kept] of forms) {
      const written = writtenIn(form, kept);
      rememberForTab(kept.place, written.length > 0 ? JSON.stringify(written) : undefined);
    }
  }

  function takeUp(form: HTMLFormElement): void {
    // The one that stood here before may have been sent or given up since.
    keep();
    const place = `${placeOf()} ${form.ariaLabel ?? form.dataset.form}`;
    const begun = new Map([...fieldsIn(form)].map(([key, field]) => [key, heldBy(field)]));
    forms.set(form, { place, begun });
    const written = JSON.parse(recallForTab(place) ?? '[]') as Written;
    const { activeElement } = document;
    // A line that was added is added again.
    for (const [key] of written) if (!fieldsIn(form).has(key)) form.querySelector<HTMLElement>('[data-kept-form-adds]')?.click();
    const fields = fieldsIn(form);
    for (const [key, value] of written) if (fields.has(key)) putInto(fields.get(key)!, value);
    if (activeElement !== document.activeElement) (activeElement as HTMLElement | null)?.focus();
  }
  /** What nobody sees yet may come to belong elsewhere, as the forms of a company that is still to be made. */
  const isShown = (form: Element): boolean => {
    const hidden = form.closest('[hidden]');
    return !hidden || !panel.contains(hidden);
  };
  const look = (): void => {
    for (const form of panel.querySelectorAll<HTMLFormElement>('form[data-kept-form]')) if (!forms.has(form) && isShown(form)) takeUp(form);
  };
  new MutationObserver(look).observe(panel, { childList: true, subtree: true, attributeFilter: ['hidden'] });

  unfinished({
    keep,
    // A list that stays chosen after its form was sent is nothing that would be lost.
    endsWithTab: () =>
      [...forms].some(([form, kept]) => writtenIn(form, kept).some(([key]) => !fieldsIn(form).get(key)!.matches('select'))),
  });
  return {
    isKept(form) {
      const kept = forms.get(form as HTMLFormElement);
      return !!kept && (writtenIn(form, kept).length === 0 || recallForTab(kept.place) !== null);
    },
  };
}
