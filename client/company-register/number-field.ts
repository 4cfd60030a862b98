// A field for numbers as they are written in Europe: 1.000.000,50.
import { europe, isPlainNumber, plainNumber } from './rules/numbers.ts';

const pointsIn = (value: string): number => value.split('.').length - 1;

/**
 * Shows a number in the European way once it is typed. The points that it puts in go with the first digit or comma that somebody adds or
 * takes away: 1.000 with one more 0 would be 1.
 */
export function showEuropean(input: HTMLInputElement): void {
  let grouped = '';
  let isGrouped = false;
  // A number that comes in under somebody is told as a change.
  for (const kind of ['focus', 'change']) {
    input.addEventListener(kind, () => {
      const { value } = input;
      isGrouped = value.includes('.') && value === europe(plainNumber(value));
      grouped = isGrouped ? value : '';
    });
  }
  // A 0 that waits for its number stands at the right end: what is typed after a press beside it would come before it, and 1 be 10.
  const selectZero = (): void => void (input.value === '0' && input.select());
  for (const kind of ['focus', 'click']) input.addEventListener(kind, selectZero);
  // Safari sets the caret once more after the click.
  input.addEventListener('click', () => setTimeout(selectZero));
  const ungroup = (): boolean => {
    const { value, selectionStart, selectionEnd } = input;
    if (!isGrouped || !value.includes('.')) return false;
    const [start, end] = [selectionStart!, selectionEnd!].map((place) => value.slice(0, place).replaceAll('.', '').length);
    input.value = value.replaceAll('.', '');
    input.setSelectionRange(start!, end!);
    return true;
  };
  // Undo knows only what was written since the page did: so they go before what a key does, unless that is to take away a point.
  input.addEventListener('keydown', ({ key, ctrlKey, metaKey, altKey, isComposing }) => {
    if (isComposing || ctrlKey || metaKey || altKey || !/^(?:[\d,]|Backspace|Delete)$/.test(key)) return;
    const { value, selectionStart, selectionEnd } = input;
    const start = selectionStart! - Number(key === 'Backspace' && selectionStart === selectionEnd);
    if (key.length === 1 || value.slice(start, Math.max(selectionEnd!, start + 1)) !== '.') ungroup();
  });
  const edited = (event: Event): void => {
    const { type, data, inputType = '', isComposing } = event as Partial<InputEvent>;
    // A keyboard that still builds a number would write its digits twice.
    if (isComposing) {
      isGrouped &&= input.value.includes('.');
      return;
    }
    // Some keyboards build the whole number anew, with the page's points.
    const isRebuilt = type === 'compositionend' && input.value !== grouped && pointsIn(input.value) <= pointsIn(grouped);
    const isMended = (inputType.startsWith('delete') || isRebuilt || /^[\d,]+$/.test(data ?? '')) && ungroup();
    // Whoever takes a slip back has the page's points again.
    isGrouped = input.value === grouped;
    // Whoever reads along has heard of the number with its points.
    if (isMended && type === 'compositionend') input.dispatchEvent(new Event('input', { bubbles: true }));
  };
  for (const kind of ['input', 'compositionend']) input.addEventListener(kind, edited);
  input.addEventListener('blur', () => {
    const plain = plainNumber(input.value);
    if (isPlainNumber(plain)) input.value = europe(plain);
  });
}
