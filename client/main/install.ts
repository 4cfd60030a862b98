import './ixo-bridge.ts';
import { addToPage } from '#page/add-to-page.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { $ } from './dom.ts';
import { openBankWindow } from './own-windows/bank-window.ts';
import { endSearch, SHELL } from './shell/controls.ts';
import { closeMobileNav, showView } from './shell/views.ts';
import { sessionCalls, showLogin } from './start/session.ts';

const openCardWindow = async (): Promise<void> => (await import('./own-windows/card-window.ts')).openCardWindow();

services.shell = {
  showView,
  searchedWords: () => $('#globalSearch').value,
  endSearch,
  openExchangeTool: async (key) => (await import('./own-windows/exchange-tool.ts')).openExchangeTool(key),
  openCardWindow,
  closeMobileNav,
  hasStarted: () => sessionCalls.mailboxesReady,
  initMailboxes: () => sessionCalls.initMailboxes(),
  showLogin,
};

addToPage({
  views: {
    settings: { instead: () => APP_EMBED !== 'settings' && openOwnWindow('settings') },
    finance: {
      // The page behind the bank's window stays as it is.
      instead() {
        void openBankWindow();
        return true;
      },
    },
  },
  launch: [{ to: 'settings', asked: (query) => query.get('embed') === 'settings', open: () => showView('settings') }],
  places: {
    land: async () => (await import('./own-windows/land-window.ts')).openLandWindow(),
    cards: openCardWindow,
    pay: openBankWindow,
  },
  controls: SHELL,
});
