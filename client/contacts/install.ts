import { addToPage } from '#page/add-to-page.ts';
import { api } from '#page/api.ts';
import { $ } from '#page/dom.ts';
import { mailboxList } from '#page/mailbox-list.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { memberDomain } from '#page/page-settings.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import type { SessionIdentity } from '#page/state.ts';
import { toast } from '#page/toast.ts';
import { click } from '#page/wiring.ts';

const consent = () => import('./contact-consent.ts');
const open = (afterOpen?: () => unknown, step?: Record<string, string>) => services.contacts?.openContactIncubator(afterOpen, step);

type Contact = Partial<Record<string, string>>;
const SEARCHED = ['name', 'organization', 'jobTitle', 'email', 'secondaryEmail', 'mobilePhone', 'businessPhone', 'notes'];
const contactsOf = mailboxList<Contact>(async (profile) =>
  services.contacts ? (await api<{ contacts?: Contact[] }>(`/api/contacts?profile=${encodeURIComponent(profile)}`)).contacts : [],
);

let identityShown = false;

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
  assistants: { contactIncubatorDialog: async (text) => !!(await services.contacts?.submitContactIxoMessage(text)) },
  search: {
    type: 'Contact',
    symbol: 'i-contact-round',
    find: async (words, profile) =>
      matching(await contactsOf.of(profile), words, (contact) => SEARCHED.map((field) => contact[field])).map((contact) => ({
        title: contact.name ?? '',
        detail: [contact.organization, contact.email, contact.mobilePhone].filter(Boolean).join(' · '),
        open() {
          services.shell?.showView('messages');
          services.contacts?.openContactEditor?.(contact);
        },
      })),
  },
  controls: [
    click('#contactIncubatorLauncher', () => open()),
    { control: '#contactSyncConsentDialog', event: 'cancel', action: (event) => event.preventDefault() },
    click('#contactSyncConsentYes', async () => (await consent()).resolveContactSyncConsent(true)),
    click('#contactSyncConsentLater', async () => (await consent()).resolveContactSyncConsent(false)),
    click('#contactSyncConsentClose', async () => (await consent()).resolveContactSyncConsent(false)),
  ],
  personKnown(identity, mailbox) {
    void window.zuntSecurity?.workstations?.($('#contactBankWorkstations'), !!identity?.isAdmin);
    $('#contactRailBond').hidden = !identity?.isAdmin;
    $('#contactRailVendor').hidden = !!identity?.isAdmin;
    offerDivisions(identity);
    // Most devices have nothing that reads their contacts; they need not load the question.
    if (mailbox && services.contacts?.deviceContactsReader()) return consent().then((asking) => asking.maybeShowContactSyncConsent());
  },
  mailboxChanged() {
    contactsOf.forget();
    services.contacts?.resetForMailbox?.();
  },
});

/** Who registered by themselves belong to neither of the platform's own divisions. */
function offerDivisions(identity: SessionIdentity | undefined): void {
  const selfRegistered =
    services.contacts?.registrationMode || identity?.emails.some((email) => email.toLowerCase().endsWith(`@${memberDomain.toLowerCase()}`));
  for (const option of $('#contactEditorDivisionCategory').options) {
    if (option.value !== 'corp' && option.value !== 'corplegal') continue;
    option.disabled = !!selfRegistered;
    option.hidden = !!selfRegistered;
  }
}

/** The way back from connecting an address book elsewhere. */
function returnFromContactSync(query: URLSearchParams): void {
  const error = query.get('contactSyncError');
  const address = new URL(location.href);
  address.searchParams.delete('contactSyncConnected');
  address.searchParams.delete('contactSyncError');
  history.replaceState(history.state, '', address);
  setTimeout(() => {
    open(() => services.contacts?.toggleContactSyncMenu(true), { step: 'sync' });
    if (query.get('contactSyncConnected') === 'google') toast('Google Contacts connected');
    else if (error !== null) toast(`Google Contacts could not be connected (${error})`, 'error');
  });
}
