// The example portfolio of a tab, and the example broker who fills every ticket at once. It computes in cents and in hundred-millionths
// of a unit, so that nothing remains of what was sold.
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import type { MarketEntry, XchgMember } from '#exchange/rules/records.ts';
import { classOf, unitValue } from './securities.ts';

export interface DemoPortfolio {
  /** In US cents. */
  cash: number;
  positions: Record<string, number>;
  tickets?: OrderTicket[];
}

/** The debt security that the house itself issues. */
export const HOUSE_NOTE = {
  symbol: 'ZZ0009031201',
  isin: 'ZZ0009031201',
  cusip: '903120AA1',
  name: 'DEZEZir Medium-Term Note 5.50 %',
  shortName: 'DEZEZIR MTN 5.50',
};

const market = (given: Pick<MarketEntry, 'symbol' | 'name' | 'shortName' | 'kind'> & Partial<MarketEntry>): MarketEntry => ({
  issuer: '',
  isin: '',
  cusip: '',
  assetClass: classOf(given.kind),
  status: 'listed',
  last: '',
  changePct: '',
  currency: 'USD',
  nominal: '0.00',
  decimals: 0,
  network: '',
  ...given,
});
export const DEMO_MARKETS: readonly MarketEntry[] = [
  market({ ...HOUSE_NOTE, kind: 'note', nominal: '1000.00', last: '100.0000', code: 'B36' }),
  market({
    symbol: 'BLUECHIP',
    name: 'Tech Equity Blue-Chip Ordinary Shares',
    shortName: 'TECH EQUITY BLUE-CHIP',
    kind: 'share',
    last: '182.5000',
    code: 'E18',
  }),
  market({
    symbol: 'SDRESERVE',
    name: 'Sovereign Digital Reserve Token',
    shortName: 'SOVEREIGN DIGITAL RESERVE',
    kind: 'token',
    last: '68000.0000',
    code: 'C99',
    decimals: 8,
  }),
];

const ACCOUNT = 'SEC-07-900001';
const MOST_TICKETS = 50;
const PARTS = 1e8;
const accountOf = ({ code }: MarketEntry): string => `${ACCOUNT}-${code}`;
/** Without an exponent, which small numbers have. */
const plain = (units: number): string => units.toFixed(8).replace(/\.?0+$/, '');

export const newPortfolio = (isAnonymous: boolean): DemoPortfolio =>
  isAnonymous
    ? { cash: 25_000_000, positions: { [HOUSE_NOTE.symbol]: 500, BLUECHIP: 1250, SDRESERVE: 42.1952 } }
    : { cash: 0, positions: {} };

export function readPortfolio(kept: string | null): DemoPortfolio | undefined {
  try {
    const found = JSON.parse(kept ?? '') as DemoPortfolio | null;
    return found?.positions && typeof found.cash === 'number' ? found : undefined;
  } catch {
    return undefined;
  }
}

export function demoMember({ cash, positions, tickets = [] }: DemoPortfolio): XchgMember {
  const dollars = (cash / 100).toFixed(2);
  return {
    signedIn: false,
    registered: true,
    accounts: [],
    tickets,
    wallet: {
      securitiesAccount: ACCOUNT,
      cash: [{ currency: 'USD', balance: dollars, available: dollars }],
      positions: DEMO_MARKETS.filter(({ symbol }) => (positions[symbol] ?? 0) > 0).map((one) => {
        const held = positions[one.symbol]!;
        const { symbol, name, shortName, isin, cusip, kind, assetClass, currency, network, decimals, nominal, last } = one;
        return {
          ...{ symbol, name, shortName, isin, cusip, kind, assetClass, currency, network, decimals, nominal, last },
          account: accountOf(one),
          price: last,
          qty: plain(held),
          available: plain(held),
          value: (unitValue(one, Number(last)) * held).toFixed(2),
          keeper: false,
        };
      }),
      ...{ open: [], history: [], trades: [], movements: [], listings: [], actions: [] },
    },
  };
}

/** Fills a ticket, and gives the portfolio as it is then. What it refuses changes nothing. */
export function demoTrade(
  portfolio: DemoPortfolio,
  { symbol, side, price, qty }: { symbol: string; side: string; price: string; qty: string },
  now: Date,
): DemoPortfolio & { tickets: OrderTicket[] } {
  const found = DEMO_MARKETS.find((one) => one.symbol === symbol);
  if (!found) throw new Error('Choose a security');
  const parts = Math.round(Number(qty.trim().replace(',', '.')) * PARTS);
  if (!(parts > 0)) throw new Error('Enter the volume');
  const quoted = Number(price.trim() || found.last);
  if (!(quoted > 0) || !Number.isFinite(quoted)) throw new Error('Enter a price such as 101.50');
  const units = parts / PARTS;
  const total = Math.round(unitValue(found, quoted) * units * 100);
  const held = Math.round((portfolio.positions[symbol] ?? 0) * PARTS);
  const isBuy = side === 'buy';
  if (isBuy && total > portfolio.cash) throw new Error('Not enough USD in the trading cash');
  if (!isBuy && parts > held) throw new Error(`Not enough ${symbol} to sell`);
  const before = portfolio.tickets ?? [];
  const ticket: OrderTicket = {
    id: `demo-ticket-${now.getTime().toString(36)}`,
    no: `OT-07-D${String(before.length + 1).padStart(5, '0')}`,
    side: isBuy ? 'buy' : 'sell',
    symbol,
    isin: found.isin,
    shortName: found.shortName,
    account: accountOf(found),
    qty: plain(units),
    price,
    currency: found.currency,
    status: 'executed',
    reason: '',
    at: now.toISOString(),
    order: { status: 'filled', filled: plain(units), remaining: '0', reason: '' },
    assetClass: '',
  };
  return {
    cash: portfolio.cash + (isBuy ? -total : total),
    positions: { ...portfolio.positions, [symbol]: (held + (isBuy ? parts : -parts)) / PARTS },
    tickets: [ticket, ...before].slice(0, MOST_TICKETS),
  };
}
