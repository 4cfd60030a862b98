// The small windows of a sign-in under way. They float: nothing behind them is darkened or locked.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { backFromSteps } from '#windows/back/back-entries.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { bindDialogDrag } from '#windows/floating/floating-window.ts';
import { liftSignIn } from '#windows/floating/lifted-dialog.ts';
import { isKeyboardElsewhere } from '#windows/keyboard/keyboard.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import './floating-card.css';

const CANCELLED = 'Sign-in cancelled.';
/** What the page behind holds may be needed, so a card can be pushed aside. */
const IN_SIGHT = { width: 60, height: 40 };

function floatingWindow(): HTMLDialogElement {
  return h('dialog', { class: 'window sign-in-window' });
}

/**
 * Shows a window with its card. Escape and its × raise the same cancel event, which the window's owner answers. Without the keyboard it
 * leaves whoever writes alone.
 */
function openFloating(dialog: HTMLDialogElement, card: HTMLElement, takesFocus: boolean): void {
  const cancel = () => dialog.dispatchEvent(new Event('cancel', { cancelable: true }));
  card.append(
    h('button', { class: 'icon-button close', type: 'button', 'aria-label': 'Close', title: 'Close', onclick: cancel }, icon('i-x')),
  );
  dialog.append(card);
  dialog.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    cancel();
  });
  document.body.append(dialog);
  liftSignIn(dialog);
  if (takesFocus) dialog.show();
  else dialog.open = true;
  window.zuntWindowFrame?.attach(dialog);
  const handle = card.querySelector<HTMLElement>('h1, h2, h3');
  bindDialogDrag(dialog, { handle, inSight: IN_SIGHT });
}

export interface Step<Result> {
  /** Aborted when the window closes, however it ends. */
  closed: AbortSignal;
  say(message: string): void;
  done(result: Result): void;
  fail(failure: Error): void;
}

interface StepWindow {
  mark: string;
  title: string;
  words: string;
  card: HTMLElement;
  takesFocus?: boolean;
}

/** Opens a step of the sign-in and gives what ends it; Cancel, Escape and × all end it with "Sign-in cancelled.". */
export function openStep<Result>(
  { mark, title, words, card, takesFocus = !writesOn() }: StepWindow,
  content: (step: Step<Result>) => Node[],
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const dialog = floatingWindow();
    const closing = new AbortController();
    const before = document.activeElement as HTMLElement | null;
    const end = (): void => {
      closing.abort();
      const goesBack = !takesFocus && !isKeyboardElsewhere(dialog);
      dialog.close();
      dialog.remove();
      // The browser knows the way back only from what took the keyboard by itself.
      if (goesBack) before?.focus({ preventScroll: true });
    };
    const message = h('p', { class: 'message', role: 'status' });
    const step: Step<Result> = {
      closed: closing.signal,
      say(text) {
        message.textContent = text;
        // On a phone it stands below the edge, or behind the keyboard.
        if (text) message.scrollIntoView({ block: 'nearest' });
      },
      done(result) {
        end();
        void backFromSteps().then(() => resolve(result));
      },
      fail(failure) {
        end();
        void backFromSteps().then(() => reject(failure));
      },
    };
    const cancel = (): void => step.fail(new Error(CANCELLED));
    closing.signal.addEventListener('abort', letBackUndo(cancel));
    dialog.setAttribute(mark, '');
    dialog.setAttribute('aria-label', title);
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      cancel();
    });
    card.classList.add('sign-in-card');
    card.append(
      h('h2', {}, title),
      h('p', { class: 'quiet' }, words),
      ...content(step),
      message,
      h('button', { class: 'button cancel', type: 'button', onclick: cancel }, 'Cancel'),
    );
    openFloating(dialog, card, takesFocus);
  });
}
