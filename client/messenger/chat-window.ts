// The window that shows the chats alone: what it starts with, and how it behaves where it stands.

import type { ChatIxo } from '#chat-ixo/services.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { closeOwnWindow } from '#page/own-windows/leave.ts';
import { CHAT_FLOATING, launchQuery } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { quietLine } from '#page/waiting/quiet-line.ts';
import { gesture } from '#ui/gesture.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { loadMessageDirectory } from './chat-list/directory.ts';
import { chatEntries } from './chat-list/entries.ts';
import { loadMessageLatest } from './chat-list/latest.ts';
import { openFoundByKeys } from './chat-list/open-found.ts';
import { closeChat, selectChat } from './choose-chat.ts';
import { showConversationState } from './conversation/conversation-state.ts';
import { cancelForward, deleteChosenMessage } from './conversation/message-actions.ts';
import { startPolling } from './conversation/poll.ts';
import { whileReading } from './conversation/reading-place.ts';
import { $ } from './dom.ts';
import { messenger } from './given.ts';
import { loadMeetingInvitations } from './invitations/invitations.ts';
import { installCallMenu } from './office-calls/call-menu.ts';
import { chatKey } from './place.ts';
import { directConversationKey } from './rules/conversations.ts';
import { isNothing } from './rules/written.ts';
import { state } from './state.ts';
import { drawnView, messagesWindow, renderChatContacts } from './the-view.ts';
import { goOnWithLetters, goOnWriting } from './writing/go-on-writing.ts';
import { keepWritten, readWritten } from './writing/kept-writing.ts';
import { followPutWords, putWords } from './writing/put-words.ts';
import { toggleSeal } from './writing/writing-box.ts';

let search = '';
export const chatSearch = (): string => search;

export async function startChatWindow(): Promise<void> {
  const isAwaited = untouched();
  wireWindow();
  wireControls();
  if (launchQuery.get('posDemo') === '1')
    void import('./writing/pos-invitation.ts').then(({ installPosDemoInvitation }) => installPosDemoInvitation());
  // From now on every press opens the way to sound, so that the first message can be heard.
  void services.loadCallTones?.().catch(() => {});
  if (state.messageDirectory.length === 0)
    await loadMessageDirectory().catch(() => {
      state.chatsRead = false;
    });
  await Promise.all([loadMessageLatest(), loadMeetingInvitations()]);
  renderChatContacts();
  await openShopConversation(isAwaited);
  startPolling();
  if (!state.chatEntry) showConversationState('closed');
  // The chats work without it.
  void quietLine()
    .then(bringHelper)
    .catch(() => {});
}

/** The assistant in the writing box. */
async function bringHelper(): Promise<ChatIxo> {
  const { lastWords } = await messagesWindow();
  return services.chatIxo!.installChatIxo({
    ...messenger,
    whileReading,
    followPutWords,
    sendWritten: () => $('#teamMessageForm').requestSubmit(),
    goOnWriting,
    chooseFiles: () => $('#teamMessageFiles').click(),
    lastWords,
  });
}

