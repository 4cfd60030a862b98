import { h } from '#ui/h.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import type { SignInFailure, SignInResult } from './bridges.ts';
import { openStep } from './floating-card.ts';
import { holdControl } from './hold-control.ts';
import { post } from './request.ts';

const SET_BY_ADMINISTRATOR = 'The administrator set the password you just used. Choose your own now - from then on only you know it.';

const typedAddress = () => document.querySelector<HTMLInputElement>('[data-signin-email]')?.value;

/** Lets a member choose an own password in place of the one that an administrator set. Browsers save it under the address. */
export function changePassword(
  { token }: { token: string },
  words = SET_BY_ADMINISTRATOR,
  address = typedAddress(),
): Promise<SignInResult> {
  const card = h('form');
  return openStep<SignInResult>(
    {
      mark: 'data-signin-change-password',
      title: 'Choose your own password',
      words,
      card,
    },
    (step) => {
      const password = h('input', {
        id: 'newPassword',
        'data-change-password-new': true,
        type: 'password',
        autocomplete: 'new-password',
        minlength: 8,
        maxlength: 128,
        required: true,
      });
      const save = h('button', { class: 'button primary', type: 'submit' }, 'Save and continue');
      card.addEventListener('submit', async (event) => {
        event.preventDefault();
        if (save.disabled) return;
        const chosen = password.value;
        // The browser measures only what was typed by hand.
        if (chosen.length < password.minLength) {
          step.say('Choose at least 8 characters.');
          return;
        }
        step.say('');
        const release = holdControl(save);
        try {
          const change = { token, password: chosen, passwordRepeat: chosen };
          step.done(await post<SignInResult>('/auth/sign-in/change-password', change, step.closed));
        } catch (failure) {
          if ((failure as SignInFailure).status === 401) step.fail(failure as Error);
          else step.say((failure as Error).message);
          release();
        }
      });
      // The password eye moves the field first, which would take the focus away.
      setTimeout(() => (writesOn() ?? password).focus(), 30);
      return [
        h('input', { autocomplete: 'username', value: address, hidden: true }),
        h('div', { class: 'field' }, h('label', { for: 'newPassword' }, 'New password (at least 8 characters)'), password),
        save,
      ];
    },
  );
}
