import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';

/** What the panel says of the assistant's work. */
export const status = h('p', { class: 'chat-ixo-status', role: 'status', 'aria-live': 'polite' });

/** `undo` comes with a button that runs it. */
export function note(words: string, { kind = '', undo }: { kind?: '' | 'done' | 'failed'; undo?: () => void } = {}): void {
  status.dataset.kind = kind;
  status.replaceChildren(words);
  if (undo) status.append(' ', h('button', { class: 'chat-ixo-undo', type: 'button', onclick: undo }, icon('i-undo-2'), 'Undo'));
}
