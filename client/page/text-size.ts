// One factor for all text of the client on this device. The bootstrap applies it before the first paint.
import { recall, remember } from './device-storage.ts';
import { $ } from './dom.ts';

export const TEXT_SIZE_KEY = 'zunt-text-size';
const SMALLEST = 0.8;
const LARGEST = 1.5;

function storedTextSize(): number {
  const size = Number(recall(TEXT_SIZE_KEY));
  return size >= SMALLEST && size <= LARGEST ? size : 1;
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
  remember(TEXT_SIZE_KEY, textSize === 1 ? undefined : String(textSize));
  showTextSize();
}

/** Takes over a size chosen in another window. */
export function followTextSize(): void {
  textSize = storedTextSize();
  showTextSize();
}
