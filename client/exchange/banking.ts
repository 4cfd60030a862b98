// The page script `/exchange/banking`: hands orders for securities that the bank trades to the bank's own window, and draws their picture
// from the bank's book.
import { newId } from '#page/rules/new-id.ts';
import { type BankView, zuntPortfolioMarket } from './rules/bank-view.ts';
import type { BankingBook } from './rules/records.ts';

/** The draft of a trade. Its values travel as they were typed. */
export interface TradeHandoff {
  /** `portfolio` opens the customer's portfolio without a trade. */
  view?: string;
  symbol?: string;
  /** The bank's window reads capitals and small letters. */
  side?: string;
  quantity?: string | number | null;
  price?: string | number | null;
}

declare global {
  interface Window {
    /** Opens the bank's trading window; fails with words for the person when none opened. */
    zuntPortfolioTrade?(handoff?: TradeHandoff): unknown;
    zuntPortfolioMarket?(book?: BankingBook | null): BankView;
  }
}

const KEYS = ['view', 'symbol', 'side', 'quantity', 'price'] as const;

window.zuntPortfolioTrade = (handoff = {}) => {
  const query = new URLSearchParams();
  for (const key of KEYS) {
    const value = handoff[key];
    if (value !== undefined && value !== null && value !== '') query.set(key, String(value));
  }
  const opened = window.zuntDesktopWindow?.(`/exchange/trade?${query}`, {
    // A window of its own for each.
    name: `portfolio-${newId().slice(0, 8)}`,
    title: 'DEZEZir Portfolio',
    width: 1100,
    height: 820,
    separate: true,
  });
  if (!opened) throw new Error('Open the trading window using Buy or Sell again.');
  return opened;
};
window.zuntPortfolioMarket = zuntPortfolioMarket;
