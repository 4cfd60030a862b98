import { h } from '#ui/h.ts';

let line: HTMLElement | undefined;

/** Tells those who hear the page what others see: something was done, or has come. */
export function announce(words: string): void {
  line ??= document.body.appendChild(h('p', { class: 'visually-hidden', role: 'status' }));
  line.textContent = '';
  // A line is read out when it changes, and not as it comes into the page.
  setTimeout(() => (line!.textContent = words), 100);
}
