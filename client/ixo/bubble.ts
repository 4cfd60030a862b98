// The words over his head.
import { parts } from './parts.ts';
import { makeRoomForWords } from './standing.ts';

const SHOWN_MS = 15_000;
let hides: ReturnType<typeof setTimeout> | undefined;

export function writeBubble(text: string, from: 'ixo' | 'user'): void {
  clearTimeout(hides);
  parts.line.textContent = text;
  if (from === 'ixo') {
    parts.answer.textContent = text;
    // Over his head it would be cut off, or not be seen at all.
    makeRoomForWords();
    const isCut = parts.line.scrollHeight > parts.line.clientHeight || parts.character.matches('.is-small, .is-wordless, .has-no-room');
    // What he asks to have confirmed stands in the panel already.
    const isAsked = !parts.confirm.hidden && parts.confirmText.textContent === text;
    parts.panel.classList.toggle('has-long-answer', isCut && !isAsked);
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
