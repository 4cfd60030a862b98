/**
 * A phone's number pad has one key for decimals, and in many countries it writes a comma. Where amounts have a point, it writes that:
 * the comma would be refused, and there is no other key. At a whole keyboard people choose for themselves.
 */
export function typePoints(area: HTMLElement): void {
  const isNumberPad = matchMedia('(pointer: coarse)');
  const mend = (event: Event): void => {
    const { target: field, data } = event as InputEvent;
    if (data !== ',' || !isNumberPad.matches || !(field instanceof HTMLInputElement) || field.inputMode !== 'decimal') return;
    const end = field.selectionEnd ?? field.value.length;
    if (!field.value.includes('.')) field.setRangeText('.', end - 1, end, 'end');
  };
  // Before anybody reads the field.
  area.addEventListener('input', mend, { capture: true });
}
