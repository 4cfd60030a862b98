// One field for the code of an authorization: an offline payment carries it, a settlement finds its payment by it, and a slip is printed again.
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { bank } from '../page.ts';
import { codeReceipt, findAuthorization, isCode } from '../rules/pos-terminal.ts';
import { posLoadLedger } from './ledger.ts';
import { drawAgain, isLocked, isShared, terminal } from './terminal.ts';

const WANTED = 'Enter a 4- or 6-digit code.';

const isDemonstration = (): boolean => bank.demo || isShared();
export const codeInput = (): HTMLInputElement | null => bank.view.querySelector('[data-pos-field="authorizationReference"]');

export function sayAtCode(words: string): void {
  const line = bank.view.querySelector('.pos-code-error');
  if (line) line.textContent = words;
}

/** Shows the slip in the printer and has the page printed. What was paid on another device meanwhile is found as well. */
export async function posPrintAuthorization(isFresh = false): Promise<void> {
  if (isLocked()) return;
  const { ledger, draft } = terminal;
  const code = draft.authorizationReference;
  const slip = isCode(code) ? codeReceipt(ledger, code, draft, isDemonstration()) : undefined;
  if (!slip && isCode(code) && !isFresh) {
    const isThere = stillThere();
    await posLoadLedger();
    // A page is printed only before somebody who still waits for it.
    return isThere() ? posPrintAuthorization(true) : undefined;
  }
  if (!slip) {
    sayAtCode(isCode(code) ? 'No unique authorization matches this code in the selected currency.' : WANTED);
    return;
  }
  terminal.copy = slip;
  terminal.codeEdited = false;
  drawAgain();
  sayAtCode('');
  print();
}

function typed({ currentTarget }: Event): void {
  const code = (currentTarget as HTMLInputElement).value.trim();
  Object.assign(terminal, { copy: undefined, chosen: '', codeEdited: true });
  terminal.draft.authorizationReference = code;
  const isWrong = /\D/.test(code) || code.length > 6;
  drawAgain();
  sayAtCode(isWrong ? WANTED : '');
  if (code.length !== 6 || isWrong) return;
  const { ledger, draft } = terminal;
  // An offline payment is still to be made with it.
  const isExample = isDemonstration() && draft.mode === 'online';
  if (isExample || findAuthorization(ledger, code, draft.currency)) void posPrintAuthorization();
}

/** Cut, what a person brings could be another code. */
const takeWhole = ({ currentTarget }: Event): void => (currentTarget as HTMLInputElement).removeAttribute('maxlength');

export const codeField = (): HTMLElement =>
  h(
    'label',
    { class: 'field pos-code' },
    'Authorization Code',
    h('input', {
      type: 'password',
      inputmode: 'numeric',
      // Browsers would fill in the password of the sign-in, and its address beside it.
      autocomplete: 'one-time-code',
      // Firefox does so all the same, unless the password is too long for the field.
      maxlength: 7,
      placeholder: '4 or 6 digits',
      value: terminal.draft.authorizationReference,
      disabled: isLocked(),
      dataset: { posField: 'authorizationReference' },
      onpaste: takeWhole,
      ondrop: takeWhole,
      oninput: typed,
      onkeydown(press) {
        takeWhole(press);
        if (press.key !== 'Enter' || press.isComposing || !terminal.codeEdited) return;
        press.preventDefault();
        void posPrintAuthorization();
      },
    }),
    h('small', { class: 'pos-code-error', role: 'alert', dataset: { kept: '' } }),
  );
