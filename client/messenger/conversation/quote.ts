import { toast } from '#page/drawing/toast.ts';
import { h } from '#ui/h.ts';
import { withoutAddresses } from '../rules/message-text.ts';
import type { QuotedMessage } from '../rules/records.ts';
import { state } from '../state.ts';
import { bubbleOf } from './reading-place.ts';

const FOUND_MS = 1600;

/** The message that another one answers. A press leads to it. */
export function quoteOf({ id, senderProfileId, sender, text }: QuotedMessage): HTMLElement {
  return h(
    'button',
    {
      class: 'chat-quote',
      type: 'button',
      onclick(event) {
        event.stopPropagation();
        showQuoted(id);
      },
    },
    h('strong', { dir: 'auto' }, senderProfileId === state.profile ? 'You' : sender),
    h('span', { dir: 'auto' }, withoutAddresses(text)),
  );
}

function showQuoted(id: string): void {
  const bubble = bubbleOf(id);
  if (!bubble) {
    toast('That message is further up in the conversation.');
    return;
  }
  bubble.scrollIntoView({ behavior: 'smooth', block: 'center' });
  bubble.classList.add('is-found');
  setTimeout(() => bubble.classList.remove('is-found'), FOUND_MS);
}
