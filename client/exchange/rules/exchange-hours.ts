// Whether a stock exchange trades at a moment. Holidays are not known.

interface StockExchange {
  key: string;
  /** Its time zone, such as Europe/Vienna. */
  tz: string;
  /** Local times, such as 09:30. */
  open: string;
  close: string;
  /** Trades around the clock. */
  always?: boolean;
}

export interface TradingData {
  tape: unknown[];
  watchlist: string[];
  crypto: MarketTab[];
  markets: MarketTab[];
  exchanges: StockExchange[];
}
export interface MarketTab {
  title: string;
  symbols: unknown[];
}

const clocks = new Map<string, Intl.DateTimeFormat>();
function clockOf(timeZone: string): Intl.DateTimeFormat {
  let clock = clocks.get(timeZone);
  if (!clock) {
    clock = new Intl.DateTimeFormat('en-US', { timeZone, weekday: 'short', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
    clocks.set(timeZone, clock);
  }
  return clock;
}

const minuteOf = (time: string): number => {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return hour * 60 + minute;
};

export function exchangeOpen({ tz, open, close, always }: StockExchange, now = new Date()): boolean {
  if (always) return true;
  const parts = Object.fromEntries(
    clockOf(tz)
      .formatToParts(now)
      .map(({ type, value }) => [type, value]),
  );
  if (parts.weekday === 'Sat' || parts.weekday === 'Sun') return false;
  const minute = minuteOf(`${parts.hour}:${parts.minute}`);
  return minute >= minuteOf(open) && minute < minuteOf(close);
}
