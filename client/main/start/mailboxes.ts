// Loads the mailboxes of the person who is signed in and brings the page to life with them.

import { additions, reported, tellRooms } from '#page/add-to-page.ts';
import { ApiError, api, SETUP_CODE } from '#page/asking/api.ts';
import { letAheadLapse } from '#page/asking/ask-ahead.ts';
import { failureText } from '#page/asking/client-errors.ts';
import { isCovered } from '#page/asking/page-owner.ts';
import { APP_EMBED, launchQuery } from '#page/page-flags.ts';
import { chooseMailbox } from '#page/people/active-mailbox.ts';
import { allMailboxesWanted } from '#page/people/all-mailboxes.ts';
import { knowPerson, listAllMailboxes, type MailboxesAnswer, type SessionIdentity } from '#page/people/person.ts';
import { mayRetry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { newest } from '#ui/newest.ts';
import { pagesAround } from '#windows/frames.ts';
import { $ } from '../dom.ts';
import { showHeaderRole } from '../shell/header-role.ts';
import { showPerson } from '../shell/person.ts';
import { showView } from '../shell/views.ts';
import { state } from '../state.ts';
import { appStarted } from './apps.ts';
import { launch } from './launch.ts';
import { hideLogin, recognising, sessionCalls, takeOvertaken } from './session.ts';

declare global {
  interface Window {
    /** For the assistant: the last answer, null until there is one, absent where it must ask for itself. */
    zuntMailboxes?: MailboxesAnswer | null;
  }
}

/** The administration shows the address book with its own session; the assistant there asks for itself. */
const administration = APP_EMBED === 'contacts' && launchQuery.get('as') === 'admin';
if (!administration) window.zuntMailboxes = null;

const ACTIVATE_FIRST = 'Activate your own email address in the Vadozud Evereravo to send and receive emails.';

const runs = newest();
/** A page without a line asks again by itself: a device hears of its own lines alone, and not of one further on. */
const waits = waitsWithoutEnd();
sessionCalls.initMailboxes = initMailboxes;

/** Starts the page, or takes up again what a new sign-in changed. Never rejects: what fails is shown. */
export async function initMailboxes(): Promise<void> {
  const wanted = runs();
  let answer: MailboxesAnswer | undefined;
  try {
    answer = await api<MailboxesAnswer>('/api/mailboxes');
    if (!wanted() || beginsAnew(answer.identity)) return;
    // Whoever has left the house goes on reading nothing of it either, such as the mail that is open.
    if (answer.code === 'MAILBOX_CLOSED' && sessionCalls.mailboxesReady) return pageToLeave().location.reload();
    if (!administration) window.zuntMailboxes = answer;
    void reported('header role', showHeaderRole);
    // Whoever writes a mail in its own window goes on with it, though its mailbox was taken from them: they choose another sender.
    const staysOpen = APP_EMBED === 'compose' && !!answer.mailboxes?.length;
    if (sessionCalls.mailboxesReady && (staysOpen || answer.mailboxes?.some(({ id }) => id === state.profile))) {
      knowPerson({ ...answer, identity: answer.identity ?? state.identity });
      hideLogin();
      tellRooms('signedInAgain');
      return;
    }
    await startFully(answer, wanted);
  } catch (failure) {
    // A known device signs in by itself, and that starts a new run: nothing need be said until it is clear that it does not.
    await recognising?.catch(() => {});
    // Somebody signed in in another tab meanwhile, and this page heard of it before its own refusal.
    if (wanted() && (failure as Partial<ApiError>).status === 401 && takeOvertaken()) return initMailboxes();
    if (!wanted() || beginsAnew((failure as Partial<ApiError>).payload?.identity as SessionIdentity | undefined)) return;
    showFailure(failure);
    if (!answer && mayRetry(failure) && !sessionCalls.mailboxesReady)
      setTimeout(() => wanted() && void initMailboxes(), waits.next().value);
  }
}

/** When somebody else has signed in on this device, nothing that the person before wrote, searched or read may stay. */
function beginsAnew(identity: SessionIdentity | undefined): boolean {
  if (!identity || !state.identity || identity.id === state.identity.id) return false;
  // What that person left unsaved waits for them, out of sight.
  if (!isCovered()) pageToLeave().location.reload();
  return true;
}

/** With a window of the desk goes the desk, which is that person's too, unless something would be lost there. */
const pageToLeave = (): Window => (!administration && pagesAround().findLast((page) => page.zuntMayStartAnew?.())) || window;

async function startFully(answer: MailboxesAnswer, wanted: () => boolean): Promise<void> {
  const { identity, mailboxes = [] } = answer;
  knowPerson(answer);
  const [first] = mailboxes;
  if (!first) throw answer.code ? new ApiError(200, { ...answer }) : new Error('No authorised mailboxes are configured');
  const mailbox = mailboxes.find(({ id }) => id === launchQuery.get('profile')) ?? first;

  listAllMailboxes(!launchQuery.has('profile') && allMailboxesWanted());
  chooseMailbox(mailbox);
  void reported('person', () => showPerson(identity, mailbox));
  tellRooms('personKnown', identity, mailbox);
  const query = new URLSearchParams(location.search);
  await launch(query, 'mailbox');
  appStarted();
  $('#appShell').classList.remove('start-failed');
  hideLogin();

  await Promise.all(additions().map((room) => room.beforeLaunch?.()));
  if (!wanted()) return;
  await launch(query, 'first', 'list', 'any page', 'window');
  if (!wanted()) return;
  sessionCalls.mailboxesReady = true;
  tellRooms('started');
  letAheadLapse();
  await launch(query, 'afterwards');
}

function showFailure(failure: unknown): void {
  appStarted();
  const { code, payload } = (failure ?? {}) as Partial<ApiError>;
  // The registration is on its way into this window.
  const registers = code === SETUP_CODE && APP_EMBED === 'contacts';
  // A page that has started keeps what stands in it.
  $('#appShell').classList.toggle('start-failed', !sessionCalls.mailboxesReady && !registers);
  document.body.classList.remove('zunt-loading');
  const text = code === SETUP_CODE ? ACTIVATE_FIRST : String(failureText(failure));
  // A window that shows one dialog has no list to say it in.
  if (!registers) document.querySelector('.zunt-window-wait > p')?.firstChild?.replaceWith(`${text} `);
  if (code === SETUP_CODE || code === 'MAILBOX_CLOSED') {
    const { identity } = (payload ?? {}) as MailboxesAnswer;
    if (identity) {
      if (!sessionCalls.mailboxesReady) knowPerson({ identity });
      void reported('person', () => showPerson(identity));
      tellRooms('personKnown', identity);
    }
    tellRooms('notStarted', {
      title: 'Your ZUVEdizuz',
      text,
      short: code === SETUP_CODE ? 'Not activated yet' : 'No mailbox',
      withoutMailbox: true,
      wasClosed: code === 'MAILBOX_CLOSED',
    });
    if (APP_EMBED === 'settings') showView('settings');
    return;
  }
  const isOffline = mayRetry(failure);
  const title = isOffline ? 'No connection' : 'Secure sign-in required';
  tellRooms('notStarted', { title, text, short: isOffline ? 'Offline' : 'Not connected', withoutMailbox: false, isOffline });
}
