// The terminal's amount with its keypad, and what is done with it: a payment, or something with an earlier one.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { bank } from '../page.ts';
import type { PosTransaction } from '../rules/pos-engine.ts';
import { amountText, findAuthorization, isCode, type PosPending, posBrands } from '../rules/pos-terminal.ts';
import { say } from '../status-line.ts';
import { codeInput, sayAtCode } from './code-field.ts';
import { posLoadLedger } from './ledger.ts';
import { posBankSend } from './operation.ts';
import { fillDraft, isLocked, terminal, whileLocked } from './terminal.ts';

const LONGEST_AMOUNT = 9;

const amountInput = (): HTMLInputElement => bank.view.querySelector<HTMLInputElement>('[data-pos-field="amount"]')!;

/** A finger goes on at the keys below it, which a phone's own keyboard would cover. */
function goOnAtAmount(): void {
  if (!matchMedia('(pointer: coarse)').matches) amountInput().focus();
}

function writeAmount(text: string): void {
  amountInput().value = text;
  terminal.draft.amount = text;
}

export function payment(): (HTMLElement | undefined)[] {
  const { draft, isBusy } = terminal;
  const isOff = isLocked();
  const press = (sign: string): void => {
    const { value } = amountInput();
    if (sign === '⌫') writeAmount(value.slice(0, -1));
    else if (value.length < LONGEST_AMOUNT) writeAmount(value + sign);
  };
  return [
    h(
      'label',
      { class: 'pos-amount' },
      h('span', {}, `Amount · ${draft.currency}`),
      h('input', {
        inputmode: 'decimal',
        autocomplete: 'off',
        placeholder: '0.00',
        maxlength: LONGEST_AMOUNT,
        value: draft.amount,
        disabled: isOff,
        dataset: { posField: 'amount' },
        oninput({ currentTarget }) {
          draft.amount = (currentTarget as HTMLInputElement).value;
        },
        onkeydown(press) {
          if (press.key !== 'Enter' || press.isComposing) return;
          // What is typed after it is the next amount.
          press.preventDefault();
          // With an earlier payment in hand the amount may be its refund, and after a refused reservation a smaller one.
          const other = terminal.isReserving ? 'Pre-authorize' : originalPayment() && 'Charge Back / Refund';
          if (other) say(`Choose “Pay now” or “${other}”.`);
          else void start('pay');
        },
      }),
    ),
    h(
      'div',
      { class: 'pos-pad' },
      [...'123456789.0⌫'].map((sign) =>
        h(
          'button',
          // With keys one writes into the amount itself, and goes on to the payment.
          { type: 'button', tabindex: -1, disabled: isOff, 'aria-label': sign === '⌫' ? 'Delete' : sign, onclick: () => press(sign) },
          sign === '⌫' ? icon('i-delete') : sign,
        ),
      ),
    ),
    h(
      'button',
      { class: 'button primary pos-now', type: 'button', disabled: isOff, onclick: () => void start('pay') },
      isBusy ? 'Processing payment…' : 'Pay now',
    ),
    terminal.pending &&
      h(
        'button',
        { class: 'button pos-again', type: 'button', disabled: isBusy, onclick: () => void posBankSend() },
        'Retry pending request',
      ),
    h('small', { class: 'pos-note' }, 'Do not enter a card PIN. Payment authorization status is displayed in the transaction result.'),
    h(
      'button',
      {
        class: 'button',
        type: 'button',
        disabled: isBusy,
        onclick() {
          writeAmount('');
          goOnAtAmount();
        },
      },
      'Clear amount',
    ),
  ];
}

/** The one whose receipt was chosen, or which is found by its code. */
function originalPayment(): PosTransaction | undefined {
  const { ledger, chosen, draft } = terminal;
  return ledger?.transactions.find(({ id }) => id === chosen) ?? findAuthorization(ledger, draft.authorizationReference, draft.currency);
}

/** Begins a new payment, or does something with an earlier one. */
export async function start(operation: PosPending['operation']): Promise<void> {
  const isThere = stillThere();
  const { draft } = terminal;
  let { amount } = draft;
  let originalId = '';
  terminal.isReserving = operation === '0100';
  if (operation !== 'pay' && operation !== '0100') {
    let original = originalPayment();
    if (!original && isCode(draft.authorizationReference)) {
      // It may have been paid on another device just now. Nobody types the next customer's amount meanwhile.
      await whileLocked(posLoadLedger);
      original = originalPayment();
    }
    if (!original) {
      sayAtCode('Enter the original authorization code for this transaction. Or choose its receipt under Receipts.');
      if (isThere()) codeInput()?.focus();
      return;
    }
    const { brand, ...metadata } = original.metadata;
    const isOffered = posBrands.includes(brand);
    if (operation !== '0200' || !amount.trim()) amount = (original.amountMinor / 100).toFixed(2);
    fillDraft({ ...metadata, amount: amountText(amount), brand: isOffered ? brand : 'Other', customBrand: isOffered ? '' : brand });
    originalId = original.id;
    // Its code gives way to what the payment was made with.
    terminal.chosen = originalId;
  } else if (!amount.trim()) {
    // After a payment the amount is empty: pressed once more, that payment's slip stays, and nobody takes it for refused.
    say('Enter amount and select payment.');
    if (isThere()) goOnAtAmount();
    return;
  } else {
    // The field stays the one it is: its keyboard comes back to it where this is refused.
    writeAmount(amountText(amount));
  }
  void posBankSend(operation, draft.amount, originalId);
}
