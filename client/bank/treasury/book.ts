// The treasury as this page knows it, and the one way to write to it.
import { tellOtherWindows } from '#page/window-channel.ts';
import { newest } from '#ui/newest.ts';
import { bookOnce } from '../act.ts';
import { bank, render } from '../page.ts';
import { isBehind, request } from '../request.ts';
import { withPlainAmount } from '../rules/money.ts';
import { INSTRUMENTS, type TreasuryAnswer, type TreasuryBook } from '../rules/treasury.ts';
import { say } from '../status-line.ts';

export const treasury: { book?: TreasuryBook; isLoading: boolean } = { isLoading: false };
const reads = newest();

/** Once at a time. A screen that needs it asks whenever it is drawn without it; after a failure only a press or a later visit asks again. */
export async function loadTreasury(isNews = false): Promise<void> {
  if ((treasury.isLoading && !isNews) || bank.demo) return;
  treasury.isLoading = true;
  const wanted = reads();
  try {
    const book = await request<TreasuryBook>('/treasury');
    if (!wanted()) return;
    treasury.book = book;
    treasury.isLoading = false;
    render();
  } catch (failure) {
    if (wanted() && !isNews) say((failure as Error).message, true);
  }
  treasury.isLoading = false;
}

/** Quantities can be smaller than money. */
const PLACES = 8;
/** How many writes were answered. */
let answered = 0;

/** Writes something; a repeated press after a lost answer is the same, also where the `date` that nobody chose is another by then. */
export async function postTreasury(action: string, typed: Record<string, unknown>, date?: string): Promise<TreasuryAnswer> {
  const path = `/treasury/${action}`;
  const body = withPlainAmount(typed, INSTRUMENTS.includes(String(typed.currency)) ? PLACES : undefined);
  const before = answered;
  const send = (sent: object): Promise<TreasuryAnswer> =>
    request<TreasuryAnswer>(path, { method: 'POST', body: { ...sent, ...(date && { date }) } });
  const answer = await bookOnce(bank.api + path, body, send).catch((failure) => {
    if (isBehind(failure)) void loadTreasury(true);
    throw failure;
  });
  reads();
  // Another write was answered meanwhile, and this answer may be the older one.
  if (answered === before) treasury.book = answer.book;
  else void loadTreasury(true);
  answered += 1;
  say();
  tellOtherWindows('bank-changed');
  return answer;
}
