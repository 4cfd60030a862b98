// A phone opens this page from the QR code of a sign-in on another device, and confirms that sign-in with a passkey.
import type { SignInFailure } from '#identity/bridges.ts';
import { askForPasskey, hasPasskeys } from '#identity/passkey.ts';
import { post, wordsOf } from '#identity/request.ts';
import type { PasskeyChallenge } from '#identity/rules/passkey-json.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { guardPresses } from '#windows/keyboard/press-guard.ts';

guardPresses();

interface Question extends PasskeyChallenge {
  name: string;
  device: string;
}

const $ = pageFinder<PageIds['phone-step']>();
const id = location.hash.slice(1);
/** Asked for before the tap: some phones open the prompt only while they handle it. */
let question: Question | undefined;

function say(message: string, isError = false): void {
  $('#message').textContent = message;
  $('#message').classList.toggle('is-error', isError);
}

async function ask(): Promise<void> {
  if (!hasPasskeys()) throw new Error('Not available in this browser.');
  question = undefined;
  $('#confirm').disabled = true;
  question = await post<Question>('/auth/phone-step/options', { id });
  $('#who').textContent = `${question.name} is signing in on ${question.device}.`;
  $('#who').hidden = $('#choice').hidden = $('#confirm').disabled = false;
}

/** Without a question there is nothing to confirm here: the code has expired, no passkey can answer, or the line is down. */
function end(failure: SignInFailure): void {
  $('#who').hidden = $('#choice').hidden = true;
  $('#again').hidden = !mayRetry(failure);
  say(failure.status === 401 ? `${failure.message} Scan the one that your other device shows now.` : wordsOf(failure), true);
}

async function confirm({ token, options }: Question): Promise<void> {
  $('#confirm').disabled = true;
  say('');
  try {
    await post('/auth/phone-step', { id, token, credential: await askForPasskey(options) });
    $('#who').hidden = $('#choice').hidden = true;
    $('#title').textContent = 'Confirmed';
    say('Your other device goes on by itself. You can close this page.');
  } catch (failure) {
    say((failure as Error).name === 'NotAllowedError' ? 'Face ID or fingerprint was cancelled.' : wordsOf(failure), true);
    await ask().catch(end);
  }
}

$('#confirm').addEventListener('click', () => question && void confirm(question));
$('#again').addEventListener('click', () => location.reload());
// A phone may open the next code in the same place.
addEventListener('hashchange', () => location.reload());
ask().catch(end);
