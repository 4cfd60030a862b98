// An example market of digital assets: fifty currencies whose prices move by the clock, the same for everybody who asks at one time.
import type { CryptoCandle } from '#bank/rules/candle-layout.ts';

interface Currency {
  symbol: string;
  name: string;
  /** In US dollars, around which it moves. */
  price: number;
  networks: string[];
}
const EVM = ['Ethereum', 'BNB Smart Chain', 'Polygon', 'Avalanche'];
const listed = (symbol: string, name: string, price: number, networks: string[] = []): Currency => ({ symbol, name, price, networks });
export const CURRENCIES: readonly Currency[] = [
  listed('BTC', 'Bitcoin', 95_400, ['Bitcoin']),
  listed('ETH', 'Ethereum', 3_210, ['Ethereum', 'Base', 'Arbitrum', 'Optimism']),
  listed('SOL', 'Solana', 165.5, ['Solana']),
  listed('BNB', 'BNB', 687, ['BNB Smart Chain']),
  listed('XRP', 'XRP', 2.19),
  listed('USDC', 'USD Coin', 1, EVM),
  listed('DOGE', 'Dogecoin', 0.31),
  listed('ADA', 'Cardano', 0.89),
  listed('AVAX', 'Avalanche', 37.2, ['Avalanche']),
  listed('LINK', 'Chainlink', 22.4, EVM),
  listed('TRX', 'Tron', 0.25, ['Tron']),
  listed('DOT', 'Polkadot', 6.9),
  listed('POL', 'Polygon', 0.48, ['Polygon', 'Ethereum']),
  listed('LTC', 'Litecoin', 101),
  listed('UNI', 'Uniswap', 13.6, ['Ethereum', 'Polygon']),
  listed('ATOM', 'Cosmos', 6.4),
  listed('XLM', 'Stellar', 0.36),
  listed('NEAR', 'Near', 5.2),
  listed('ETC', 'Ethereum Classic', 25.8),
  listed('FIL', 'Filecoin', 5.1),
  ...Array.from({ length: 30 }, (_, place) => listed(`QX${place + 1}`, `Quay Index ${place + 1}`, 0.4 * (place + 1) ** 1.6)),
];

/** The platform's own, which no outside market ranks. */
export const OWN_ASSETS: readonly Currency[] = [
  listed('ZG', 'ZUNT Greens', 1.25, ['Ethereum', 'Polygon']),
  listed('ZGi', 'ZUNT Greens ZGi', 1.4, ['Ethereum']),
];
export const ASSETS: readonly Currency[] = [...OWN_ASSETS, ...CURRENCIES];

/** Of one US dollar. */
const QUOTES: Record<string, number> = { USD: 1, EUR: 0.9196, CHF: 0.8656 };
const DAY = 86_400_000;

/** Between -1 and 1, always the same for a number. */
function noise(seed: number): number {
  const mixed = Math.sin(seed * 12.9898) * 43_758.5453;
  return 2 * (mixed - Math.floor(mixed)) - 1;
}
/** Waves of some days, hours and minutes, with a little chance between. */
function priceAt({ symbol, price }: Currency, at: number): number {
  if (symbol === 'USDC') return 1;
  const seed = [...symbol].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 9973;
  const wave = (length: number, turn: number): number => Math.sin((at / length) * 2 * Math.PI + seed * turn);
  const minute = Math.floor(at / 60_000);
  const between = noise(seed + minute) * (1 - (at % 60_000) / 60_000) + noise(seed + minute + 1) * ((at % 60_000) / 60_000);
  return price * (1 + 0.03 * wave(5 * DAY, 1) + 0.012 * wave(DAY / 3, 2) + 0.005 * wave(DAY / 20, 3) + 0.0025 * between);
}

const currencyOf = (symbol: string): Currency | undefined => ASSETS.find((one) => one.symbol === symbol);
export const nameOf = (symbol: string): string => currencyOf(symbol)?.name ?? symbol;

/** In US dollars; nothing for what has no market. */
function dollarsOf(symbol: string, at = Date.now()): number | undefined {
  if (Object.hasOwn(QUOTES, symbol)) return 1 / QUOTES[symbol]!;
  const currency = currencyOf(symbol);
  return currency && priceAt(currency, at);
}
export function rateOf(base: string, quote: string, at = Date.now()): number | undefined {
  const [one, other] = [dollarsOf(base, at), dollarsOf(quote, at)];
  return one && other ? Number((one / other).toPrecision(10)) : undefined;
}

const PERIODS: Record<string, number> = { '15MIN': 15 * 60_000, '1HRS': 3_600_000, '1DAY': DAY };
const SHOWN = 58;
export function candlesOf(symbol: string, period: string, now = Date.now()): CryptoCandle[] {
  const currency = currencyOf(symbol);
  const length = PERIODS[period];
  if (!currency || !length) return [];
  const last = Math.floor(now / length) * length;
  return Array.from({ length: SHOWN }, (_, place) => {
    const start = last - (SHOWN - 1 - place) * length;
    const end = Math.min(start + length, now);
    const seen = [0, 0.2, 0.4, 0.6, 0.8, 1].map((part) => Number(priceAt(currency, start + part * (end - start)).toPrecision(8)));
    return { at: new Date(start).toISOString(), open: seen[0]!, high: Math.max(...seen), low: Math.min(...seen), close: seen.at(-1)! };
  });
}
