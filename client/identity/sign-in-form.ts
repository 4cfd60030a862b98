import { guardAgainstAutofill } from '#page/forms/autofill-guard.ts';
import { isLetter } from '#ui/is-command.ts';
import type { SignedIn, SignInForm } from './bridges.ts';
import { holdControl } from './hold-control.ts';
import { wordsOf } from './request.ts';

interface Work {
  signIn(email: string, password: string): Promise<SignedIn>;
  forgot(email: string): Promise<{ message?: string }>;
  signedIn(result: SignedIn): void;
}

/** Makes a page's sign-in form work. Its parts carry `data-signin-…`; what was typed stays through every failure. */
export function bindSignInForm(root: HTMLElement, { signIn, forgot, signedIn }: Work): SignInForm {
  const part = <Part extends HTMLElement>(name: string) => root.querySelector<Part>(`[data-signin-${name}]`);
  const form = root.matches('[data-signin-form]') ? root : part('form');
  const email = part<HTMLInputElement>('email');
  const password = part<HTMLInputElement>('password');
  if (!form || !email || !password) throw new Error('A sign-in form needs a form, an email and a password field.');
  const submit = part<HTMLButtonElement>('submit');
  const forgotten = part<HTMLButtonElement>('forgot');
  const line = part('msg');

  const say = (message: string, isError = false): void => {
    if (!line) return;
    line.textContent = message;
    line.classList.toggle('is-error', isError);
    // On a phone it stands below the edge.
    if (message) line.scrollIntoView({ block: 'nearest' });
  };

  password.required = true;
  guardAgainstAutofill(email);
  guardAgainstAutofill(password);
  // Whoever comes to sign in types at once. The focus itself would let the browser fill both fields in.
  addEventListener('keydown', (event) => {
    if (event.target === document.body && isLetter(event)) [email, password].find(({ value }) => !value)?.focus();
  });

  forgotten?.addEventListener('click', async () => {
    const address = email.value.trim();
    if (!address || !email.checkValidity()) {
      say(address ? 'Enter a valid email address.' : 'Type your email above first.', true);
      email.focus();
      return;
    }
    const release = holdControl(forgotten);
    say('');
    try {
      say((await forgot(address)).message ?? '');
    } catch (failure) {
      say(wordsOf(failure), true);
    }
    release();
  });

  let busy = false;
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    if (busy) return;
    // The browser passes over fields that are still guarded, so an untouched one is looked at here.
    const missing = [email, password].find((field) => field.readOnly && !field.value);
    if (missing) {
      missing.focus();
      missing.reportValidity();
      return;
    }
    busy = true;
    const release = holdControl(submit);
    say('Signing in…');
    let result: SignedIn;
    try {
      result = await signIn(email.value.trim(), password.value);
    } catch (failure) {
      say(wordsOf(failure), true);
      busy = false;
      release();
      return;
    }
    // The page leaves now; until then the form stays as it is, so that nobody signs in twice.
    signedIn(result);
  });

  return {
    reset: () => say(''),
    clear() {
      email.value = '';
      password.value = '';
      say('');
    },
  };
}
