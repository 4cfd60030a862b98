import { addToPage } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { APP_EMBED, type PageFlags, thisPage } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { click } from '#page/wiring.ts';
import { bindComposerActionGlass } from './action-glass.ts';
import { closeOpenMessage, deleteListed, onMailChanged } from './actions.ts';
import { $ } from './dom.ts';
import { hasNoList, renderMessages, showNoList } from './list.ts';
import { loadMessages } from './load.ts';
import { combinedMail, workAs, workAsHome, workAsShown } from './mailbox.ts';
import { mailboxSelectOptions, readMailboxesAgain, renderMailbox, showMailboxChoice, switchActiveMailbox } from './mailbox-choice.ts';
import { refresh } from './nav.ts';
import { followNews } from './news.ts';
import { backToList, setReaderFullSize, showWaitingReader } from './reader-pane.ts';
import { readerServices } from './reader-services.ts';
import { mailSearch } from './search.ts';
import { state } from './state.ts';
import { mailWiring } from './wiring.ts';

const accounts = onFirstUse(() => import('./accounts/account-list.ts'));
const logo = onFirstUse(() => import('./identity/logo.ts'));
const cards = onFirstUse(() => import('./cards/cards.ts'));
const contactCard = onFirstUse(() => import('./cards/contact-row.ts'));
const pointerTools = onFirstUse(() => import('./pointer-tools.ts'));
const deletion = onFirstUse(() => import('./account/deletion.ts'));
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
  closeOpenMessage: () => closeOpenMessage(),
  deleteListed,
  setReaderFullSize,
  bindComposerActionGlass,
  ...readerServices,
  pointerTools: async () => (await pointerTools()).pointerTools(),
  loadExternalMailAccounts: async () => (await accounts()).loadExternalMailAccounts(),
  loadLinkedAddressesForEditor: async (profile) => (await accounts()).loadLinkedAddressesForEditor(profile),
  addExternalMailAccount,
  renderBusinessIdentity: () => void logo().then(({ renderBusinessIdentity }) => renderBusinessIdentity()),
  loadBusinessCards: async () => (await cards()).loadBusinessCards(),
  renderContactSendCard: () => void contactCard().then(({ renderContactSendCard }) => renderContactSendCard()),
  loadAccountDeletion: async () => (await deletion()).loadAccountDeletion(),
  connectMessageAlerts: async (how) => (await import('./account/alerts.ts')).connectMessageAlerts(how),
};

/** On a phone the button of the view that they are in leads whoever reads a message back to the list. */
const listAgain = {
  pressed(): boolean {
    if (state.view === 'home' || state.view === 'mail') backToList();
    return false;
  },
};

/** The window of a message or a draft shows no list, nor does the chat column of the office desk. */
const showsList = ({ embed, cockpitPart }: PageFlags): boolean => embed !== 'compose' && embed !== 'message' && !cockpitPart;

addToPage({
  views: { home: listAgain, mail: listAgain },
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
    void services.mail?.loadAccountDeletion().catch(() => {});
  },
  controls: [
    ...mailWiring,
    click('#externalMailAccountToggle', addExternalMailAccount),
    click('#contactRailSync', addExternalMailAccount),
    click('#businessLogoToggle', async () => (await logo()).toggleBusinessLogoEditor()),
    click('#businessLogoUploadButton', () => $$('#businessLogoFile')[0]!.click()),
    { control: '#businessLogoFile', event: 'change', action: async () => (await logo()).takeLogoFile() },
    { control: '#businessLogoDescription', event: 'change', action: async () => (await logo()).saveLogoDescription() },
    click('#businessLogoGenerate', async () => (await logo()).generateBusinessLogo()),
    click('#businessCardMake', () => services.shell?.openCardWindow()),
    click('#contactSendCard', async ({ target }) => {
      const control = (target as Element).closest<HTMLButtonElement>('[data-send-card]');
      if (control) await (await contactCard()).sendCardToContact(control);
    }),
    click('#referralInviteGenerate', async () => (await import('./account/invitation.ts')).generateReferralInvitation()),
    {
      control: '#accountDeleteForm',
      event: 'submit',
      async action(event) {
        event.preventDefault();
        await (await deletion()).deleteOwnAccount();
      },
    },
  ],
  mailboxChanged() {
    state.messages = [];
    $('#mailboxSelect').replaceChildren(...mailboxSelectOptions());
    showMailboxChoice();
    services.mail?.renderMailbox();
  },
  started() {
    void services.mail?.connectMessageAlerts().catch(() => {});
    if (showsList(thisPage)) followNews();
  },
  notStarted: ({ title, text, short, isOffline }) => showNoList(title, text, isOffline ? 'i-wifi-off' : 'i-lock', short),
  // What failed for want of a sign-in comes now: the list, or the message that was opened. A list that is there keeps the reader's place.
  signedInAgain() {
    if (hasNoList()) return showsList(thisPage) && services.mail?.loadMessages();
    const isMissing = $('#mailView').classList.contains('message-open') && !$('#readerEmpty').hidden;
    return isMissing && state.selected && services.mail?.openMessage(state.selected.id);
  },
});
// The list that was lost with the line comes back with it.
addEventListener('online', () => hasNoList() && void refresh());
// The window of one message has nothing else to show meanwhile.
if (APP_EMBED === 'message') showWaitingReader();
hearOtherWindows('mail-changed', onMailChanged);
hearOtherWindows('record-saved', ({ record }) => record.startsWith('mailbox/') && void readMailboxesAgain());
