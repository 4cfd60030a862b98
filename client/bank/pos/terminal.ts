// The card terminal: its draft, its ledger, and how a message is sent so that it never books twice.
import { ApiError, askServer } from '#page/ask-server.ts';
import { type Arrived, bookingIds, hearFirst, type Sent } from '#page/booking-ids.ts';
import { sendOnce } from '#page/request-ids.ts';
import { newest } from '#ui/newest.ts';
import { stillThere } from '#windows/frames.ts';
import { unfinished } from '#windows/unfinished.ts';
import { bank, render } from '../page.ts';
import { load } from '../request.ts';
import {
  applyPos,
  emptyPos,
  type PosAnswer,
  type PosLedger,
  type PosLedgerView,
  type PosMessage,
  PosRefusal,
  posView,
} from '../rules/pos-engine.ts';
import {
  checkoutInvoice,
  failureSlip,
  type Mti,
  messageOf,
  newDraft,
  type PosDraft,
  type PosPending,
  type PosSlip,
  posMakeSlip,
  settlementOf,
} from '../rules/pos-terminal.ts';
import { say } from '../status-line.ts';

declare global {
  interface Window {
    /** Set by a page that shows the terminal alone, for everybody to try. */
    sharedPosDemo?: boolean;
  }
}
export const isShared = (): boolean => window.sharedPosDemo === true;

export const terminal = {
  draft: newDraft(),
  ledger: undefined as PosLedgerView | undefined,
  isLoading: false,
  /** Of the last load; empty when another is wanted. */
  loadedCurrency: '',
  slip: undefined as PosSlip | undefined,
  /** Chosen to be printed again. */
  copy: undefined as PosSlip | undefined,
  /** The payment whose receipt was chosen: what is done with a payment is done with this one, until it was approved. */
  chosen: '',
  pending: undefined as PosPending | undefined,
  isBusy: false,
  /** The code was typed in since it was last used. */
  codeEdited: false,
  /** Counts what the page itself put into the fields, which then begin anew. */
  filled: 0,
  /** Below the terminal: what a service key opened. */
  panel: undefined as HTMLElement | undefined,
};

export function fillDraft(fields: Partial<PosDraft>): void {
  Object.assign(terminal.draft, fields);
  terminal.filled += 1;
}

export const isLocked = (): boolean => terminal.isBusy || !!terminal.pending;

unfinished({ isAtRisk: () => !!terminal.pending });

export function posEndpoint(): string {
  if (isShared()) return '/pos-demo/api';
  return bank.back ? '/admin/api/gateway/pos' : '/marketplace/api/pos';
}

const demoLedgers = new Map<string, PosLedger>();
function demoLedger(currency: string): PosLedger {
  const ledger = demoLedgers.get(currency) ?? emptyPos(currency);
  demoLedgers.set(currency, ledger);
  return ledger;
}
/** The example answers with just what a server would. */
const copied = <Record>(record: Record): Record => JSON.parse(JSON.stringify(record)) as Record;

export async function posGet<Answer>(path: string): Promise<Answer> {
  const asked = { cache: 'no-store', goesAgain: true, otherwise: 'The terminal is not available' } as const;
  if (!bank.demo) return askServer<Answer>(posEndpoint() + path, asked);
  if (path === '/gateway') return { open: false, externalRoutes: 'denied' } as Answer;
  return copied(posView(demoLedger(new URLSearchParams(path).get('currency') ?? 'EUR'))) as Answer;
}

/** What the device notes of a message until its answer comes, for its page may end before. A customer's code is not among it. */
type Noted = Pick<PosMessage, 'requestId' | 'currency' | 'mti' | 'originalId'>;

async function sendMessage(message: PosMessage): Promise<PosAnswer> {
  // A customer stands there: it is soon given up, and "Retry pending request" sends it again.
  const asked = { method: 'POST', body: JSON.stringify(message), headers: { 'Content-Type': 'application/json' }, goesAgain: true };
  const answer = await askServer<PosAnswer>(posEndpoint(), { ...asked, otherwise: 'The simulator did not answer' });
  // Something between here and the server answered in its place.
  if (!answer?.accounts) throw new TypeError('This answer cannot be read');
  return answer;
}

type Receipt = PosLedgerView['receipts'][number];
type Posted = { result: PosAnswer } | { refused: string; status: number };

/** Rejects only when nobody knows what became of the message. */
async function posPost(message: PosMessage): Promise<Posted> {
  try {
    if (bank.demo) return { result: copied(applyPos(demoLedger(message.currency), message)) };
    const { requestId, currency, mti, originalId } = message;
    const noted: Noted = { requestId, currency, mti, originalId };
    return { result: await sendOnce(bookingIds, [posEndpoint(), noted], () => sendMessage(message), []) };
  } catch (failure) {
    if (failure instanceof PosRefusal) return { refused: failure.message, status: failure.status };
    if (failure instanceof ApiError && failure.status) return { refused: failure.message, status: failure.status };
    throw failure;
  }
}

let loading = Promise.resolve();
export function posLoadLedger(): Promise<void> {
  if (!terminal.isLoading) loading = readLedger();
  return loading;
}

const reads = newest();

