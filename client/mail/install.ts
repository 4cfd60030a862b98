import { addToPage } from '#page/add-to-page.ts';
import { api } from '#page/api.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { APP_EMBED, type PageFlags, thisPage } from '#page/page-flags.ts';
import { changeMailbox, type MailboxesAnswer } from '#page/person.ts';
import { services } from '#page/services.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { click } from '#page/wiring.ts';
import { bindComposerActionGlass } from './action-glass.ts';
import { closeOpenMessage, onMailChanged } from './actions.ts';
import { $ } from './dom.ts';
import { hasNoList, renderMessages, showNoList } from './list.ts';
import { loadMessages } from './load.ts';
import { combinedMail, workAs, workAsHome, workAsShown } from './mailbox.ts';
import { mailboxSelectOptions, renderMailbox, showMailboxChoice, switchActiveMailbox } from './mailbox-choice.ts';
import { refresh } from './nav.ts';
import { backToList, setReaderFullSize, showWaitingReader } from './reader-pane.ts';
import { readerServices } from './reader-services.ts';
import { mailSearch } from './search.ts';
import { state } from './state.ts';
import { mailWiring } from './wiring.ts';

const accounts = onFirstUse(() => import('./accounts/account-list.ts'));
const addExternalMailAccount = async (): Promise<void> => (await import('./accounts/add-account.ts')).openAddAccount();

services.mail = {
  loadMessages,
  renderMessages,
  showNoList,
  hasNoList,
  renderMailbox,
  mailboxSelectOptions,
  showMailboxChoice,
  holdMailboxChoice(held) {
    $('#mailboxSelect').disabled = held;
  },
  switchActiveMailbox,
  workAsHome,
  workAs,
  workAsShown,
  combinedMail,
  closeOpenMessage,
  setReaderFullSize,
  bindComposerActionGlass,
  ...readerServices,
  loadExternalMailAccounts: async () => (await accounts()).loadExternalMailAccounts(),
  loadLinkedAddressesForEditor: async (profile) => (await accounts()).loadLinkedAddressesForEditor(profile),
  addExternalMailAccount,
};

/** Another window saved something of a mailbox, such as its signature. */
async function readMailboxesAgain(): Promise<void> {
  const { mailboxes = [] } = await api<MailboxesAnswer>('/api/mailboxes').catch((): MailboxesAnswer => ({}));
  for (const { id, signature, businessLogo, businessLogoDescription } of mailboxes) {
    changeMailbox(id, { signature, businessLogo, businessLogoDescription });
  }
  services.mail?.renderBusinessIdentity?.();
  services.composer?.renderComposeSignature();
}

/** The window of a message or a draft shows no list, nor does the chat column of the office desk. */
const showsList = ({ embed, cockpitPart }: PageFlags): boolean => embed !== 'compose' && embed !== 'message' && !cockpitPart;

addToPage({
  launch: [
    { to: 'home mailbox', when: 'list', asked: (query) => query.get('embed') === 'compose', open: workAsHome },
    { to: 'mail list', when: 'list', asked: (_, flags) => showsList(flags), open: () => services.mail?.loadMessages() },
    { to: 'mail', asked: (query) => query.get('embed') === 'mail', open: () => services.shell?.showView('mail') },
    {
      to: 'message',
      when: 'afterwards',
      asked: (query) => query.get('embed') === 'message',
      open: (query) => services.mail?.openMessageFromLaunch(query),
    },
  ],
  stepBack: () => APP_EMBED === 'mail' && backToList(),
  places: {
    mail(asking) {
      asking.remove();
      services.shell?.showView('mail');
    },
  },
  search: mailSearch,
  settings() {
    void services.mail?.loadAccountDeletion?.().catch(() => {});
  },
  controls: [...mailWiring, click('#externalMailAccountToggle', addExternalMailAccount), click('#contactRailSync', addExternalMailAccount)],
  mailboxChanged() {
    state.messages = [];
    $('#mailboxSelect').replaceChildren(...mailboxSelectOptions());
    showMailboxChoice();
    services.mail?.renderMailbox();
  },
  started: () => void services.mail?.connectMessageAlerts?.().catch(() => {}),
  notStarted: ({ title, text, short, isOffline }) => showNoList(title, text, isOffline ? 'i-wifi-off' : 'i-lock', short),
  // The list that failed for want of a sign-in comes now; one that is there keeps the reader's place.
  signedInAgain: () => hasNoList() && showsList(thisPage) && services.mail?.loadMessages(),
});
// The list that was lost with the line comes back with it.
addEventListener('online', () => hasNoList() && void refresh());
// The window of one message has nothing else to show meanwhile.
if (APP_EMBED === 'message') showWaitingReader();
hearOtherWindows('mail-changed', onMailChanged);
hearOtherWindows('record-saved', ({ record }) => record.startsWith('mailbox/') && void readMailboxesAgain());
