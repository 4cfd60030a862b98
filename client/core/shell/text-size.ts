// One factor for all text of the client on this device. The bootstrap applies it before the first paint.
import { $ } from '../dom.ts';

export const TEXT_SIZE_KEY = 'zunt-text-size';
const SMALLEST = 0.8;
const LARGEST = 1.5;

export function storedTextSize(): number {
  try {
    const size = Number(localStorage.getItem(TEXT_SIZE_KEY));
    return size >= SMALLEST && size <= LARGEST ? size : 1;
  } catch {
    return 1;
  }
}

export let textSize: number = storedTextSize();

export function showTextSize(): void {
  document.documentElement.style.setProperty('--zunt-text', String(textSize));
  $('#textSizeValue').textContent = `${Math.round(textSize * 100)}%`;
  $('#textSmaller').disabled = textSize <= SMALLEST;
  $('#textLarger').disabled = textSize >= LARGEST;
}

export function setTextSize(size: number): void {
  textSize = Math.round(Math.min(LARGEST, Math.max(SMALLEST, size)) * 10) / 10;
  try {
    if (textSize === 1) localStorage.removeItem(TEXT_SIZE_KEY);
    else localStorage.setItem(TEXT_SIZE_KEY, String(textSize));
  } catch {
    // The size holds for this page alone.
  }
  showTextSize();
}

/** Takes over a size chosen in another window. */
export function followTextSize(): void {
  textSize = storedTextSize();
  showTextSize();
}
