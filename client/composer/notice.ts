import { $ } from './dom.ts';

/** The composer's own line for what happened. */
export function composeNotice(message: string, error = false): void {
  const line = $('#composeNotice');
  line.textContent = message;
  line.classList.toggle('error', error);
}
