import { LARGEST_TEXT, SMALLEST_TEXT, setTextSize, textSize } from '#page/device/text-size.ts';
import { announce } from '#page/drawing/announce.ts';
import { holdPlace } from '#ui/hold-place.ts';
import { $ } from '../dom.ts';

export function showTextSize(): void {
  document.documentElement.style.setProperty('--zunt-text', String(textSize));
  $('#textSizeValue').textContent = `${Math.round(textSize * 100)}%`;
  $('#textSmaller').disabled = textSize <= SMALLEST_TEXT;
  $('#textLarger').disabled = textSize >= LARGEST_TEXT;
}

export function changeTextSize(size: number): void {
  setTextSize(size);
  holdPlace($('#textSizeValue'), showTextSize);
  announce($('#textSizeValue').textContent);
}
