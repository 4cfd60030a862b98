import { $ } from './dom.ts';

/** What the line says. A browser that translates the page shows other words there. */
let says = '';

/** The composer's own line for what happened. */
export function composeNotice(message: string, error = false): void {
  const line = $('#composeNotice');
  line.textContent = says = message;
  line.classList.toggle('error', error);
}

/** What was said goes with its cause, unless the line says something else by now. */
export function takeNoticeBack(said: string): void {
  if (said && says === said) composeNotice('');
}

let asked = '';
/** What a message lacks is asked for until it is changed: a file or the assistant may bring it, too. */
export function askFor(field: HTMLElement, words: string): never {
  field.focus();
  asked = words;
  throw new Error(words);
}
export const endAsking = (): void => takeNoticeBack(asked);
