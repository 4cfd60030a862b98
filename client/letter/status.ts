import { toast } from '#page/drawing/toast.ts';
import { $ } from './dom.ts';
import { state } from './state.ts';

const LONG_ENOUGH_MS = 8000;

/** Says in the letter's own line what happened. */
export function setLetterActionStatus(message: string, isError = false): void {
  const line = $('#letterAiStatus');
  if (line.textContent === message) return;
  line.textContent = message;
  line.title = message;
  line.className = isError ? 'letter-ai-status error' : 'letter-ai-status';
}

/** Says what is under way. It stands until that has ended, whatever is typed meanwhile. */
export function setLetterWorking(message: string): void {
  setLetterActionStatus(message);
  $('#letterAiStatus').classList.add('working');
}

/** What is left to do must be read whole: where the line cuts it, a notice says it too. What was said `before` stays in the line. */
export function sayNextStep(message: string, before = ''): void {
  setLetterActionStatus(before + message);
  const { scrollWidth, clientWidth } = $('#letterAiStatus');
  if (scrollWidth > clientWidth) toast(message, '', LONG_ENOUGH_MS);
}

/** Adds to what happened to the letters of this page. Nothing is ever taken out. */
export function recordLetterEvent(action: string, at = new Date().toISOString()): void {
  state.letterDocumentHistory.push({ action, at });
}
