// The second step of a sign-in: a passkey on this device, the phone by QR code, or a code.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import type { SecondStepOffer, SignInBridge, SignInResult } from './bridges.ts';
import { openStep, type Step } from './floating-card.ts';
import { holdControl } from './hold-control.ts';
import { canAskForPasskey } from './passkey.ts';
import { passkeyButton } from './passkey-button.ts';
import { phoneConfirmation } from './phone-confirmation.ts';
import { post } from './request.ts';

export function secondStep(
  offer: SecondStepOffer,
  { auto = false, until, byItself = false }: Parameters<SignInBridge['secondStep']>[1] = {},
): Promise<SignInResult> {
  const card = h('div');
  const takesFocus = !(byItself ? fieldInUse() : writesOn());
  const about = { mark: 'data-signin-second-step', title: 'Second step', words: 'Confirm it is you.', card, takesFocus };
  return openStep<SignInResult>(about, (step) => {
    until?.addEventListener('abort', () => step.fail(new Error('This sign-in is over.')), { signal: step.closed });
    const means: Node[] = [];
    if (offer.biometric && canAskForPasskey()) means.push(passkeyButton(step, offer.token, auto), phoneButton(step, offer.token));
    else if (offer.biometric) means.push(phoneConfirmation(step, offer.token));
    if (offer.authenticator) means.push(codeForm(step, offer.token, !offer.biometric, takesFocus));
    return means;
  });
}

/** The passkey may be on the phone alone, where a scan of the face left it. */
function phoneButton(step: Step<SignInResult>, token: string): HTMLButtonElement {
  const button = h('button', { class: 'button', type: 'button', 'data-second-step-use-phone': true }, icon('i-smartphone'), 'Use my phone');
  button.addEventListener('click', () => {
    const confirmation = phoneConfirmation(
      step,
      token,
      'Scan this code with your phone and confirm there with Face ID or your fingerprint.',
    );
    step.say('');
    button.replaceWith(confirmation);
    confirmation.focus();
  });
  return button;
}

function codeForm(step: Step<SignInResult>, token: string, isMain: boolean, takesFocus: boolean): HTMLFormElement {
  const code = h('input', {
    id: 'signInCode',
    'data-second-step-code': true,
    autocomplete: 'one-time-code',
    inputmode: 'text',
    autocapitalize: 'none',
    spellcheck: 'false',
    maxlength: 12,
    required: true,
  });
  const confirm = h('button', { class: isMain ? 'button primary' : 'button', type: 'submit' }, 'Confirm');
  const form = h(
    'form',
    {},
    h('div', { class: 'field' }, h('label', { for: 'signInCode' }, 'Code from your authenticator app, or a backup code'), code),
    confirm,
  );
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    if (confirm.disabled) return;
    const isThere = stillThere();
    const release = holdControl(confirm);
    step.say('');
    try {
      step.done(await post<SignInResult>('/auth/sign-in/second-step', { token, code: code.value }, step.closed));
    } catch (failure) {
      step.say((failure as Error).message);
      const isStill = isThere();
      release();
      // They may write the next one already, or elsewhere.
      if (!isStill) return;
      code.focus();
      code.select();
    }
  });
  if (takesFocus) setTimeout(() => code.focus(), 30);
  return form;
}
