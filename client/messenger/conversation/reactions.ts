import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { messenger } from '../given.ts';
import { chatPlace } from '../place.ts';
import { reactionWords } from '../rules/message-text.ts';
import type { ChatMessage, SentAnswer } from '../rules/records.ts';
import { state } from '../state.ts';

/** The members' reactions under a message. A press takes one's own back. */
export function reactionsOf(message: ChatMessage): HTMLElement | undefined {
  const words = reactionWords(message.reactions);
  if (!words) return undefined;
  const press = (event: Event): void => {
    event.stopPropagation();
    const mine = message.reactions?.[state.profile];
    if (mine) void react(message, mine);
  };
  return h('button', { class: 'chat-reactions', type: 'button', tabindex: -1, 'aria-label': `Reactions: ${words}`, onclick: press }, words);
}

/** The last press at each message: an earlier one that got no answer is not repeated over it. */
const presses = new Map<string, symbol>();

/** Gives a message one's reaction; the same once more takes it back. */
export async function react(message: ChatMessage, emoji: string): Promise<void> {
  const place = chatPlace();
  const { profile, target } = place;
  const press = Symbol();
  presses.set(message.id, press);
  const isLast = (): boolean => presses.get(message.id) === press;
  try {
    // As the person saw it: sent again after a lost answer, it is not taken back.
    const wanted = message.reactions?.[profile] !== emoji;
    const body = JSON.stringify({ profile, target, emoji, wanted });
    const address = `/api/messages/${encodeURIComponent(message.id)}/reactions`;
    let isRepeated = false;
    const answer = await sendUntilHeard(async () => {
      if (isRepeated && !isLast()) return undefined;
      isRepeated = true;
      return api<Partial<SentAnswer>>(address, { method: 'POST', body, signal: soonHeard() });
    });
    if (!answer) return;
    if (!place.isOpen()) return;
    if (state.chosenMessage?.id === message.id) messenger.chooseMessage();
    if (answer.message) await messenger.showChanged(place, message.id, answer.message);
    else await messenger.loadTeamMessages();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
