// Where this device cannot ask for a passkey, the member's phone can: it reads a code here and confirms there.
import { pause } from '#page/waiting/pause.ts';
import { h } from '#ui/h.ts';
import type { SignInFailure, SignInResult } from './bridges.ts';
import type { Step } from './floating-card.ts';
import { postOnce } from './request.ts';

const ASK_AGAIN_MS = 5000;
const LOOK_AGAIN_MS = 2000;

interface PhoneCode {
  id: string;
  /** Where the code leads; the example system tells it, so that a second browser can play the phone. */
  link?: string;
}

const BY_FACE = 'Scan this code with your iPhone or iPad and confirm there with Face ID.';

export function phoneConfirmation(step: Step<SignInResult>, token: string, words = BY_FACE): HTMLElement {
  const picture = h('img', { width: 200, height: 200, alt: 'QR code', 'data-second-step-phone': true });
  const link = h('a', { class: 'quiet', target: '_blank', hidden: true });
  // A timer, because the window must be on the page first.
  setTimeout(() => void confirmByPhone(step, token, showCode), 0);
  return h(
    'div',
    // Has the focus in place of the first button after it, which is Cancel.
    { class: 'sign-in-phone', tabindex: -1, autofocus: true },
    h('p', {}, words),
    picture,
    link,
  );

  function showCode(code: PhoneCode): void {
    picture.src = `/auth/sign-in/phone/qr?c=${encodeURIComponent(code.id)}`;
    link.hidden = !code.link;
    link.href = link.textContent = code.link ?? '';
  }
}

/** Shows code after code, until the phone confirms one, the server refuses for good, or the window closes. */
async function confirmByPhone(step: Step<SignInResult>, token: string, show: (code: PhoneCode) => void): Promise<void> {
  const { closed } = step;
  const open = () => !closed.aborted;
  while (open()) {
    try {
      const code = await postOnce<PhoneCode>('/auth/sign-in/phone', { token });
      if (!open()) return;
      step.say('');
      show(code);
      if ((await waitForPhone(step, token, code.id)) === 'ended') return;
    } catch (failure) {
      if (!open()) return;
      const { message, status = 500 } = failure as SignInFailure;
      step.say(message);
      if (status < 500) return;
      await pause(ASK_AGAIN_MS);
    }
  }
}

async function waitForPhone(step: Step<SignInResult>, token: string, id: string): Promise<'expired' | 'ended'> {
  let troubled = false;
  for (;;) {
    await pause(LOOK_AGAIN_MS);
    if (step.closed.aborted) return 'ended';
    try {
      const answer = await postOnce<SignInResult & { waiting?: boolean }>('/auth/sign-in/phone/status', { token, id });
      if (step.closed.aborted) return 'ended';
      if (!answer.waiting) {
        step.done(answer);
        return 'ended';
      }
      if (troubled) step.say('');
      troubled = false;
    } catch (failure) {
      if (step.closed.aborted) return 'ended';
      const { message, status } = failure as SignInFailure;
      if (status === 401 && message.includes('This code has expired')) return 'expired';
      step.say(message);
      if (status === 401) return 'ended';
      troubled = true;
    }
  }
}
