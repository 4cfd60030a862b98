// What people have typed and not sent yet. Screens are drawn anew with every answer, and nothing of it may go with the old one.

const typed = new Map<string, Record<string, string>>();

/** What a form's field holds: what was typed there, else its first value. */
export const typedIn = (form: string, name: string, otherwise = ''): string => typed.get(form)?.[name] ?? otherwise;

export const emptyForm = (form: string): void => void typed.delete(form);

export function followTyping(view: HTMLElement): void {
  view.addEventListener('input', ({ target }) => {
    const field = target as HTMLInputElement | HTMLSelectElement;
    const form = field.form?.dataset.form;
    if (form && field.name) typed.set(form, { ...typed.get(form), [field.name]: field.value });
  });
}

/** Where the keyboard was, so that it goes on there in the next drawing. */
export function keyboardPlace(view: HTMLElement): () => void {
  const at = document.activeElement;
  if (!at || !view.contains(at)) return () => {};
  const name = at.getAttribute('name');
  const form = at.closest<HTMLElement>('[data-form]')?.dataset.form;
  const mark = at.getAttribute('data-mark');
  const selector = form && name ? `[data-form="${form}"] [name="${name}"]` : mark && `[data-mark="${CSS.escape(mark)}"]`;
  if (!selector) return () => {};
  const selection = at instanceof HTMLInputElement ? ([at.selectionStart, at.selectionEnd] as const) : undefined;
  return () => {
    const same = view.querySelector<HTMLElement>(selector);
    same?.focus({ preventScroll: true });
    if (selection && same instanceof HTMLInputElement) same.setSelectionRange(...selection);
  };
}
