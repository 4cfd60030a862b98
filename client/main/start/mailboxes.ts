// Loads the mailboxes of the person who is signed in and brings the page to life with them.
import type { Mailbox } from '#mail/services.ts';
import { allMailboxesWanted } from '#page/all-mailboxes.ts';
import { type ApiError, api, SETUP_CODE } from '#page/api.ts';
import { $ } from '#page/dom.ts';
import { syncIxoActiveProfile } from '#page/ixo-bridge.ts';
import { openMessagesWindow } from '#page/own-windows/open.ts';
import { APP_EMBED, APP_IN_PAGE, COCKPIT_PART, launchQuery } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { type SessionIdentity, state } from '#page/state.ts';
import { newest } from '#ui/newest.ts';
import { mayUseBankBackOffice } from '../own-windows/bank-window.ts';
import { type DeepLink, deepLinks } from '../rules/deep-links.ts';
import { showHeaderRole } from '../shell/header-role.ts';
import { showPerson } from '../shell/person.ts';
import { appStarted, appStarting } from './apps.ts';
import { failureText, reportStartFailure } from './client-errors.ts';
import { serveDeepLink } from './deep-links.ts';
import { hideLogin, recognising, sessionCalls } from './session.ts';

export interface MailboxesAnswer {
  identity?: SessionIdentity;
  mailboxes?: Mailbox[];
  aiDraftAvailable?: boolean;
  aiLogoAvailable?: boolean;
}

declare global {
  interface Window {
    /** For the assistant: the last answer, null until there is one, absent where it must ask for itself. */
    zuntMailboxes?: MailboxesAnswer | null;
  }
}

/** The administration shows the address book with its own session; the assistant there asks for itself. */
const administration = APP_EMBED === 'contacts' && launchQuery.get('as') === 'admin';
if (!administration) window.zuntMailboxes = null;

const runs = newest();
let kycLinkOpened = false;
sessionCalls.initMailboxes = initMailboxes;

/** Starts the page, or takes up again what a new sign-in changed. Never rejects: what fails is shown. */
export async function initMailboxes(): Promise<void> {
  const wanted = runs();
  try {
    const answer = await api<MailboxesAnswer>('/api/mailboxes');
    if (!wanted() || beginsAnew(answer.identity)) return;
    if (!administration) window.zuntMailboxes = answer;
    const identity = answer.identity ?? state.identity;
    aside(() => window.zuntSecurity?.workstations?.($('#contactBankWorkstations'), !!identity?.isAdmin));
    aside(showHeaderRole);
    if (sessionCalls.mailboxesReady && answer.mailboxes?.some(({ id }) => id === state.profile)) {
      state.identity = identity;
      state.mailboxes = answer.mailboxes;
      hideLogin();
      // The list that failed for want of a sign-in comes now; one that is there keeps the reader's place.
      const query = addressNow();
      if (services.mail?.hasNoList())
        await serve(
          linksOf(query).first.filter(({ to }) => to === 'mail list'),
          query,
        );
      return;
    }
    await startFully(answer, wanted);
  } catch (failure) {
    // A known device signs in by itself, and that starts a new run: nothing need be said until it is clear that it does not.
    await recognising?.catch(() => {});
    if (wanted() && !beginsAnew((failure as Partial<ApiError>).payload?.identity as SessionIdentity | undefined)) showFailure(failure);
  }
}

/** When somebody else has signed in on this device, nothing that the person before wrote, searched or read may stay. */
function beginsAnew(identity: SessionIdentity | undefined): boolean {
  if (!identity || !state.identity || identity.id === state.identity.id) return false;
  location.reload();
  return true;
}

async function startFully(answer: MailboxesAnswer, wanted: () => boolean): Promise<void> {
  const { identity, mailboxes = [] } = answer;
  state.identity = identity;
  void mayUseBankBackOffice();
  state.aiDraftAvailable = !!answer.aiDraftAvailable;
  state.aiLogoAvailable = !!answer.aiLogoAvailable;
  state.mailboxes = mailboxes;
  const [first] = mailboxes;
  if (!first) throw new Error('No authorised mailboxes are configured');
  const mailbox = mailboxes.find(({ id }) => id === launchQuery.get('profile')) ?? first;

  chooseMailbox(mailbox);
  aside(() => showPerson(identity, mailbox));
  if (launchQuery.get('verify') === '1' && !APP_EMBED && !kycLinkOpened) {
    kycLinkOpened = true;
    aside(() => services.contacts?.openContactIncubator(() => services.identity?.openKycPanel(), { step: 'kyc' }));
  }
  if (appStarting()) openMessagesWindow();
  appStarted();
  $('#appShell').classList.remove('start-failed');
  hideLogin();
  // Most devices have nothing that reads their contacts; they need not load the question.
  if (services.contacts?.deviceContactsReader()) aside(async () => (await import('./contact-consent.ts')).maybeShowContactSyncConsent());
  aside(() => services.letter?.bindLetterProfile());
  aside(() => services.mail?.renderMailbox());

  await services.messenger?.loadMessageDirectory();
  if (!wanted()) return;
  const query = addressNow();
  const links = linksOf(query);
  await serve(links.first, query);
  if (!wanted()) return;
  sessionCalls.mailboxesReady = true;
  aside(() => services.messenger?.watchIncomingCalls());
  void services.mail?.connectMessageAlerts?.().catch(() => {});
  if (window.zuntDesktop?.cloudSync?.home && !APP_EMBED) {
    void services.files?.keepHome({ api, profile: () => state.profile }).catch(() => {});
  }
  await serve(links.afterwards, query);
}

function chooseMailbox(mailbox: Mailbox): void {
  state.profile = mailbox.id;
  state.homeProfile = mailbox.id;
  syncIxoActiveProfile();
  state.allMailboxes = !launchQuery.has('profile') && allMailboxesWanted();
  aside(() => {
    $('#mailboxSelect').replaceChildren(...(services.mail?.mailboxSelectOptions() ?? []));
    services.mail?.showMailboxChoice();
  });
  if (services.letter) services.letter.activeLetterTemplateId = mailbox.defaultLetterTemplateId ?? '';
}

/** What was served once may have left the address that the page was opened with. */
const addressNow = (): URLSearchParams => new URLSearchParams(location.search);
const linksOf = (query: URLSearchParams) => deepLinks(query, { inPage: APP_IN_PAGE, cockpitPart: COCKPIT_PART });

async function serve(links: readonly DeepLink[], query: URLSearchParams): Promise<void> {
  for (const link of links) await aside(() => serveDeepLink(link, query));
}

/** One subsystem's part of the start. When it fails that is reported, and the others go on. */
async function aside(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (failure) {
    reportStartFailure('initMailboxes', failure);
  }
}

function showFailure(failure: unknown): void {
  appStarted();
  // A page that has started keeps what stands in it.
  $('#appShell').classList.toggle('start-failed', !sessionCalls.mailboxesReady);
  document.body.classList.remove('zunt-loading');
  const { code, payload } = (failure ?? {}) as Partial<ApiError>;
  if (code === SETUP_CODE) {
    const { identity } = (payload ?? {}) as MailboxesAnswer;
    if (identity) aside(() => showPerson(identity));
    const text = 'Activate your own email address in the Vadozud Evereravo to send and receive emails.';
    services.mail?.showNoList('Your ZUVEdizuz', text, 'i-lock', 'Not activated yet');
    return;
  }
  aside(() => services.letter?.bindLetterProfile());
  $('#letterOfficeDomain').textContent = 'Office domain unavailable';
  services.mail?.showNoList('Secure sign-in required', String(failureText(failure)), 'i-lock', 'Not connected');
}
