// The lines above the writing box: what waits to be sent from the open chat, and what doesn't go by itself.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { openTarget } from '../place.ts';
import { renderChatContacts } from '../the-view.ts';

export interface PendingLine {
  id: string;
  /** How it stands with it, such as "Waiting to send". */
  news: string;
  /** What it says. */
  words: string;
  /** What its writer can do. Where there is nothing, it goes by itself. */
  choices?: readonly [name: string, press: () => void][] | false;
}

/** Nothing is said of what arrives at once. */
export const QUIET_MS = 700;

const sources: ((target: string) => readonly PendingLine[])[] = [];
export const addPendingLines = (linesOf: (target: string) => readonly PendingLine[]): unknown => sources.push(linesOf);

/** Draws them anew. */
export function showPendingChat(): void {
  const form = $('#teamMessageForm');
  const target = openTarget();
  const lines = target ? sources.flatMap((linesOf) => linesOf(target)) : [];
  let panel = form.querySelector('[data-chat-outbox]');
  if (lines.length === 0) {
    panel?.remove();
    return;
  }
  if (!panel) {
    panel = h('div', { class: 'chat-outbox', role: 'status', 'data-chat-outbox': true });
    form.prepend(panel);
  }
  drawList(panel, lines, { key: ({ id }) => id, mark: ({ news, words }) => news + words, draw: pendingLine });
}

const SHOWN_TEXT = 60;

function beginning(words: string): string {
  const signs = [...words.slice(0, 2 * SHOWN_TEXT + 2)];
  return signs.length > SHOWN_TEXT ? `${signs.slice(0, SHOWN_TEXT).join('')}…` : words;
}

function pendingLine({ news, words, choices }: PendingLine): HTMLElement {
  return h(
    'p',
    { class: choices ? 'is-refused' : '' },
    h('span', {}, `${news} · ${beginning(words)}`),
    (choices || []).map(([name, press]) => {
      const onclick = (): void => {
        press();
        // The list says what was not sent, too.
        renderChatContacts();
      };
      return h('button', { class: 'text-button', type: 'button', onclick }, name);
    }),
  );
}