function wireControls(): void {
  installCallMenu();
  goOnWithLetters();
  for (const id of ['#chatContacts', '#chatHead', '#chatAttach', '#chatCapture', '#chatSeal', '#chatRobot'] as const) $(id).hidden = false;
  const on = (id: Parameters<typeof $>[0], press: () => unknown): void =>
    $(id as '#chatBack').addEventListener('click', () => void press());
  on('#chatForwardCancel', cancelForward);
  on('#chatDelete', deleteChosenMessage);
  on('#chatBack', closeChat);
  // With the assistant there are more ways than a file of this device, and the button opens their menu by itself.
  on('#chatAttach', () => $('#chatAttach').popoverTargetElement || $('#teamMessageFiles').click());
  on('#chatCapture', () => $('#teamMessageCaptureButton').click());
  on('#chatSeal', toggleSeal);
  on('#chatRobot', async () => {
    const hasPanel = !!$('#chatRobot').popoverTargetElement;
    try {
      // From the second press on, the button opens the panel by itself.
      if (!hasPanel) (await bringHelper()).showPanel();
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  });
  $('#chatDelete').hidden = false;

  const field = $('#chatContactSearch');
  const empty = (): void => {
    field.value = '';
  };
  field.addEventListener('input', () => {
    // A browser fills in what it remembers of other sites.
    if (browserFilled(field)) {
      empty();
      return;
    }
    search = field.value;
    renderChatContacts();
  });
  openFoundByKeys(
    field,
    () => drawnView()?.listedChats() ?? [],
    selectChat,
    () => drawnView()?.askWhichOne(field.value),
  );
  field.addEventListener('animationstart', ({ animationName }) => animationName === 'chat-find-filled' && empty());
}

function browserFilled(field: Element): boolean {
  return [':autofill', ':-webkit-autofill'].some((state) => {
    try {
      return field.matches(state);
    } catch {
      return false;
    }
  });
}

function wireWindow(): void {
  const isTop = window === window.top;
  const hasParentClose = chatHasParentClose();
  const isOwnWindow = isTop || CHAT_FLOATING;
  const { classList } = document.body;
  classList.toggle('zunt-chat-parent-close', hasParentClose);
  classList.toggle('chat-own-window', isTop && launchQuery.get('own') === '1');

  const full = $('#chatFullscreen');
  const close = $('#chatClose');
  full.hidden = !isOwnWindow || hasParentClose || !(CHAT_FLOATING || document.fullscreenEnabled);
  close.hidden = !isOwnWindow || hasParentClose;
  close.addEventListener('click', closeOwnWindow);
  const show = (on: boolean): void => full.setAttribute('aria-pressed', String(on));
  if (CHAT_FLOATING) {
    moveFloatingChatWindow();
    full.addEventListener('click', () => {
      const on = full.getAttribute('aria-pressed') !== 'true';
      show(on);
      tellEmbeddingPage('full', { on });
    });
    return;
  }
  full.addEventListener(
    'click',
    () => void (document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen()).catch(() => {}),
  );
  document.addEventListener('fullscreenchange', () => show(!!document.fullscreenElement));
}

/** The desk around this page closes it. */
function chatHasParentClose(): boolean {
  try {
    return window !== window.parent && !!window.frameElement?.closest('.room-window[data-zunt-chat-window="1"]');
  } catch {
    return false;
  }
}

/** The heads move the window, which the page around does. */
function moveFloatingChatWindow(): void {
  document.body.classList.add('chat-floating');
  for (const head of [$('#chatHead'), $('.chat-list-head')!]) {
    let last = { x: 0, y: 0 };
    gesture(head, {
      start({ target, screenX, screenY }) {
        last = { x: screenX, y: screenY };
        return !(target as Element).closest('button, input');
      },
      move({ event: { screenX, screenY } }) {
        const [dx, dy] = [screenX - last.x, screenY - last.y];
        last = { x: screenX, y: screenY };
        if (dx || dy) tellEmbeddingPage('move', { dx, dy });
      },
    });
  }
}

/** Opens the talk with a shop's seller, when the address asks for one. Whoever is at something else by then finds it in the list. */
async function openShopConversation(isAwaited: () => boolean): Promise<void> {
  const shop = launchQuery.get('shop');
  if (!shop) return;
  try {
    const { contact } = await api<{ contact: { profileId: string; name?: string } }>(`/api/shop-contact/${encodeURIComponent(shop)}`);
    const { profileId, name = '' } = contact;
    if (profileId === state.profile) {
      toast('This is your own shop.');
      return;
    }
    if (!state.messageDirectory.some(({ id }) => id === profileId)) {
      state.messageDirectory = [...state.messageDirectory, { id: profileId, name: name || 'Shop', address: '' }];
      renderChatContacts();
    }
    const entry = chatEntries().find(({ key }) => key === directConversationKey(profileId));
    if (!entry) throw new Error('This shop has no one to message yet.');
    const about = (launchQuery.get('about') ?? '').slice(0, 160);
    const words = about && `About ${about}: `;
    if (!isAwaited()) {
      if (state.chatEntry?.key === entry.key) return;
      const chat = chatKey(entry.key);
      if (words && isNothing(readWritten(chat))) keepWritten(chat, { text: words });
      state.waitingChat = entry.key;
      renderChatContacts();
      toast(`${entry.name} is in your chats now`);
      return;
    }
    await selectChat(entry);
    const box = $('#teamMessageBody');
    if (words && !box.value) putWords(words);
    if (!fieldInUse()) box.focus();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
