// What is done with a message of the open conversation: choosing it, taking it back, passing it on.
import { api } from '#page/api.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { retry } from '#page/retry.ts';
import { newId } from '#page/rules/new-id.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace, placeQuery } from '../place.ts';
import type { ChatEntry, ChatMessage, SentAnswer } from '../rules/records.ts';
import { state } from '../state.ts';
import { showStickerPanel } from '../stickers/open-sheet.ts';
import { drawnView, renderChatContacts } from '../the-view.ts';
import { showChanged, showSent } from './read.ts';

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

/** Marks the chosen message; an album is marked with any of its pictures. */
export function showChosenMessage(): void {
  const { chosenMessage } = state;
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

/** A message of this mailbox goes for everybody, another only here. */
export async function deleteMessage(message: ChatMessage): Promise<void> {
  const place = chatPlace();
  const isOwn = message.senderProfileId === place.profile;
  if (!confirm(isOwn ? 'Delete this message for everyone?' : 'Delete this message for you?')) return;
  try {
    const address = `/api/messages/${encodeURIComponent(message.id)}?${placeQuery(place)}`;
    const answer = await retry(() => api<Partial<SentAnswer>>(address, { method: 'DELETE' }), { waits: [1000, 3000] });
    if (!place.isOpen()) return;
    if (state.chosenMessage?.id === message.id) chooseMessage();
    await showChanged(place, message.id, answer.message);
    void loadMessageLatest();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

export const messageForwardable = ({ invitation, call, senderProfileId }: ChatMessage): boolean =>
  CHAT_WINDOW && !invitation && (!call || senderProfileId === state.profile);

/** Where the held message comes from: the chat may be left before another is picked. */
let heldIn: ChatPlace | undefined;

export function startForward(message: ChatMessage): void {
  chooseMessage();
  showStickerPanel(false);
  heldIn = chatPlace();
  state.forwarding = message;
  renderChatContacts();
}

export function cancelForward(): void {
  state.forwarding = undefined;
  renderChatContacts();
}

/** Passes the held message on, which is held no longer, whether it goes or not. */
export async function forwardMessage(entry: ChatEntry): Promise<void> {
  const { forwarding: message } = state;
  const from = heldIn;
  cancelForward();
  if (!message || !from) return;
  const to = chatPlace(entry.key);
  const body = JSON.stringify({ profile: from.profile, target: to.target, from: from.target, clientMessageId: newId() });
  const send = () => api<SentAnswer>(`/api/messages/${encodeURIComponent(message.id)}/forward`, { method: 'POST', body });
  try {
    showSent(to, (await retry(send, { waits: [1000, 3000] })).message);
    void loadMessageLatest();
    toast(`Forwarded to ${entry.nickname || entry.name}`);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
