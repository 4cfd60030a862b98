// How the bank's securities screens talk to the exchange. Its answers are what they show; in the example bank the tab answers itself.
import type { HouseBook } from '#exchange/rules/house-records.ts';
import type { MarketEntry, MarketsAnswer, XchgMember } from '#exchange/rules/records.ts';
import { ApiError, askServer } from '#page/ask-server.ts';
import { busy } from '#page/busy.ts';
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { newest } from '#ui/newest.ts';
import { bookingId, forgetBooking } from '../booking-id.ts';
import { exampleKey } from '../demo.ts';
import { bank, render } from '../page.ts';
import { load, restButtons, say } from '../request.ts';
import { DEMO_MARKETS, type DemoPortfolio, demoMember, demoTrade, newPortfolio, readPortfolio } from '../rules/portfolio-demo.ts';

const MEMBER_XCHG = '/marketplace/api/xchg';
const STAFF_XCHG = '/admin/api/xchg';
const MARKETS = '/api/xchg/markets';
const NOT_AVAILABLE = 'The exchange is not available';

export interface Book {
  me: XchgMember;
  /** Those that are listed. */
  markets: MarketEntry[];
}
/** Nothing until the first load has ended; from then on what the exchange answered last. */
export let book: Book | undefined;
/** The same for the bank's staff. */
export let house: HouseBook | undefined;
/** What is being written in the order form; another security begins it anew. */
export const order = { symbol: '', qty: '', price: '' };

let portfolio: DemoPortfolio | undefined;
const demoKey = (): string => exampleKey('portfolio');

function answerInTab(address: string, body: unknown): object {
  portfolio ??= readPortfolio(recallForTab(demoKey())) ?? newPortfolio(bank.isAnonymous);
  if (address === MARKETS) return { markets: DEMO_MARKETS };
  if (!body) return demoMember(portfolio);
  if (!address.endsWith('/me/tickets')) throw new Error('Not in the demo');
  portfolio = demoTrade(portfolio, body as Parameters<typeof demoTrade>[1], new Date());
  rememberForTab(demoKey(), JSON.stringify(portfolio));
  return { ticket: portfolio.tickets![0], ...demoMember(portfolio) };
}

/** `within` so many milliseconds it fails, where somebody waits for it. */
export async function xchgCall<Answer>(address: string, body?: object, within?: number): Promise<Answer> {
  if (bank.demo) return answerInTab(address, body) as Answer;
  return askServer<Answer>(address, {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    headers: { 'Content-Type': 'application/json' },
    cache: 'no-store',
    signal: within ? AbortSignal.timeout(within) : undefined,
    otherwise: NOT_AVAILABLE,
  });
}

const reads = newest();
const isShown = (): boolean => bank.tile === 'portfolio' || bank.tile === 'crypto';

let isLoading = false;
let readAt = 0;
/** Why nothing could be shown yet. */
export let whyNot = '';
export async function loadPortfolio(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  readAt = Date.now();
  const wanted = reads();
  try {
    if (bank.back) {
      const answer = await xchgCall<HouseBook>(STAFF_XCHG);
      if (wanted()) house = answer;
    } else {
      const [me, { markets }] = await Promise.all([xchgCall<XchgMember>(`${MEMBER_XCHG}/me`), xchgCall<MarketsAnswer>(MARKETS)]);
      if (wanted()) book = { me, markets: markets.filter(({ status }) => status === 'listed') };
    }
    whyNot = '';
  } catch (failure) {
    // What is shown already stays, and is read again soon.
    if (!book && !house) whyNot = (failure as Error).message;
  }
  isLoading = false;
  if (isShown()) render();
}

const FRESH_MS = 15_000;
let following: ReturnType<typeof setTimeout> | undefined;
/** Prices move, and the broker works on tickets: while the screen is shown, it is read again from time to time. */
export function keepFresh(): void {
  if (bank.demo) return;
  clearTimeout(following);
  const wait = readAt + FRESH_MS - Date.now();
  if (wait <= 0 && !document.hidden) void loadPortfolio();
  else following = setTimeout(() => isShown() && keepFresh(), Math.max(wait, 1000));
}
hearOtherWindows('bank-changed', () => {
  if (book || house) void loadPortfolio();
});

/** Nobody knows whether it was carried out. */
const isUncertain = (failure: unknown): boolean => !(failure instanceof ApiError) || failure.status === 409 || failure.status >= 500;

/**
 * Sends what moves money or units. It keeps its id until the account has shown what became of it, so that it is carried out once; after
 * a lost answer the account is read at once.
 */
async function sendKept<Answer extends XchgMember>(address: string, body: object): Promise<Answer> {
  const named = [address, body];
  const requestId = bookingId(named);
  try {
    const answer = await xchgCall<Answer>(address, { ...body, requestId });
    forgetBooking(named);
    return answer;
  } catch (failure) {
    if (!isUncertain(failure)) forgetBooking(named);
    else if (!bank.demo) {
      const me = await xchgCall<Answer>(`${MEMBER_XCHG}/me`).catch(() => undefined);
      if (me && book) book = { ...book, me };
      if (me?.answered && Object.hasOwn(me.answered, requestId)) {
        forgetBooking(named);
        return me;
      }
    }
    throw failure;
  }
}

/** Runs one write at the exchange: nothing else can be pressed meanwhile, and its answer is what the page shows. */
async function act<Answer>(
  send: () => Promise<Answer>,
  show: (answer: Answer) => void,
  done: (answer: Answer) => string,
): Promise<boolean> {
  const rest = restButtons();
  rest(true);
  say('Booking…');
  try {
    const answer = await busy(send);
    // Reads that are under way know nothing of this.
    reads();
    show(answer);
    rest(false);
    render();
    say(done(answer));
    tellOtherWindows('bank-changed');
    return true;
  } catch (failure) {
    rest(false);
    render();
    say((failure as Error).message, true);
    return false;
  }
}

export const portfolioAct = <Answer extends XchgMember>(path: string, body: object, done: (answer: Answer) => string): Promise<boolean> =>
  act(
    () => sendKept<Answer>(`${MEMBER_XCHG}/${path}`, body),
    (me) => {
      book = { me, markets: book?.markets ?? [] };
    },
    done,
  );

/** The same for the bank's staff; the answer is the whole house book. */
export const houseAct = (path: string, body: object, done: (answer: HouseBook) => string): Promise<boolean> =>
  act(
    async () => {
      const named = [path, body];
      const sent = { ...body, requestId: bookingId(named) };
      const send = (): Promise<HouseBook> => xchgCall<HouseBook>(`${STAFF_XCHG}/${path}`, sent);
      try {
        // A lost answer is asked for once more: under the same id nothing happens twice.
        const answer = await send().catch((failure) => (failure instanceof ApiError ? Promise.reject(failure) : send()));
        forgetBooking(named);
        return answer;
      } catch (failure) {
        if (!isUncertain(failure)) forgetBooking(named);
        // Somebody else was quicker, or nobody knows: the desk shows how it stands.
        else house = await xchgCall<HouseBook>(STAFF_XCHG).catch(() => house);
        throw failure;
      }
    },
    (answer) => {
      house = answer;
    },
    done,
  );

/** Money moved between the bank and the exchange: the bank's own screens show it too. */
export const readBankAgain = (): void => void load(false);
