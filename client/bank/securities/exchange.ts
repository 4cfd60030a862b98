// How the bank's securities screens talk to the exchange. Its answers are what they show; in the example bank the tab answers itself.
import type { HouseBook } from '#exchange/rules/house-records.ts';
import type { MarketEntry, MarketsAnswer, XchgMember } from '#exchange/rules/records.ts';
import { nameOfSent, settledWords } from '#exchange/rules/settled.ts';
import { ApiError } from '#page/asking/ask-server.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { emptySent } from '#page/forms/sent-form.ts';
import { bookingIds, hearFirst } from '#page/sending/booking-ids.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { newest } from '#ui/newest.ts';
import { ask, writeOnce } from '../ask.ts';
import { exampleKey } from '../demo.ts';
import { bank, render } from '../page.ts';
import { formNamed } from '../parts.ts';
import { isBehind, load } from '../request.ts';
import { DEMO_MARKETS, type DemoPortfolio, demoMember, demoTrade, newPortfolio, readPortfolio } from '../rules/portfolio-demo.ts';
import { say } from '../status-line.ts';
import { isWriting, writing } from '../writing.ts';

const MEMBER_XCHG = '/marketplace/api/xchg';
const STAFF_XCHG = '/admin/api/xchg';
const MARKETS = '/api/xchg/markets';
const NOT_AVAILABLE = 'The exchange is not available';

interface Book {
  me: XchgMember;
  /** Those that are listed. */
  markets: MarketEntry[];
}
/** Nothing until the first load has ended; from then on what the exchange answered last. */
export let book: Book | undefined;
/** The same for the bank's staff. */
export let house: HouseBook | undefined;

/** Where orders to the broker go. */
export const TICKETS = 'me/tickets';

let portfolio: DemoPortfolio | undefined;
const demoKey = (): string => exampleKey('portfolio');

function answerInTab(address: string, body: unknown): object {
  portfolio ??= readPortfolio(recallForTab(demoKey())) ?? newPortfolio(bank.isAnonymous);
  if (address === MARKETS) return { markets: DEMO_MARKETS };
  if (!body) return demoMember(portfolio);
  if (!address.endsWith(TICKETS)) throw new Error('Not in the demo');
  portfolio = demoTrade(portfolio, body as Parameters<typeof demoTrade>[1], new Date());
  rememberForTab(demoKey(), JSON.stringify(portfolio));
  return { ticket: portfolio.tickets![0], ...demoMember(portfolio) };
}

export async function xchgCall<Answer>(address: string, body?: object, goesAgain?: boolean): Promise<Answer> {
  if (bank.demo) return answerInTab(address, body) as Answer;
  return ask<Answer>(address, { body, goesAgain, otherwise: NOT_AVAILABLE }).catch((failure: unknown) => {
    // The bank's own question shows the way back in.
    if (failure instanceof ApiError && failure.status === 401) readBankAgain();
    throw failure;
  });
}

const reads = newest();
const isShown = (): boolean => bank.tile === 'portfolio' || bank.tile === 'crypto';

export function emptyForm(name: string, sent: Record<string, unknown>): void {
  const form = formNamed(name);
  if (form) emptySent(form, sent);
}
/** Empties the form that something came from, by the end of its address, once a read tells that it was carried out. */
export const emptiedAt = new Map<string, (sent: Record<string, unknown>) => void>();

/** What was sent without an answer and turns out to have been carried out. It leaves its form. */
function newsOf(answered: HouseBook['answered']): string {
  const news = bank.demo ? [] : bookingIds.news(bank.back ? STAFF_XCHG : MEMBER_XCHG, answered);
  for (const { wish } of news) for (const [path, empty] of emptiedAt) if (wish[0].endsWith(path)) empty(wish[1] as Record<string, unknown>);
  return news.map(settledWords).join(' ');
}

let isLoading = false;
let readAt = 0;
/** Why nothing could be shown yet. */
export let whyNot = '';
export async function loadPortfolio(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  readAt = Date.now();
  const wanted = reads();
  let answered: HouseBook['answered'];
  try {
    if (bank.back) {
      const answer = await xchgCall<HouseBook>(STAFF_XCHG);
      if (wanted()) house = answer;
      answered = answer.answered;
    } else {
      const [me, { markets }] = await Promise.all([xchgCall<XchgMember>(`${MEMBER_XCHG}/me`), xchgCall<MarketsAnswer>(MARKETS)]);
      if (wanted()) book = { me, markets: markets.filter(({ status }) => status === 'listed') };
      answered = me.answered;
    }
    whyNot = '';
  } catch (failure) {
    // What is shown already stays, and is read again soon.
    if (!book && !house) whyNot = (failure as Error).message;
  }
  isLoading = false;
  // While something is sent, its own answer tells.
  const news = isWriting ? '' : newsOf(answered);
  if (isShown()) render();
  if (news) say(news);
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

/** Runs one write at the exchange, and gives whether it went well. Its answer is what the page shows. */
async function act<Answer extends Pick<HouseBook, 'answered'>>(
  address: string,
  body: object,
  show: (answer: Answer) => void,
  done: (answer: Answer) => string,
): Promise<boolean> {
  // Reads that are under way know nothing of what is shown now.
  const showNow = (answer: Answer): void => {
    reads();
    show(answer);
  };
  const earlier = async (): Promise<HouseBook['answered']> => {
    const answer = await xchgCall<Answer>(bank.back ? STAFF_XCHG : `${MEMBER_XCHG}/me`, undefined, true);
    showNow(answer);
    render();
    return answer.answered;
  };
  const failure = await writing(
    async () => {
      if (!bank.demo) await hearFirst(address, earlier, settledWords, true);
      return writeOnce(address, body, (sent) => xchgCall<Answer>(address, sent));
    },
    (answer) => {
      showNow(answer);
      return [done(answer), newsOf(answer.answered)].filter(Boolean).join(' ');
    },
    nameOfSent(body),
  );
  if (!failure) return true;
  // Somebody else was quicker, or nobody knows: the screen shows how it stands.
  if (isBehind(failure)) void loadPortfolio();
  return false;
}

export const portfolioAct = <Answer extends XchgMember>(path: string, body: object, done: (answer: Answer) => string): Promise<boolean> =>
  act<Answer>(
    `${MEMBER_XCHG}/${path}`,
    body,
    (me) => {
      book = { me, markets: book?.markets ?? [] };
    },
    done,
  );

/** The same for the bank's staff; the answer is the whole house book. */
export const houseAct = (path: string, body: object, done: (answer: HouseBook) => string): Promise<boolean> =>
  act<HouseBook>(
    `${STAFF_XCHG}/${path}`,
    body,
    (answer) => {
      house = answer;
    },
    done,
  );

/** Money moved between the bank and the exchange: the bank's own screens show it too. */
export const readBankAgain = (): void => void load(false);
