// Says at a field why what stands in it was refused, until somebody writes there again.

import { type Control, sayAtField } from '#ui/say-at-field.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { ApiError } from '../asking/ask-server.ts';

export { sayAtField };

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
export const isAwaitedIn = (form: Element): boolean =>
  (presses.findLast(({ button }) => form.contains(button)) ?? presses.at(-1))?.isThere() ?? true;

/** Says a refusal at the field that it names. False when this form shows no such field. */
export function sayRefusal(form: Element, failure: unknown): boolean {
  const { field } = (failure instanceof ApiError ? failure.payload : failure) as { field?: unknown };
  const control = typeof field === 'string' && field ? form.querySelector<Control>(`[name="${CSS.escape(field)}"]`) : null;
  if (!control?.getClientRects().length) return false;
  sayAtField(control, (failure as Error).message, isAwaitedIn(form));
  return true;
}
