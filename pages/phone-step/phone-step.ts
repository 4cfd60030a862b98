// A phone opens this page from the QR code of a sign-in on another device, and confirms that sign-in with a passkey.
import type { SignInFailure } from '../../client/identity/bridges.ts';
import { post } from '../../client/identity/request.ts';
import { credentialJson, type PasskeyChallenge, type PasskeyCredential, passkeyOptions } from '../../client/identity/rules/passkey-json.ts';
import { pageFinder } from '../../client/page/find.ts';
import type { PageIds } from '../../client/page/page-ids.ts';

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
  question = undefined;
  $('#confirm').disabled = true;
  question = await post<Question>('/auth/phone-step/options', { id });
  $('#who').textContent = `${question.name} is signing in on ${question.device}.`;
  $('#who').hidden = $('#choice').hidden = $('#confirm').disabled = false;
}

/** Without a question there is nothing to confirm here: the code has expired, or no passkey can answer. */
function end({ message, status }: SignInFailure): void {
  $('#who').hidden = $('#choice').hidden = true;
  say(status === 401 ? `${message} Scan the one that your other device shows now.` : message, true);
}

async function confirm({ token, options }: Question): Promise<void> {
  $('#confirm').disabled = true;
  say('');
  try {
    const publicKey = passkeyOptions(options) as unknown as PublicKeyCredentialRequestOptions;
    const credential = credentialJson((await navigator.credentials.get({ publicKey })) as unknown as PasskeyCredential);
    await post('/auth/phone-step', { id, token, credential });
    $('#who').hidden = $('#choice').hidden = true;
    $('#title').textContent = 'Confirmed';
    say('Your other device goes on by itself. You can close this page.');
  } catch (failure) {
    const { name, message } = failure as Error;
    say(name === 'NotAllowedError' ? 'Face ID or fingerprint was cancelled.' : message, true);
    await ask().catch(end);
  }
}

$('#confirm').addEventListener('click', () => question && void confirm(question));
ask().catch(end);
