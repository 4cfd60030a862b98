// The terminal's ledger, where it is read and where its messages go. To visitors an example within the tab answers.
import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { bookingIds } from '#page/sending/booking-ids.ts';
import { sendOnce } from '#page/sending/request-ids.ts';
import { newest } from '#ui/newest.ts';
import { bank } from '../page.ts';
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
import { drawAgain, isShared, terminal } from './terminal.ts';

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
export type Noted = Pick<PosMessage, 'requestId' | 'currency' | 'mti' | 'originalId'>;

async function sendMessage(message: PosMessage): Promise<PosAnswer> {
  // A customer stands there: it is soon given up, and "Retry pending request" sends it again.
  const asked = { method: 'POST', body: JSON.stringify(message), headers: { 'Content-Type': 'application/json' }, goesAgain: true };
  const answer = await askServer<PosAnswer>(posEndpoint(), { ...asked, otherwise: 'The simulator did not answer' });
  // Something between here and the server answered in its place.
  if (!answer?.accounts) throw new TypeError('This answer cannot be read');
  return answer;
}

type Posted = { result: PosAnswer } | { refused: string; status: number };

/** Rejects only when nobody knows what became of the message. */
export async function posPost(message: PosMessage): Promise<Posted> {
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

/** What a message was answered with. Reads that are under way know nothing of it. */
export function takeLedger(ledger: PosLedgerView): void {
  reads();
  // Somebody may have chosen another currency; what is shown belongs to the one chosen.
  if (ledger.currency === terminal.draft.currency) terminal.ledger = ledger;
}

export function loadWhenWanted(): void {
  const { ledger, isBusy, isLoading, loadedCurrency, draft } = terminal;
  if (!ledger && !isBusy && !isLoading && loadedCurrency !== draft.currency) void posLoadLedger();
}
