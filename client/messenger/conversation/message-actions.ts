// What is done with a message of the open conversation: choosing it, taking it back, passing it on.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { letBackUndo, stepWhileOpen } from '#windows/back/back-steps.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace, placeQuery } from '../place.ts';
import { canBePassedOn, canBeSealed } from '../rules/message-kinds.ts';
import type { ChatEntry, ChatMessage, SentAnswer } from '../rules/records.ts';
import { state } from '../state.ts';
import { showStickerPanel } from '../stickers/open-sheet.ts';
import { drawnView, renderChatContacts } from '../the-view.ts';
import { showChanged, showSent } from './read.ts';
import { bubbleOf } from './reading-place.ts';

const ICONS = { delete: 'i-trash-2', forward: 'i-forward', join: 'i-video' } as const;

/** A round button; its press does not reach the message under it. */
export function messageIconButton(symbol: keyof typeof ICONS, label: string, action: () => unknown): HTMLButtonElement {
  const press = (event: Event): void => {
    event.stopPropagation();
    void action();
  };
  return h(
    'button',
    { class: `mi-button icon-button chat-${symbol}`, type: 'button', title: label, 'aria-label': label, onclick: press },
    icon(ICONS[symbol]),
  );
}

export function chooseMessage(message?: ChatMessage): void {
  // Nothing can be done with what was sent to somebody outside the platform.
  if (message && !chatPlace().target) return;
  state.chosenMessage = message && message.id !== state.chosenMessage?.id ? message : undefined;
  showChosenMessage();
}

const chosenStep = stepWhileOpen(() => chooseMessage());

/** Marks the chosen message; an album is marked with any of its pictures. */
export function showChosenMessage(): void {
  const { chosenMessage } = state;
  chosenStep(!!chosenMessage);
  const list = $('#teamMessageList');
  for (const button of list.querySelectorAll('.chat-delete')) button.remove();
  for (const article of list.querySelectorAll<HTMLElement>('[data-message-id]')) {
    const { messageId, messageIds = '' } = article.dataset;
    const isChosen = !!chosenMessage && (messageId === chosenMessage.id || messageIds.split(' ').includes(chosenMessage.id));
    article.classList.toggle('is-chosen', isChosen);
    if (isChosen && !CHAT_WINDOW) article.append(messageIconButton('delete', 'Delete', deleteChosenMessage));
  }
  $('#chatDelete').disabled = !chosenMessage;
  drawnView()?.showActions();
}

export async function deleteChosenMessage(): Promise<void> {
  if (state.chosenMessage) await deleteMessage(state.chosenMessage);
}

/** Pictures that somebody sent one after the other are marked as one, and what is marked is what is done. */
const markedWith = (message: ChatMessage): readonly ChatMessage[] => drawnView()?.shownWith(message) ?? [message];

/** A message of this mailbox goes for everybody, another only here. */
async function deleteMessage(message: ChatMessage): Promise<void> {
  const place = chatPlace();
  const messages = markedWith(message);
  const what = messages.length > 1 ? `these ${messages.length} pictures` : 'this message';
  if (!confirm(`Delete ${what} for ${message.senderProfileId === place.profile ? 'everyone' : 'you'}?`)) return;
  // The trash sleeps afterwards.
  goOnAt(() => bubbleOf(message.id));
  const remove = async (): Promise<void> => {
    for (const { id } of messages) {
      const address = `/api/messages/${encodeURIComponent(id)}?${placeQuery(place)}`;
      const answer = await sendUntilHeard(() => api<Partial<SentAnswer>>(address, { method: 'DELETE', signal: soonHeard() }));
      if (!place.isOpen()) continue;
      if (state.chosenMessage?.id === id) chooseMessage();
      await showChanged(place, id, answer.message);
    }
  };
  try {
    // Whoever closes the window meanwhile counts on it.
    await busyToTheEnd(remove);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
  void loadMessageLatest();
}

export const messageForwardable = (message: ChatMessage): boolean => CHAT_WINDOW && canBePassedOn(message, state.profile);

/** What is held, with the pictures that are marked with it, and where it comes from: the chat may be left before another is picked. */
let held: { from: ChatPlace; messages: readonly ChatMessage[] } | undefined;
let forgetStep = (): void => {};

export function startForward(message: ChatMessage): void {
  const messages = markedWith(message);
  chooseMessage();
  showStickerPanel(false);
  held = { from: chatPlace(), messages };
  state.forwarding = message;
  forgetStep();
  forgetStep = letBackUndo(cancelForward);
  renderChatContacts();
}

export function cancelForward(): void {
  state.forwarding = undefined;
  held = undefined;
  forgetStep();
  renderChatContacts();
}

const forwarded = requestIds();

/** Passes on what is held, which is held no longer, whether it goes or not. */
export async function forwardMessage(entry: ChatEntry): Promise<void> {
  const wanted = held;
  cancelForward();
  if (!wanted) return;
  const { from, messages } = wanted;
  const to = chatPlace(entry.key);
  const name = entry.nickname || entry.name;
  const sealed = to.sealed || undefined;
  if (sealed && !messages.every(canBeSealed) && !confirm('A call can’t be encrypted. Forward it as it is?')) return;
  let sent = 0;
  const forward = async (): Promise<void> => {
    for (const { id } of messages) {
      const wanted = { profile: from.profile, target: to.target, from: from.target, sealed };
      const answer = await sendOnce(forwarded, [id, wanted], (clientMessageId) => {
        const body = JSON.stringify({ ...wanted, clientMessageId });
        return api<SentAnswer>(`/api/messages/${encodeURIComponent(id)}/forward`, { method: 'POST', body, signal: soonHeard() });
      });
      showSent(to, answer.message);
      sent += 1;
    }
  };
  try {
    await busyToTheEnd(forward);
    toast(`Forwarded to ${name}`);
  } catch (failure) {
    const { message } = failure as Error;
    toast(sent > 0 ? `${sent} of ${messages.length} pictures were forwarded to ${name}. ${message}` : message, 'error');
  }
  void loadMessageLatest();
}
