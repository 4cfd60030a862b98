// Says at a field why what stands in it was refused, until somebody writes there again.
import { noted, notes } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/frames.ts';
import { ApiError } from './ask-server.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const said = new WeakMap<Element, () => void>();
let count = 0;

/** Gives what takes the words back before that, for a form that shows something else. Only whoever waits for them is led there. */
export function sayAtField(control: Control, words: string, isAwaited = true): () => void {
  said.get(control)?.();
  count += 1;
  const note = h('small', { class: 'error', id: `said-at-field-${count}` }, words);
  const takeBack = (): void => {
    note.remove();
    noted.delete(control);
    for (const mark of ['aria-invalid', 'aria-describedby']) control.removeAttribute(mark);
    control.removeEventListener('input', takeBack);
    said.delete(control);
  };
  notes.add(note);
  noted.add(control);
  said.set(control, takeBack);
  control.setAttribute('aria-invalid', 'true');
  control.setAttribute('aria-describedby', note.id);
  control.addEventListener('input', takeBack);
  // An eye stands in the middle of a password's own frame.
  (control.closest('[data-password-eye-field]') ?? control).after(note);
  if (isAwaited) {
    control.focus();
    note.scrollIntoView({ block: 'nearest' });
  }
  return takeBack;
}

/** The last presses of buttons, and whether their person is still there. */
const presses: { button: Element; isThere: () => boolean }[] = [];
const REMEMBERED = 8;
for (const kind of ['click', 'submit'])
  addEventListener(
    kind,
    ({ target }) => {
      const button = (target as Element).closest?.('button, a, form, [role="button"], [type="submit"]');
      if (!button || (kind === 'click' && button.localName === 'form')) return;
      presses.push({ button, isThere: stillThere() });
      if (presses.length > REMEMBERED) presses.shift();
    },
    { capture: true },
  );

/** Whether the one who pressed something there last still waits for the answer. */
const isAwaitedIn = (form: Element): boolean =>
  (presses.findLast(({ button }) => form.contains(button)) ?? presses.at(-1))?.isThere() ?? true;

/** Says a refusal at the field that it names. False when this form shows no such field. */
export function sayRefusal(form: Element, failure: unknown): boolean {
  const { field } = (failure instanceof ApiError ? failure.payload : failure) as { field?: unknown };
  const control = typeof field === 'string' && field ? form.querySelector<Control>(`[name="${CSS.escape(field)}"]`) : null;
  if (!control?.getClientRects().length) return false;
  sayAtField(control, (failure as Error).message, isAwaitedIn(form));
  return true;
}
