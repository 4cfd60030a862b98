// One factor for all text of the client on this device. The bootstrap applies it before the first paint.
import { recall, remember } from './device-storage.ts';

export const TEXT_SIZE_KEY = 'zunt-text-size';
export const SMALLEST_TEXT = 0.8;
export const LARGEST_TEXT = 1.5;

function storedTextSize(): number {
  const size = Number(recall(TEXT_SIZE_KEY));
  return size >= SMALLEST_TEXT && size <= LARGEST_TEXT ? size : 1;
}

export let textSize: number = storedTextSize();

export function setTextSize(size: number): void {
  textSize = Math.round(Math.min(LARGEST_TEXT, Math.max(SMALLEST_TEXT, size)) * 10) / 10;
  remember(TEXT_SIZE_KEY, textSize === 1 ? undefined : String(textSize));
}

/** Takes over a size chosen in another window. */
export function followTextSize(): void {
  textSize = storedTextSize();
}
