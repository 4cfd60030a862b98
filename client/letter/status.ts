import { $ } from './dom.ts';
import { state } from './state.ts';

/** Says in the letter's own line what happened. */
export function setLetterActionStatus(message: string, isError = false): void {
  const line = $('#letterAiStatus');
  if (line.textContent === message) return;
  line.textContent = message;
  line.title = message;
  line.className = isError ? 'letter-ai-status error' : 'letter-ai-status';
}

/** Adds to what happened to the letters of this page. Nothing is ever taken out. */
export function recordLetterEvent(action: string, at = new Date().toISOString()): void {
  state.letterDocumentHistory.push({ action, at });
}
