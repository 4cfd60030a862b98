import { addToPage } from '#page/add-to-page.ts';
import { $ } from '#page/dom.ts';
import { openMessagesWindow } from '#page/own-windows/open.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { appStarting } from './app-start.ts';

const show = (): void => services.shell?.showView('messages');

addToPage({
  views: {
    messages: {
      // The rail never shows the messages in the page.
      pressed(onRail) {
        void services.mail?.connectMessageAlerts?.({ ask: true }).catch(() => {});
        if (onRail) openMessagesWindow();
        return onRail;
      },
      load() {
        // Without a messenger nothing that is written here would reach anybody.
        $('#messagesView').classList.toggle('is-waiting', !services.messenger);
        state.ixoLastActiveSurface = 'team-message';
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
      open() {
        show();
        void services.messenger?.startChatWindow();
        document.body.classList.remove('zunt-loading');
      },
    },
    { to: 'messages', when: 'any page', asked: (query) => query.get('view') === 'messages', open: show },
    {
      to: 'invitation',
      when: 'any page',
      asked: (query) => /^[0-9A-F]{10}$/.test(query.get('playInvite') ?? ''),
      open: async (query) => (await import('./play-invitation.ts')).offerInvitation(query.get('playInvite')!),
    },
  ],
  stepBack() {
    if (!CHAT_WINDOW || !state.chatEntry) return false;
    services.messenger?.closeChat();
    return true;
  },
  search: {
    type: 'Directory',
    symbol: 'i-user-round',
    async find(words) {
      if (state.messageDirectory.length === 0) await services.messenger?.loadMessageDirectory();
      const members = matching(state.messageDirectory, words, ({ name, address }) => [name, address]);
      return members.map(({ name, address }) => ({ title: name, detail: address, open: show }));
    },
  },
  mailboxChanged() {
    state.messageDirectory = [];
  },
  beforeLaunch: async () => services.messenger?.loadMessageDirectory(),
  started: () => services.messenger?.watchIncomingCalls(),
});
