// Some browsers open the passkey prompt only while they handle the tap itself. So the challenge is asked for before the tap, and
// between a tap and its prompt nothing may wait.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { SignInResult } from './bridges.ts';
import type { Step } from './floating-card.ts';
import { holdControl } from './hold-control.ts';
import { askForPasskey } from './passkey.ts';
import { post } from './request.ts';
import type { PasskeyChallenge, PasskeyOptionsJson, WebAuthnCredentialJson } from './rules/passkey-json.ts';

const PATIENCE_MS = 60_000;
const OTHER_ADDRESS = /Face ID or fingerprint is not (set up for|available on) this address/i;
const NEW_PASSKEY_NEEDED =
  'This device needs a new passkey for ZUNT Land. Use your existing authenticator or backup code below, if available. Otherwise, ask your ZUNT Land administrator to reset your old second-step credentials. After verified sign-in, open Security and choose Add this device.';

/** Confirms a sign-in with a passkey of this device; with `auto` the first try starts by itself. */
export function passkeyButton(step: Step<SignInResult>, token: string, auto: boolean): HTMLButtonElement {
  /** The challenge of the next try. Every try has its own. */
  let challenge: PasskeyChallenge | undefined;
  let loading: Promise<PasskeyChallenge> | undefined;

  const load = (): Promise<PasskeyChallenge> => {
    challenge = undefined;
    const asked = post<PasskeyChallenge>('/auth/sign-in/biometric/options', { token }).then((answer) => {
      challenge = answer;
      return answer;
    });
    asked.catch((failure: Error) => {
      if (loading === asked) loading = undefined;
      explain(failure);
    });
    loading = asked;
    return asked;
  };

  /** Says what went wrong; false when no further try can help. */
  const explain = ({ message }: Error): boolean => {
    const useless = OTHER_ADDRESS.test(message);
    if (useless) button.disabled = true;
    step.say(useless ? NEW_PASSKEY_NEEDED : message || 'Face ID or fingerprint was not accepted.');
    return !useless;
  };

  const confirm = async (tapped: boolean): Promise<void> => {
    const release = holdControl(button);
    step.say('');
    try {
      const { token: challengeToken, options } = challenge ?? (await (loading ?? load()));
      const credential = await askPatiently(options, step.closed);
      step.done(await post<SignInResult>('/auth/sign-in/biometric', { token, challengeToken, credential }, step.closed));
    } catch (failure) {
      if (step.closed.aborted) return;
      const dismissed = (failure as Error).name === 'NotAllowedError';
      if (dismissed) step.say(tapped ? 'Face ID or fingerprint was cancelled.' : '');
      else if (!explain(failure as Error)) return;
      void load();
      release();
    }
  };

  const button = h(
    'button',
    { class: 'button primary', type: 'button', 'data-second-step-biometric': true, onclick: () => void confirm(true) },
    icon('i-fingerprint'),
    'Use Face ID or fingerprint',
  );
  const first = load();
  if (auto) first.then(() => (button.disabled ? undefined : confirm(false))).catch(() => {});
  return button;
}

async function askPatiently(options: PasskeyOptionsJson, closed: AbortSignal): Promise<WebAuthnCredentialJson> {
  const asking = new AbortController();
  const stop = (): void => asking.abort();
  const patience = setTimeout(stop, PATIENCE_MS);
  closed.addEventListener('abort', stop);
  try {
    return await askForPasskey(options, asking.signal);
  } catch (failure) {
    throw asking.signal.aborted ? new Error('No answer from Face ID or fingerprint. Try again.') : failure;
  } finally {
    clearTimeout(patience);
    closed.removeEventListener('abort', stop);
  }
}
