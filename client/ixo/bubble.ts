// The words over his head.
import { parts } from './parts.ts';
import { makeRoomForWords } from './standing.ts';

const SHOWN_MS = 15_000;
let hides: ReturnType<typeof setTimeout> | undefined;

/** What he asks or offers may stand on a card of his panel already: below it, it is only heard. Gives whether it does. */
export function sayOnce(): boolean {
  const { answer, confirmText, previewSummary } = parts;
  const isOnCard = [confirmText, previewSummary].some(
    (words) => !words.closest('.ixo-panel [hidden]') && words.textContent === answer.textContent,
  );
  return answer.classList.toggle('is-on-card', isOnCard);
}

export function writeBubble(text: string, from: 'ixo' | 'user'): void {
  clearTimeout(hides);
  parts.line.textContent = text;
  if (from === 'ixo') {
    parts.answer.textContent = text;
    // Over his head it would be cut off, or not be seen at all.
    makeRoomForWords();
    const isCut = parts.line.scrollHeight > parts.line.clientHeight || parts.character.matches('.is-small, .is-wordless, .has-no-room');
    parts.panel.classList.toggle('has-long-answer', !sayOnce() && isCut);
  }
  parts.bubble.classList.toggle('from-user', from === 'user');
  parts.bubble.classList.add('is-visible');
  hides = setTimeout(() => parts.bubble.classList.remove('is-visible'), SHOWN_MS);
}

export function emptyBubble(): void {
  clearTimeout(hides);
  parts.bubble.classList.remove('is-visible');
  parts.line.textContent = parts.answer.textContent = '';
}
