// Opening and closing chats.

import { services } from '#page/services.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { renderChatAvatar } from './avatar.ts';
import { loadMessageLatest } from './chat-list/latest.ts';
import { chooseMessage, forwardMessage } from './conversation/message-actions.ts';
import { forgetDrawn, loadTeamMessages, renderTeamMessages } from './conversation/read.ts';
import { $ } from './dom.ts';
import { showGuestConversation } from './invitations/guest-conversation.ts';
import { offerInviteChannels, showChatInvite } from './invitations/panel.ts';
import { writesByTouch } from './phone.ts';
import { chatPlace } from './place.ts';
import type { ChatEntry } from './rules/records.ts';
import { state } from './state.ts';
import { showStickerPanel } from './stickers/open-sheet.ts';
import { drawnView, messagesWindow, renderChatContacts } from './the-view.ts';
import { guestWays, showGuestWays } from './writing/guest.ts';
import { showPendingChat } from './writing/pending-lines.ts';
import { writeInOpenChat } from './writing/writing-box.ts';

/** Everything that is read and written goes to this conversation from now on. */
export function openConversation(target: string): void {
  const before = chatPlace();
  showStickerPanel(false);
  state.messageTarget = target;
  forgetDrawn();
  writeInOpenChat();
  // Nobody's messages stand under another name while the next ones are on their way.
  if (!before.isOpen()) drawnView()?.renderConversation([]);
  showPendingChat();
}

/** Opens a chat. A message that is held for forwarding goes there, and is held no longer, when somebody has picked the chat themselves. */
export async function selectChat(entry: ChatEntry, { isPicked = true } = {}): Promise<void> {
  if (state.forwarding && isPicked) void forwardMessage(entry);
  const isGuest = entry.kind === 'contact';
  state.chatEntry = entry;
  state.lastChat = entry.key;
  openConversation(entry.key);
  chooseMessage();
  showChatOpen(entry);
  if (entry.faceKey && !entry.own) void services.contacts?.mountContactFaces?.([entry.faceKey]);

  showWays(entry);
  const form = $('#teamMessageForm');
  showChatInvite(isGuest && !!form.hidden);
  renderChatContacts();
  void showChosenContact();
  // On a phone the keyboard would cover what is to be read first, and whoever writes in another window goes on there.
  const writing = fieldInUse();
  const isHere = !writing || writing.ownerDocument === document;
  if (!writesByTouch() && !form.hidden && isHere) $('#teamMessageBody').focus({ preventScroll: true });
  if (isGuest) await showGuestConversation(entry);
  else {
    const select = $('#messageRecipient');
    if ([...select.options].some(({ value }) => value === entry.key)) select.value = entry.key;
    await loadTeamMessages();
  }
  // What was just read no longer counts as new.
  if (state.messageLatest[entry.key]?.unread) void loadMessageLatest();
}

/** How the person of the open chat can be written to, called and invited. */
export function showWays(entry: ChatEntry): void {
  const [isGuest, isFormer] = [entry.kind === 'contact', entry.kind === 'former'];
  $('#chatStickers').disabled = isGuest;
  $('#chatCall').disabled = isGuest || isFormer;
  $('#chatVoiceCall').disabled = isGuest || isFormer;
  $('#chatInvite').disabled = entry.kind === 'group' || isFormer;
  const form = $('#teamMessageForm');
  form.hidden = isFormer || (isGuest && guestWays(entry).size === 0);
  form.classList.toggle('is-guest', isGuest);
  showGuestWays(entry);
  offerInviteChannels(entry);
}

export function closeChat(): void {
  state.chatEntry = undefined;
  openConversation('');
  chooseMessage();
  showChatOpen(undefined);
  for (const id of ['#chatCall', '#chatVoiceCall', '#chatInvite'] as const) $(id).disabled = true;
  showChatInvite(false);
  void renderTeamMessages([]);
  renderChatContacts();
}

const chatStep = stepWhileOpen(closeChat, { isBehind: () => $('#chatContacts').checkVisibility() });

function showChatOpen(entry: ChatEntry | undefined): void {
  document.body.classList.toggle('chat-open', !!entry);
  chatStep(!!entry);
  // The window's own buttons stand in the corner that is seen on a phone, too.
  $(entry ? '#chatHead' : '.chat-find-tools')!.append($('#chatFullscreen'), $('#chatClose'));
  $('#chatHeadContact').hidden = !entry;
  const { name = '', nickname, face, kind } = entry ?? {};
  renderChatAvatar($('#chatHeadAvatar'), { name, face, group: kind === 'group' });
  $('#chatHeadName').textContent = nickname || name;
  const status = $('#chatHeadStatus');
  status.textContent = '';
  status.hidden = true;
}

/** Brings the open chat's row into sight. */
async function showChosenContact(): Promise<void> {
  await messagesWindow().catch(() => {});
  // Everything that opens with the chat stands by then, and is laid out once.
  await new Promise(requestAnimationFrame);
  const list = $('#chatContactList');
  const row = list.querySelector('[aria-current="true"]')?.getBoundingClientRect();
  if (!row) return;
  const { top, bottom } = list.getBoundingClientRect();
  if (row.top < top || row.bottom > bottom) list.scrollTop += row.top - top - 8;
}
