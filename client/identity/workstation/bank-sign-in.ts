// The step before the bank desk opens: a code of the authenticator app or a passkey, whichever comes first.
import { stillThere } from '#windows/keyboard/still-there.ts';
import { askForPasskey, canAskForPasskey } from '../passkey.ts';
import type { PasskeyChallenge } from '../rules/passkey-json.ts';
import { ask, fail, type WorkstationContext, type WorkstationFailure, type WorkstationPage } from './page.ts';

export async function offerBankSignIn(page: WorkstationPage): Promise<void> {
  const isThere = stillThere();
  let context: WorkstationContext;
  try {
    context = await ask<WorkstationContext>('connect/context', page.connection);
  } catch (failure) {
    if ((failure as WorkstationFailure).status === 401) page.replace(page.signInAddress());
    else fail(page, failure as WorkstationFailure);
    return;
  }
  const withPasskey = !!context.biometric && canAskForPasskey();
  if (!context.authenticator && !withPasskey) {
    page.say('Set up Face ID or an authenticator app in your ZUNT security settings.');
    return;
  }
  page.show(page.part('bank-step'));
  const enter = onlyOneAtATime(page);
  const code = context.authenticator && offerCode(page, enter, !withPasskey);
  if (withPasskey) offerPasskey(page, enter);
  else if (code && isThere()) code.focus();
}

/** What became of an entry: on the way to the bank or the sign-in, refused, or set aside for another under way. */
type Entry = 'gone' | 'refused' | 'aside';
type Enter = (proof: Record<string, unknown>) => Promise<Entry>;

function onlyOneAtATime(page: WorkstationPage): Enter {
  let entering = false;
  return async (proof) => {
    if (entering) return 'aside';
    entering = true;
    try {
      await page.connect(proof);
      return 'gone';
    } catch (failure) {
      entering = false;
      return refuse(page, failure as WorkstationFailure);
    }
  };
}

/** A person who was signed out meanwhile signs in again; anybody else is told what was wrong. */
async function refuse(page: WorkstationPage, { message, status }: WorkstationFailure): Promise<Entry> {
  if (status === 401) {
    const still = await ask('connect/context', page.connection).catch((failure: WorkstationFailure) => failure);
    if ((still as WorkstationFailure).status === 401) {
      page.replace(page.signInAddress());
      return 'gone';
    }
  }
  page.say(message, true);
  return 'refused';
}

const SIX_DIGITS = /^\d{6}$/;

function offerCode(page: WorkstationPage, enter: Enter, isMain: boolean): HTMLInputElement | undefined {
  const form = page.part<HTMLFormElement>('workstation-connect');
  const field = form?.querySelector<HTMLInputElement>('[name="code"]');
  const button = form?.querySelector('button');
  if (!form || !field || !button) return undefined;
  const send = async (): Promise<void> => {
    if (button.disabled) return;
    const isThere = stillThere();
    const sent = field.value;
    button.disabled = true;
    page.say('');
    const entry = await enter({ code: sent.trim() });
    if (entry === 'gone') return;
    button.disabled = false;
    // The next code was typed meanwhile.
    if (field.value !== sent) return sendWhole();
    if (entry === 'aside') return;
    const isStill = isThere();
    field.value = '';
    if (isStill) field.focus();
  };
  const sendWhole = async (): Promise<void> => {
    if (SIX_DIGITS.test(field.value.trim())) await send();
  };
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    void send();
  });
  field.addEventListener('input', () => void sendWhole());
  button.classList.toggle('primary', isMain);
  form.hidden = false;
  return field;
}

function offerPasskey(page: WorkstationPage, enter: Enter): void {
  const button = page.part<HTMLButtonElement>('bank-biometric');
  if (!button) return;
  /** Asked for before the tap: some browsers open the prompt only while they handle it. */
  let challenge: PasskeyChallenge | undefined;
  let coming: Promise<PasskeyChallenge>;
  const load = (): void => {
    challenge = undefined;
    coming = ask<PasskeyChallenge>('connect/biometric', page.connection);
    coming.then((answer) => (challenge = answer)).catch(() => {});
  };

  const attempt = async (tapped: boolean): Promise<void> => {
    if (button.disabled) return;
    button.disabled = true;
    page.say('');
    try {
      const { token, options } = challenge ?? (await coming);
      if ((await enter({ biometric: { token, credential: await askForPasskey(options) } })) === 'gone') return;
    } catch (failure) {
      const { name } = failure as Error;
      if (name === 'NotAllowedError') {
        if (tapped) page.say('Face ID or fingerprint was cancelled.');
      } else if ((await refuse(page, failure as WorkstationFailure)) === 'gone') return;
    }
    load();
    button.disabled = false;
  };
  button.addEventListener('click', () => void attempt(true));
  button.hidden = false;
  load();
  void attempt(false);
}
