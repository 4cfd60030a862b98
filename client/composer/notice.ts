import { $ } from './dom.ts';

/** What the line says. A browser that translates the page shows other words there. */
export let composeSays = '';

/** The composer's own line for what happened. */
export function composeNotice(message: string, error = false): void {
  const line = $('#composeNotice');
  line.textContent = composeSays = message;
  line.classList.toggle('error', error);
}
