import { $ } from './dom.ts';

/** Greets by the hour, also on a page that stays open over night. */
export function installGreeting(): void {
  greet();
  setInterval(greet, 60_000);
}

function greet(now = new Date()): void {
  const hour = now.getHours();
  const part = hour >= 5 && hour < 12 ? 'morning' : hour >= 12 && hour < 18 ? 'afternoon' : 'evening';
  const { name } = $('#greeting').dataset;
  say($('#greeting'), `Good ${part}${name && `, ${name}`}`);
  say($('#today'), now.toLocaleDateString('en-GB', { weekday: 'long', day: 'numeric', month: 'long' }));
}

function say(element: HTMLElement, words: string): void {
  if (element.textContent !== words) element.textContent = words;
}
