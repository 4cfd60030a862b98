// What the security and the password settings share: their requests, their buttons and the line in which they answer.
import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { busy } from '#page/sending/busy.ts';
import { retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { ANSWERED_MS } from '../request.ts';
import { zuntSessionHeaders } from '../session-headers.ts';
import './settings.css';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';

const FAILED = 'This did not work. Try again.';

/** Reads the settings, or with a body changes them. A change whose answer was lost is sent once more; the server takes it once. */
export async function settingsRequest<Answer>(path: string, body?: unknown): Promise<Answer> {
  const about = { headers: zuntSessionHeaders(), otherwise: FAILED };
  const send = (): Promise<Answer> =>
    askServer(path, { ...about, method: 'POST', body: JSON.stringify(body), signal: AbortSignal.timeout(ANSWERED_MS) });
  const ask = async (): Promise<Answer> => {
    try {
      return await (body === undefined ? askServer<Answer>(path, about) : retry(send, { waits: [1000] }));
    } catch (failure) {
      throw failure instanceof ApiError ? failure : new Error(FAILED, { cause: failure });
    }
  };
  return body === undefined ? ask() : busy(ask);
}

interface SettingsParts {
  line: HTMLElement;
  say(message: string, isError?: boolean): void;
  /** A button that runs `work` when pressed. */
  button(label: string, mark: string, work: () => Promise<void>): HTMLButtonElement;
  /** Lets a button rest while its work runs, and tells how that failed. */
  attempt(button: HTMLButtonElement, work: () => Promise<void>): Promise<void>;
}

export function settingsParts({ buttonClass = '', mark }: { buttonClass?: string; mark: string }): SettingsParts {
  const line = h('p', { id: `${mark}-line`, class: 'settings-message', role: 'status', [mark]: true });
  const parts: SettingsParts = {
    line,
    say(message, isError = false) {
      line.textContent = message;
      line.classList.toggle('is-error', isError);
    },
    button(label, name, work) {
      const button = h('button', { class: `button ${buttonClass}`.trim(), type: 'button', [name]: true }, label);
      button.addEventListener('click', () => void parts.attempt(button, work));
      return button;
    },
    async attempt(button, work) {
      const part = button.closest('section');
      parts.say('');
      // The answer stands where the press was, before the parts that follow.
      if (part && part.parentElement === line.parentElement) part.after(line);
      const isThere = stillThere();
      button.disabled = true;
      try {
        await work();
      } catch (failure) {
        parts.say((failure as Error).message, true);
      } finally {
        button.disabled = false;
        // A keyboard that was on this button goes on there, or at the first control of what took its place: the next Enter removes nothing.
        if (isThere() && document.activeElement === document.body) {
          (button.isConnected ? button : part?.querySelector<HTMLElement>('input, button:not(li *)'))?.focus();
        }
        // On a phone the line can be out of sight, also for whoever pressed Enter in a field.
        if (line.textContent && !writesOn()) line.scrollIntoView({ block: 'nearest' });
      }
    },
  };
  return parts;
}
