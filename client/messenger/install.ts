import { addToPage } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { openMessagesWindow } from '#page/own-windows/open.ts';
import { CHAT_WINDOW, launchQuery } from '#page/page-flags.ts';
import { writesIn } from '#page/people/person.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { appStarting } from './app-start.ts';
import { loadMessageDirectory } from './chat-list/directory.ts';
import { chatEntries } from './chat-list/entries.ts';
import { loadMessageLatest } from './chat-list/latest.ts';
import { displayMemberFace, persistMemberFace } from './faces/faces.ts';
import { chat, incomingCalls, pictureTool, stickerSheet, voiceNotes } from './load.ts';
import { directConversationKey } from './rules/conversations.ts';
import { state } from './state.ts';
import { bringSheet, forgetStickers } from './stickers/open-sheet.ts';
import { loadView, renderChatContacts } from './the-view.ts';
import { messengerWiring } from './wiring.ts';
import { typeWords } from './writing/put-words.ts';
import { hasUnsent, whenLeftUnsent } from './writing/unsent.ts';

// Only a chat in the window of an office room carries its key.
if (launchQuery.has('chatRoom')) void import('./office-calls/room-bridge.ts').then(({ startChatRoomBridge }) => startChatRoomBridge());

bringSheet(async () => (await stickerSheet()).installStickerSheet());
window.zuntPictureTool = async (source) => (await pictureTool()).pictureTool(source);
window.zuntChat = () => state.chatEntry && { phone: state.chatEntry.phone ?? '', text: $('#teamMessageBody').value.trim() };

let starting: Promise<void> | undefined;
services.messenger = {
  prepare: () => Promise.allSettled([chat(), loadView()]),
  loadTeamMessages: async () => (await chat()).loadTeamMessages(),
  loadMessageLatest,
  loadMessageDirectory,
  startChatWindow() {
    starting ??= chat().then(({ startChatWindow }) => startChatWindow());
    return starting;
  },
  closeChat: () => void chat().then(({ closeChat }) => closeChat()),
  chatEntries,
  renderChatContacts,
  displayMemberFace,
  persistMemberFace,
  sendMeetingInvitation: async (entry, wanted) => (await import('./invitations/invitations.ts')).sendMeetingInvitation(entry, wanted),
  writtenText: () => $('#teamMessageBody').value,
  writeText: typeWords,
  watchIncomingCalls: () => void incomingCalls().then(({ watchIncomingCalls }) => watchIncomingCalls()),
  sendComposeToTeam: async () => (await chat()).sendComposeToTeam(),
};

import { $ } from './dom.ts';

const show = (): void => services.shell?.showView('messages');

async function showMember(id: string): Promise<void> {
  show();
  const { openConversation, loadTeamMessages } = await chat();
  const key = directConversationKey(id);
  $('#messageRecipient').value = key;
  openConversation(key);
  await loadTeamMessages();
}

function endForwarding(): boolean {
  if (!state.forwarding) return false;
  void chat().then(({ cancelForward }) => cancelForward());
  return true;
}

/** The window is out of sight, and ends once what it sends has gone: until then it reads, hears and sees nothing. */
document.addEventListener('zunt:set-aside', async () => {
  services.messenger?.closeChat();
  for (const dialog of $$('dialog[open]')) dialog.dispatchEvent(new Event('cancel', { cancelable: true }));
  (await voiceNotes()).stopRecording(false);
});

let isStarted = false;

/** What was on its way from this mailbox when its page ended, or when another one was chosen. */
async function sendWhatWaited(): Promise<void> {
  if (hasUnsent()) (await chat()).sendWhatWaits();
}

addToPage({
  views: {
    messages: {
      // The rail never shows the messages in the page.
      pressed(onRail) {
        void services.mail?.connectMessageAlerts({ ask: true }).catch(() => {});
        if (onRail) openMessagesWindow();
        return onRail;
      },
      load() {
        writesIn('team-message');
        void services.messenger?.loadTeamMessages();
        void services.contacts?.loadContacts();
      },
    },
  },
  launch: [
    { to: 'chats of an app', when: 'mailbox', asked: appStarting, open: openMessagesWindow },
    {
      to: 'chat window',
      when: 'first',
      asked: (query) => query.get('embed') === 'messages',
      async open() {
        show();
        void services.messenger?.startChatWindow();
        // The chats bring their sheet along.
        await chat().catch(() => {});
        document.body.classList.remove('zunt-loading');
      },
    },
    { to: 'messages', when: 'any page', asked: (query) => query.get('view') === 'messages', open: show },
    {
      to: 'invitation',
      when: 'any page',
      asked: (query) => /^[0-9A-F]{10}$/.test(query.get('playInvite') ?? ''),
      open: async (query) => (await import('./writing/play-invitation.ts')).offerInvitation(query.get('playInvite')!),
    },
  ],
  stepBack() {
    if (!CHAT_WINDOW) return false;
    if (endForwarding()) return true;
    if (!state.chatEntry) return false;
    services.messenger?.closeChat();
    return true;
  },
  search: {
    type: 'Directory',
    symbol: 'i-user-round',
    async find(words) {
      if (state.messageDirectory.length === 0) await services.messenger?.loadMessageDirectory();
      const members = matching(state.messageDirectory, words, ({ name, address }) => [name, address]);
      return members.map(({ id, name, address }) => ({ title: name, detail: address, open: () => showMember(id) }));
    },
  },
  controls: messengerWiring,
  mailboxChanged() {
    forgetStickers();
    if (state.chatEntry || state.messageTarget) services.messenger?.closeChat();
    state.messageDirectory = [];
    state.formerMembers = [];
    state.messageGroups = [];
    state.messageLatest = {};
    state.lastChat = undefined;
    state.waitingChat = undefined;
    state.chatTicked = new Set();
    state.chatsRead = undefined;
    endForwarding();
    state.meetingInvitations = new Map();
    if (isStarted) void sendWhatWaited();
  },
  async beforeLaunch() {
    // The chats say themselves that they could not be read, and try again.
    const reading = loadMessageDirectory().catch(() => {
      state.chatsRead = false;
    });
    // Nothing else waits for them.
    if (CHAT_WINDOW) await reading;
  },
  async started() {
    services.messenger?.watchIncomingCalls?.();
    isStarted = true;
    whenLeftUnsent(() => void sendWhatWaited());
    await sendWhatWaited();
  },
});
