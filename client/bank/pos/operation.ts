// An operation at the terminal: its messages go out one after another, and none of them books twice.
import { type Arrived, hearFirst, type Sent } from '#page/sending/booking-ids.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import { bank } from '../page.ts';
import { load } from '../request.ts';
import type { PosLedgerView } from '../rules/pos-engine.ts';
import { failureSlip, type Mti, messageOf, type PosPending, type PosSlip, posMakeSlip, settlementOf } from '../rules/pos-terminal.ts';
import { say } from '../status-line.ts';
import { tellCheckout } from './checkout-invoice.ts';
import { type Noted, posEndpoint, posGet, posPost, takeLedger } from './ledger.ts';
import { drawAgain, fillDraft, terminal } from './terminal.ts';

const UNKNOWN = 'Connection failed. Retry with the same request identifier; do not submit a new payment.';

/** While a message is on its way no key can have the focus, but in Firefox. Afterwards it is where it was, or where one goes on. */
function focusAgain(pressed: Element | null, isThere: () => boolean): void {
  if (!isThere() || ![document.body, pressed].includes(document.activeElement)) return;
  // The next amount is typed, whatever was pressed, or another in place of one that was refused. Over a phone's keys lies its keyboard.
  const isTyping = matchMedia('(pointer: fine)').matches;
  const place = terminal.pending ? '.pos-again' : isTyping ? '.pos-amount input' : '.pos-now';
  const stays = pressed?.isConnected && !terminal.pending && !isTyping;
  const next = stays ? (pressed as HTMLElement) : bank.view.querySelector<HTMLElement>(place);
  next?.focus({ preventScroll: true });
  if (next?.matches('input')) (next as HTMLInputElement).select();
}

type Receipt = PosLedgerView['receipts'][number];

/**
 * Before another message goes out the ledger is asked about those whose page has ended. One that was carried out is shown instead, and
 * while the ledger can't tell, nothing goes out. Gives whether the press ends with that.
 */
async function isHeldBack(): Promise<boolean> {
  if (bank.demo) return false;
  let slip: PosSlip | undefined;
  const receiptOf = async ({ requestId, currency, mti, originalId }: Noted): Promise<Receipt | undefined> => {
    const { receipts } = await posGet<PosLedgerView>(`?${new URLSearchParams({ currency })}`);
    // A settlement that never arrived leaves its payment unsettled.
    const settles = mti === '0220' && originalId;
    return receipts.findLast(
      ({ response }) =>
        response.responseCode === '00' && (response.requestId === requestId || (settles && response.transaction?.id === settles)),
    );
  };
  // All at once: a customer stands there.
  const ask = async (unheard: readonly Sent[]): Promise<Record<string, Receipt>> => {
    const found = await Promise.all(unheard.map(async ({ id, wish }) => [id, await receiptOf(wish[1] as Noted)] as const));
    return Object.fromEntries(found.flatMap(([id, receipt]) => (receipt ? [[id, receipt]] : [])));
  };
  const wordsOf = ({ outcome: { response, message } }: Arrived<Receipt>): string => {
    slip = posMakeSlip(response, message);
    return `${slip.operation} of ${slip.amount}, which had no answer: ${slip.detail}.`;
  };
  try {
    await hearFirst(posEndpoint(), ask, wordsOf, true);
    return false;
  } catch (failure) {
    const { message } = failure as Error;
    if (slip) terminal.slip = { ...slip, detail: message };
    else say(message, true);
    return true;
  }
}

/** Sends an operation, or the pending one again as it was. */
export async function posBankSend(operation: PosPending['operation'] = 'pay', amount = '', originalId = ''): Promise<void> {
  if (terminal.isBusy) return;
  const pressed = document.activeElement;
  const isThere = stillThere();
  terminal.isBusy = true;
  terminal.copy = undefined;
  terminal.codeEdited = false;
  say();
  const mti: Mti = operation === 'pay' ? '0100' : operation;
  drawAgain();
  // Of the next amount the last figures alone would stand there.
  (pressed as HTMLElement | null)?.blur();
  holdWordsFor(document.body, { amounts: true });
  try {
    if (!terminal.pending && (await isHeldBack())) return;
    terminal.pending ??= { operation, amount, originalId, message: messageOf(terminal.draft, mti, amount, originalId) };
    const isOfPayment = !!terminal.pending.originalId;
    let isDecided = true;
    while (terminal.pending && isDecided) isDecided = await step(terminal.pending);
    if (!terminal.pending) tellCheckout();
    // Refused, it is still of the chosen payment, whose invoice and code are not the next customer's.
    if (!terminal.pending && isOfPayment) fillDraft({ invoice: '', invoiceSource: 'manual', authorizationReference: '' });
  } finally {
    terminal.isBusy = false;
    drawAgain();
    if (isThere()) showResult();
    focusAgain(pressed, isThere);
  }
}

/** On a phone the keys for refunds stand far below the display: who sees nothing happen would refund again. */
function showResult(): void {
  const display = bank.view.querySelector('.pos-display');
  if (display && display.getBoundingClientRect().top < 0) display.scrollIntoView({ block: 'center' });
}

/** The request of which nobody knows what became of it. */
let unheard = '';
const SIGNED_OUT = new Set([401, 412]);

/** Sends the next message of an operation. Gives whether it is known what became of it; else it waits for a retry. */
async function step(pending: PosPending): Promise<boolean> {
  const { message, operation } = pending;
  const leaveOpen = (why: string): false => {
    terminal.slip = failureSlip(message, 'RESULT UNKNOWN — RETRY', why);
    unheard = message.requestId;
    return false;
  };
  const answer = await posPost(message).catch(() => undefined);
  if (!answer) return leaveOpen(UNKNOWN);
  if ('refused' in answer) {
    // The bank's answer offers the way back in.
    if (answer.status === 401) void load(false);
    // Where nobody is signed in any more, or somebody else, nobody learns what became of the first try.
    const isDefinite = answer.status < 500 && !(SIGNED_OUT.has(answer.status) && unheard === message.requestId);
    if (!isDefinite) return leaveOpen(answer.refused);
    terminal.slip = failureSlip(message, 'PAYMENT FAILED', answer.refused);
    terminal.pending = undefined;
    return true;
  }
  const { result } = answer;
  takeLedger(result.accounts);
  terminal.slip = posMakeSlip(result, message);
  const isAuthorized = operation === 'pay' && message.mti === '0100' && result.responseCode === '00' && result.transaction;
  terminal.pending = isAuthorized ? { ...pending, message: settlementOf(message, isAuthorized.id) } : undefined;
  if (result.responseCode !== '00' || terminal.pending) return true;
  Object.assign(terminal, { chosen: '', isReserving: false });
  // The next customer pays another amount and invoice; and two payments with one code could both not be found by it.
  fillDraft({ amount: '', invoice: '', invoiceSource: 'manual', ...(message.mti !== '0100' && { authorizationReference: '' }) });
  return true;
}
