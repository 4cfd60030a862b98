import { bindAccountRow } from '#identity/account-row.ts';
import type { SignedIn, SignInResult } from '#identity/bridges.ts';
import { changePassword } from '#identity/forced-password.ts';
import { installSignIn } from '#identity/install-sign-in.ts';
import { isOwnerSignedIn } from '#identity/owner-signed-in.ts';
import { post, signInHeaders } from '#identity/request.ts';
import { signInWanted } from '#identity/rules/sign-in-wanted.ts';
import { secondStep } from '#identity/second-step.ts';
import { hearSignedIn, tellSignedIn } from '#identity/session-news.ts';
import { pageFinder } from '#page/find.ts';
import { fillIn, isAutofilled } from '#page/forms/autofill-guard.ts';
import type { PageIds } from '#page/page-ids.ts';
import { ADMIN_SESSION } from '#page/rules/session-header.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { installWindows } from '#windows/install.ts';
import { offerExamples } from './examples.ts';
import { tryCookies } from './try-cookies.ts';

const $ = pageFinder<PageIds['register']>();
const { next, forAdministration } = signInWanted(location.search);
if (forAdministration) Object.assign(signInHeaders, ADMIN_SESSION);
/** A window of its own, for somebody whose session ended in another. */
const inOwnWindow = new URLSearchParams(location.search).get('relogin') === '1';

if (forAdministration) {
  $('#title').textContent = 'Administration';
  $('#lead').textContent = 'Sign in as an administrator. Your mailbox stays open beside it.';
} else if (inOwnWindow) {
  $('#lead').textContent = 'Then go on where you were. Everything there is still as you left it.';
} else if (location.hash === '#register') {
  $('#lead').textContent = 'New here? You can’t register by yourself yet, but an administrator can invite you.';
}

const bridge = installSignIn({ secondStep, changePassword });
installWindows();
/** On a slow line people type before this script arrives. Only what the browser filled in by itself is to go. */
const typed = [$('#email'), $('#password')].filter((field) => field.value && !isAutofilled(field));
const { signIn } = bridge;
bridge.signIn = async (email, password) => {
  await tryCookies((address) => {
    const link = $('#secure');
    link.hidden = !address;
    if (address) link.href = address + location.pathname + location.search;
  });
  return signIn(email, password);
};
bridge.bind($('#login'), { onSignedIn: goOn });
for (const field of typed) fillIn(field, field.value);

function goOn({ redirect }: SignedIn): void {
  leave(redirect);
}

function leave(redirect = ''): void {
  if (inOwnWindow) window.zuntWindowClose?.closePage();
  // Nobody comes back to an empty sign-in.
  else location.replace(next ?? (bridge.home(redirect) || '/'));
}

/** Somebody opens the way into a new mailbox. It stays in no history. */
const activationHere = (): string | undefined => /^#activate=([\w-]+)$/.exec(location.hash)?.[1];
const activation = activationHere();
// Opened where this page stands already, it changes the address alone.
addEventListener('hashchange', () => activationHere() && location.reload());

/** Whoever is at something here stays: it can be another person. An open question for the second step goes on by itself. */
const isInUse = (): boolean =>
  !!activation ||
  [$('#email'), $('#password')].some((field) => field.value && !isAutofilled(field)) ||
  !!document.querySelector('[data-signin-change-password], [data-signin-second-step]');
/** Whoever signs in here after all takes the place of the newest person, and not of the one for whom the page was drawn. */
function meetNewest(): void {
  delete document.documentElement.dataset.pageOwner;
  void isOwnerSignedIn();
}
hearSignedIn(forAdministration, () => (isInUse() ? meetNewest() : leave(forAdministration ? '/admin' : '/?app=1')));
if (activation) {
  history.replaceState(history.state, '', location.pathname + location.search);
  activate(activation).then(goOn, (failure: Error) => {
    $('#lead').textContent = failure.message;
    // The line was lost: loaded again, the page tries again.
    if (mayRetry(failure)) history.replaceState(history.state, '', `#activate=${activation}`);
  });
}

async function activate(token: string): Promise<SignedIn> {
  const first = await post<SignInResult & { address: string }>('/auth/activation', { token });
  const second = first.secondStep ? await secondStep(first.secondStep) : first;
  const last = second.changePassword
    ? await changePassword(
        second.changePassword,
        `Your mailbox is ready. You sign in as ${first.address}, with a password that only you know.`,
        first.address,
      )
    : second;
  tellSignedIn(forAdministration, last.person);
  return { name: first.name ?? '', ...last };
}

/** These have looked already whether the server knows this device; other pages send everybody here who has no session. */
const LOOKED = ['/', '/chatixo/messages'];
if (!activation && !forAdministration && !LOOKED.includes(new URL(next ?? '/', location.origin).pathname))
  bridge.recognised().then(goOn, () => {});

bindAccountRow($('#account'), bridge.signOut);
// In a window on the desk the office is around it already.
$('#goOn').hidden = window !== window.top;
$('#goOn').href = next ?? (forAdministration ? '/admin' : '/office');

void offerExamples(forAdministration);
