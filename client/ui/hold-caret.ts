const takesText = (field: Element): field is HTMLInputElement | HTMLTextAreaElement =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

/**
 * Draws something anew under whoever writes in it: focus and caret go on in the field that takes the place of theirs. `successor` looks at
 * that field before, and gives what finds the other one afterwards.
 */
export function holdCaret(successor: (field: Element) => (() => Element | null | undefined) | undefined, draw: () => void): void {
  const field = document.activeElement;
  const find = field?.matches('input, select, textarea') ? successor(field) : undefined;
  if (!field || !find) {
    draw();
    return;
  }
  // What is written may be grouped once it is saved, so the caret is counted from the end. An address has none that pages may ask for.
  const left = takesText(field) && field.selectionStart !== null ? field.value.length - field.selectionStart : undefined;
  draw();
  // A field that stayed is the right one, whatever was drawn around it.
  const next = document.activeElement === field ? field : find();
  if (!(next instanceof HTMLElement)) return;
  if (document.activeElement !== next) next.focus({ preventScroll: true });
  if (left === undefined || !takesText(next)) return;
  const place = Math.max(0, next.value.length - left);
  // Words that are written into a field anew put the caret behind them.
  if (next.selectionStart !== place) next.setSelectionRange(place, place);
}
