// Browsers fill in saved passwords by themselves, on shared devices too. What nobody touched is emptied again; what a person
// picks from the browser's list after touching the field stays.

const CHECKS_MS = [0, 300, 1000, 2500, 5000];
const TOUCHES = ['pointerdown', 'touchstart', 'focus', 'keydown'];

export function guardAgainstAutofill(field: HTMLInputElement): void {
  if (field.hasAttribute('data-autofill-guard')) return;
  field.setAttribute('data-autofill-guard', '');
  field.readOnly = true;
  const touched = new AbortController();
  for (const touch of TOUCHES) {
    field.addEventListener(
      touch,
      () => {
        // A saved sign-in that is picked at the email brings its password along, unless that can't be written in.
        for (const one of field.form?.querySelectorAll<HTMLInputElement>('[data-autofill-guard]') ?? [field]) one.readOnly = false;
        touched.abort();
      },
      { signal: touched.signal, passive: true },
    );
  }
  for (const wait of CHECKS_MS) {
    setTimeout(() => {
      if (field !== document.activeElement && field.readOnly && (field.value || isAutofilled(field))) field.value = '';
    }, wait);
  }
}

/** Fills a guarded field on the person's own wish. */
export function fillIn(field: HTMLInputElement, value: string): void {
  field.dispatchEvent(new Event('focus'));
  field.value = value;
}

export function isAutofilled(field: HTMLInputElement): boolean {
  for (const state of [':autofill', ':-webkit-autofill']) {
    try {
      return field.matches(state);
    } catch {
      // This browser does not know the state by that name.
    }
  }
  return false;
}
