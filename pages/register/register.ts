import type { SignedIn } from '#identity/bridges.ts';
import { changePassword } from '#identity/forced-password.ts';
import { installSignIn } from '#identity/install-sign-in.ts';
import { signInHeaders } from '#identity/request.ts';
import { ownPath } from '#identity/rules/own-path.ts';
import { secondStep } from '#identity/second-step.ts';
import { zuntSessionHeaders } from '#identity/session-headers.ts';
import { fillIn, isAutofilled } from '#page/autofill-guard.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { installWindows } from '#windows/install.ts';
import { offerExamples } from './examples.ts';

const $ = pageFinder<PageIds['register']>();
const query = new URLSearchParams(location.search);
const next = ownPath(query.get('next'));
const wanted = new URL(next ?? '/', location.origin);
Object.assign(signInHeaders, zuntSessionHeaders(wanted));
if (query.get('another') === '1') signInHeaders['X-Zunt-Session'] = 'admin';
/** Signs an administrator in beside the member who is there already. */
const forAdministration = 'X-Zunt-Session' in signInHeaders;
/** A window of its own, for somebody whose session ended in another. */
const inOwnWindow = query.get('relogin') === '1';

if (forAdministration) {
  $('#title').textContent = 'Administration';
  $('#lead').textContent = 'Sign in as an administrator. Your mailbox stays open beside it.';
} else if (inOwnWindow) {
  $('#lead').textContent = 'Then go on where you were. Everything there is still as you left it.';
}

const bridge = installSignIn({ secondStep, changePassword });
installWindows();
/** On a slow line people type before this script arrives. Only what the browser filled in by itself is to go. */
const typed = [$('#email'), $('#password')].filter((field) => field.value && !isAutofilled(field));
bridge.bind($('#login'), { onSignedIn: goOn });
for (const field of typed) fillIn(field, field.value);

function goOn({ redirect }: SignedIn): void {
  const others = typeof BroadcastChannel === 'function' ? new BroadcastChannel('zunt-signed-in') : undefined;
  others?.postMessage('signed in');
  others?.close();
  if (inOwnWindow) window.zuntWindowClose?.closePage();
  else location.assign(next ?? (bridge.home(redirect ?? '') || '/'));
}

/** These have looked already whether the server knows this device; other pages send everybody here who has no session. */
const LOOKED = ['/', '/chatixo/messages'];
if (!forAdministration && !LOOKED.includes(wanted.pathname)) bridge.recognised().then(goOn, () => {});

// Whoever comes back to this page finds a form that works, not one that has just signed somebody in.
addEventListener('pageshow', ({ persisted }) => persisted && location.reload());

void offerExamples(forAdministration);
