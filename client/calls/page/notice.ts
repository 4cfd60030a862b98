import { $ } from './dom.ts';

const SHOWN_MS = 5000;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Shows a line over the call for a moment, or until the next one. */
export function notice(words: string, { stays = false } = {}): void {
  const line = $('#notice');
  clearTimeout(hiding);
  line.textContent = words;
  line.hidden = words === '';
  if (!stays) hiding = setTimeout(() => notice('', { stays: true }), SHOWN_MS);
}
