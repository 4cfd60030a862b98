// Reads the market: the list of securities, the selected one, and the bank's book of one that the bank trades.

import { answersInOrder, api } from './request.ts';
import { zuntPortfolioMarket } from './rules/bank-view.ts';
import type { BankingBook, InstrumentFeed, MarketsAnswer } from './rules/records.ts';
import { bankingSecurity, config, state, tell } from './state.ts';

/** The symbol whose instrument is being read. */
let reading = '';
const bankReads = new Map<string, Promise<void>>();

const markets = answersInOrder<MarketsAnswer>(
  (answer) => {
    state.markets = answer.markets ?? [];
    state.isRead = true;
    if (!state.symbol) state.symbol = (state.markets.find(({ status }) => status === 'listed') ?? state.markets[0])?.symbol ?? '';
    tell('markets');
  },
  () => {},
);

export async function loadMarkets(): Promise<void> {
  try {
    await markets.read(() => api<MarketsAnswer>('/api/xchg/markets'));
    if (state.symbol && !state.data) await loadSymbol();
  } catch {
    if (state.isRead) return;
    state.unavailable = 'The exchange is not available.';
    tell('markets');
  }
}

let isChosen = false;

/** It is there again after each reload and a sign-in. On a phone each Back, and each list that closes, brings an earlier address along. */
export function keepInAddress(): void {
  if (!(isChosen || config.symbol) || !state.symbol) return;
  const address = new URL(location.href);
  address.searchParams.set('symbol', state.symbol);
  history.replaceState(history.state, '', address);
}

export function select(symbol: string): void {
  if (symbol === state.symbol && state.data) return;
  state.symbol = symbol;
  forget();
  isChosen = true;
  keepInAddress();
  tell('selection');
  void loadSymbol();
}

function forget(): void {
  state.data = undefined;
  state.banking = undefined;
  state.bankingError = undefined;
}

export async function loadSymbol(): Promise<void> {
  const { symbol } = state;
  if (!symbol || reading === symbol) return;
  reading = symbol;
  try {
    const feed = await api<InstrumentFeed>(`/api/xchg/markets/${encodeURIComponent(symbol)}`);
    if (state.symbol !== symbol || feed.instrument.symbol !== symbol) return;
    state.data = feed;
    // What the exchange itself knows of such a security's prices is never shown, not even for a moment.
    const isBanked = bankingSecurity();
    if (isBanked) Object.assign(feed, zuntPortfolioMarket(state.banking));
    tell('instrument');
    if (isBanked) void loadBankBook(symbol);
  } catch (failure) {
    if ((failure as { status?: number }).status === 404 && state.symbol === symbol) {
      state.symbol = '';
      forget();
      tell('markets');
    }
  } finally {
    if (reading === symbol) reading = '';
  }
}

function loadBankBook(symbol: string): Promise<void> {
  const running = bankReads.get(symbol);
  if (running) return running;
  const show = (book: BankingBook | undefined, error?: string): void => {
    if (state.symbol !== symbol || state.data?.instrument.symbol !== symbol) return;
    state.banking = book;
    state.bankingError = error;
    Object.assign(state.data, zuntPortfolioMarket(book));
    tell('instrument');
  };
  const read = api<BankingBook>(`/api/xchg/banking/${encodeURIComponent(symbol)}`)
    .then(
      (book) => show(book),
      ({ message }: Error) => show(undefined, message),
    )
    .finally(() => bankReads.delete(symbol));
  bankReads.set(symbol, read);
  return read;
}
