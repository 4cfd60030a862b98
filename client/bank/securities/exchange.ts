// How the bank's securities screens talk to the exchange. Its answers are what they show; in the example bank the tab answers itself.
import type { HouseBook } from '#exchange/rules/house-records.ts';
import type { MarketEntry, MarketsAnswer, XchgMember } from '#exchange/rules/records.ts';
import { ApiError, askServer } from '#page/ask-server.ts';
import { busy } from '#page/busy.ts';
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { bookingId, forgetBooking } from '../booking-id.ts';
import { exampleKey } from '../demo.ts';
import { bank, render } from '../page.ts';
import { load, say } from '../request.ts';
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

export async function xchgCall<Answer>(address: string, body?: object): Promise<Answer> {
  if (bank.demo) return answerInTab(address, body) as Answer;
  return askServer<Answer>(address, {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    headers: { 'Content-Type': 'application/json' },
    cache: 'no-store',
    otherwise: NOT_AVAILABLE,
  });
}

let isLoading = false;
export async function loadPortfolio(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  try {
    if (bank.back) {
      house = await xchgCall<HouseBook>(STAFF_XCHG);
      if (bank.tile === 'portfolio') render();
      isLoading = false;
      return;
    }
    const [me, { markets }] = await Promise.all([xchgCall<XchgMember>(`${MEMBER_XCHG}/me`), xchgCall<MarketsAnswer>(MARKETS)]);
    book = { me, markets: markets.filter(({ status }) => status === 'listed') };
    if (bank.tile === 'portfolio' || bank.tile === 'crypto') render();
  } catch (failure) {
    say((failure as Error).message, true);
  }
  isLoading = false;
}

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
  const pressed = [...bank.view.querySelectorAll('button')].filter((button) => !button.disabled);
  const rest = (isResting: boolean): void => {
    for (const button of pressed) button.disabled = isResting;
  };
  rest(true);
  say('Booking…');
  try {
    const answer = await busy(send);
    show(answer);
    rest(false);
    render();
    say(done(answer));
    tellOtherWindows('bank-changed');
    return true;
  } catch (failure) {
    rest(false);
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
      try {
        const answer = await xchgCall<HouseBook>(`${STAFF_XCHG}/${path}`, { ...body, requestId: bookingId(named) });
        forgetBooking(named);
        return answer;
      } catch (failure) {
        if (!isUncertain(failure)) forgetBooking(named);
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
