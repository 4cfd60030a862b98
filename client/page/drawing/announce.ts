import { h } from '#ui/h.ts';

const PAUSE_MS = 700;

let line: HTMLElement | undefined;

/** Tells those who hear the page what others see: something was done, or has come. */
export function announce(words: string): void {
  line ??= document.body.appendChild(h('p', { class: 'visually-hidden', role: 'status' }));
  line.textContent = '';
  // A line is read out when it changes, and not as it comes into the page.
  setTimeout(() => (line!.textContent = words), 100);
}

let lastFound = '';
let pause: ReturnType<typeof setTimeout> | undefined;

/** Tells them how much a search found, once nothing more is typed. */
export function announceFound(words: string, count: number): void {
  const found = words.trim() && `${words}\n${count}`;
  if (found === lastFound) return;
  lastFound = found;
  clearTimeout(pause);
  if (found) pause = setTimeout(() => announce(count === 0 ? 'Nothing found' : count === 1 ? '1 result' : `${count} results`), PAUSE_MS);
}
