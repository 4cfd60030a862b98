// The drawn mouth. It opens with each word that the voice tells of; a voice that tells of none moves it evenly.
import { parts } from '../parts.ts';

const WORD_MS = 120;
const EVEN_MS = 140;

let evenly: ReturnType<typeof setInterval> | undefined;
let closes: ReturnType<typeof setTimeout> | undefined;
let hasWords = false;

const open = (isOpen: boolean): unknown => parts.character.classList.toggle('has-open-mouth', isOpen);

export function stopFlap(): void {
  hasWords = false;
  clearInterval(evenly);
  clearTimeout(closes);
  open(false);
}

export function startFlapFallback(): void {
  stopFlap();
  let isOpen = true;
  open(isOpen);
  evenly = setInterval(() => {
    isOpen = !isOpen;
    open(isOpen);
  }, EVEN_MS);
}

export function pulseFlap(): void {
  if (!hasWords) clearInterval(evenly);
  hasWords = true;
  clearTimeout(closes);
  open(true);
  closes = setTimeout(() => open(false), WORD_MS);
}
