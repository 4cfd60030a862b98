import { addToPage } from '#page/add-to-page.ts';
import { apiRules } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { deskWindows } from '#page/own-windows/device.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED, APP_ON_DESK, launchQuery } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click } from '#page/wiring.ts';
import { offerDivisions } from './divisions.ts';
import { $ } from './dom.ts';
import './known-faces.ts';
import { contactSearch, contactsOf } from './search.ts';
import { state } from './state.ts';
import { deviceContactsReader } from './transfer/device-reader.ts';

const consent = () => import('./contact-consent.ts');
const addressBook = onFirstUse(() => import('./address-book.ts'));
const faces = onFirstUse(() => import('./faces.ts'));
const syncMenu = onFirstUse(() => import('./transfer/menu.ts'));
const contacts = onFirstUse(() => import('./contacts.ts'));
const countryPicker = onFirstUse(() => import('./country-picker/install.ts'));
const delivery = onFirstUse(() => import('./provisioning/delivery.ts'));
const registration = onFirstUse(() => import('./provisioning/registration.ts'));

/** In a window of its own where there can be one; an action that is to follow, and can be told as a step, goes along. */
async function open(afterOpen?: () => unknown, step: Record<string, string> = {}): Promise<void> {
  if (services.contacts?.registrationMode) return services.contacts.openZuvedizuzSetup();
  if (APP_ON_DESK && openOwnWindow('contacts', step)) return;
  // A contact that was looked for opened it in this page: there it comes forward.
  const isHere = $('#contactIncubatorDialog').open;
  if (!afterOpen && !isHere && deskWindows() && openOwnWindow('contacts')) return;
  (await contacts()).showContactWindow();
  await afterOpen?.();
}

services.contacts = {
  prepare: contacts,
  openContactIncubator: open,
  contactStep: (params) => (params.has('step') ? async () => (await contacts()).contactStep(params)?.() : undefined),
  openContactEditor: async (contact) => (await contacts()).openContactEditor(contact),
  completeContact: async (contact) => (await contacts()).completeContact(contact),
  openNewContact: async () => (await contacts()).openNewContact(),
  leaveContactList: async () => (await contacts()).showContactColumn({ editing: true }),
  loadContacts: async (options) => (await addressBook()).loadContacts(options),
  followContacts: async (follower) => (await addressBook()).followContacts(follower),
  loadContactFaces: async () => (await faces()).loadContactFaces(),
  mountContactFaces: async (wanted) => (await faces()).mountContactFaces(wanted),
  offerCountries: countryPicker,
  deviceContactsReader,
  importMobileContacts: async () => (await syncMenu()).importMobileContacts(),
  toggleContactSyncMenu: async (expand) => (await syncMenu()).toggleContactSyncMenu(expand),
  mountLatestFaces: async () => (await faces()).mountLatestFaces(),
  openMailboxDeliverDialog: async () => (await delivery()).openMailboxDeliverDialog(),
  registrationMode: false,
  async openZuvedizuzSetup() {
    this.registrationMode = true;
    if ((APP_ON_DESK || (!APP_EMBED && deskWindows())) && openOwnWindow('contacts')) return;
    await (await registration()).openZuvedizuzSetup();
  },
};

document.addEventListener('zunt:asked-again', () => {
  if (APP_EMBED === 'contacts') void services.contacts?.contactStep(launchQuery)?.();
});

let identityShown = false;

apiRules.setupNeeded = () => {
  // Also whoever has no mailbox yet has a password, and wants to sign out.
  if (APP_EMBED === 'settings') return;
  services.contacts?.openZuvedizuzSetup().catch((failure: Error) => toast(failure.message, 'error'));
};

addToPage({
  launch: [
    {
      to: 'identity',
      when: 'mailbox',
      asked: (query) => query.get('verify') === '1' && !APP_EMBED && !identityShown,
      open() {
        identityShown = true;
        open(() => services.identity?.openKycPanel(), { step: 'kyc' });
      },
    },
    {
      to: 'contacts',
      asked: (query) => query.get('embed') === 'contacts',
      open: (query) => void open(services.contacts?.contactStep(query)),
    },
    {
      to: 'contact sync',
      when: 'afterwards',
      asked: (query) => query.has('contactSyncConnected') || query.has('contactSyncError'),
      open: returnFromContactSync,
    },
  ],
  places: { contacts: () => open() },
  assistants: { contactIncubatorDialog: async (text) => !!(await services.contacts?.submitContactIxoMessage?.(text)) },
  search: contactSearch,
  controls: [
    click('#contactIncubatorLauncher', () => open()),
    { control: '#contactSyncConsentDialog', event: 'cancel', action: (event) => event.preventDefault() },
    click('#contactSyncConsentYes', async () => (await consent()).resolveContactSyncConsent(true)),
    click('#contactSyncConsentLater', async () => (await consent()).resolveContactSyncConsent(false)),
    click('#contactSyncConsentClose', async () => (await consent()).resolveContactSyncConsent(false)),
  ],
  personKnown(identity, mailbox) {
    void window.zuntSecurity?.workstations?.($('#contactBankWorkstations'), !!identity?.isAdmin);
    offerDivisions(identity);
    // Most devices have nothing that reads their contacts; they need not load the question.
    if (mailbox && services.contacts?.deviceContactsReader?.()) return consent().then((asking) => asking.maybeShowContactSyncConsent());
  },
  async notStarted({ wasClosed, text }) {
    if (wasClosed && APP_EMBED === 'contacts') (await contacts()).showOwnPanels(text);
  },
  mailboxChanged() {
    contactsOf.forget();
    state.contacts = [];
    state.contactsRead = undefined;
    state.contactFaces = {};
    state.facesByAddress = {};
  },
});

/** The way back from connecting an address book elsewhere. */
function returnFromContactSync(query: URLSearchParams): void {
  const error = query.get('contactSyncError');
  const address = new URL(location.href);
  address.searchParams.delete('contactSyncConnected');
  address.searchParams.delete('contactSyncError');
  history.replaceState(history.state, '', address);
  setTimeout(() => {
    open(() => services.contacts?.toggleContactSyncMenu?.(true), { step: 'sync' });
    if (query.get('contactSyncConnected') === 'google') toast('Google Contacts connected');
    else if (error !== null) {
      // Whoever sends a link could write anything there.
      const reason = /^[a-z_]{1,40}$/.test(error) ? ` (${error})` : '';
      toast(`Google Contacts could not be connected${reason}`, 'error');
    }
  });
}