async function readLedger(): Promise<void> {
  terminal.isLoading = true;
  // Whoever waits for it means the currency that is chosen when it comes.
  for (let currency = ''; currency !== terminal.draft.currency; ) {
    ({ currency } = terminal.draft);
    terminal.loadedCurrency = currency;
    const wanted = reads();
    // The keys that need it say so; the next payment brings it.
    const ledger = await posGet<PosLedgerView>(`?${new URLSearchParams({ currency })}`).catch(() => undefined);
    if (wanted() && currency === terminal.draft.currency && ledger?.currency === currency) terminal.ledger = ledger;
  }
  terminal.isLoading = false;
  drawAgain();
}

export async function whileLocked(work: () => Promise<void>): Promise<void> {
  terminal.isBusy = true;
  drawAgain();
  await work();
  terminal.isBusy = false;
  drawAgain();
}

export function loadWhenWanted(): void {
  const { ledger, isBusy, isLoading, loadedCurrency, draft } = terminal;
  if (!ledger && !isBusy && !isLoading && loadedCurrency !== draft.currency) void posLoadLedger();
}

export const drawAgain = (): void => {
  if (bank.tile === 'pos') render();
};

const UNKNOWN = 'Connection failed. Retry with the same request identifier; do not submit a new payment.';

/** While a message is on its way no key can have the focus. Afterwards it is where it was, or where one goes on. */
function focusAgain(pressed: Element | null, isThere: () => boolean): void {
  if (!isThere() || document.activeElement !== document.body) return;
  const place = terminal.pending ? '.pos-again' : '.pos-now';
  const next = pressed?.isConnected && !terminal.pending ? (pressed as HTMLElement) : bank.view.querySelector<HTMLElement>(place);
  next?.focus({ preventScroll: true });
}

/** Before another message goes out the ledger is asked about those whose page has ended. One that was carried out is shown instead. */
async function showsEarlier(): Promise<boolean> {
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
    if (!slip) throw failure;
    terminal.slip = { ...slip, detail: (failure as Error).message };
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
  let isSent = false;
  try {
    if (!terminal.pending && (await showsEarlier())) return;
    isSent = true;
    terminal.pending ??= { operation, amount, originalId, message: messageOf(terminal.draft, mti, amount, originalId) };
    while (terminal.pending) await step(terminal.pending);
  } catch (failure) {
    if (!isSent) say((failure as Error).message, true);
    else if (!(failure instanceof Undecided)) throw failure;
  } finally {
    terminal.isBusy = false;
    if (isSent && !terminal.pending) tellCheckout();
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

/** The pending operation waits for a retry. */
class Undecided extends Error {}

async function step(pending: PosPending): Promise<void> {
  const { message, operation } = pending;
  const answer = await posPost(message).catch(() => undefined);
  if (!answer) {
    terminal.slip = failureSlip(message, 'RESULT UNKNOWN — RETRY', UNKNOWN);
    unheard = message.requestId;
    throw new Undecided();
  }
  if ('refused' in answer) {
    // The bank's answer offers the way back in.
    if (answer.status === 401) void load(false);
    // Where nobody is signed in any more, or somebody else, nobody learns what became of the first try.
    const isDefinite = answer.status < 500 && !(SIGNED_OUT.has(answer.status) && unheard === message.requestId);
    terminal.slip = failureSlip(message, isDefinite ? 'PAYMENT FAILED' : 'RESULT UNKNOWN — RETRY', answer.refused);
    if (!isDefinite) {
      unheard = message.requestId;
      throw new Undecided();
    }
    terminal.pending = undefined;
    return;
  }
  const { result } = answer;
  // Somebody may have chosen another currency; what is shown belongs to the one chosen.
  if (result.accounts.currency === terminal.draft.currency) terminal.ledger = result.accounts;
  // Reads that are under way know nothing of this.
  reads();
  terminal.slip = posMakeSlip(result, message);
  const isAuthorized = operation === 'pay' && message.mti === '0100' && result.responseCode === '00' && result.transaction;
  terminal.pending = isAuthorized ? { ...pending, message: settlementOf(message, isAuthorized.id) } : undefined;
  if (result.responseCode !== '00' || terminal.pending) return;
  terminal.chosen = '';
  // The next customer pays another amount and invoice; and two payments with one code could both not be found by it.
  fillDraft({ amount: '', invoice: '', invoiceSource: 'manual', ...(message.mti !== '0100' && { authorizationReference: '' }) });
}

/** The page that handed over the last invoice. */
let checkout: Window | undefined;

function tellCheckout(): void {
  const { slip, draft } = terminal;
  if (!checkout || checkout.closed || !slip) return;
  const result = { invoice: slip.invoice || draft.invoice, requestId: slip.requestId, status: slip.status };
  checkout.postMessage({ source: 'zunt-pos', type: 'pos-result', simulated: true, ...result }, location.origin);
}

/** Only the page around this one, or the one that opened it, may hand over an invoice. */
export function takeInvoice({ origin, source, data }: MessageEvent): void {
  const isTrusted = source && source !== window && (source === window.parent || source === window.opener);
  if (origin !== location.origin || !isTrusted || isLocked()) return;
  const invoice = checkoutInvoice(data);
  if (!invoice) return;
  checkout = source as Window;
  fillDraft({ ...invoice, invoiceSource: 'checkout', authorizationReference: '' });
  Object.assign(terminal, { copy: undefined, chosen: '', codeEdited: false, ledger: undefined, loadedCurrency: '' });
  drawAgain();
}
