// Amounts of digital assets, exact to their last place.
import { exact, timesAt } from './exact.ts';

const PLACES = 8;
const LONGEST = 100;
const COIN_PLACES = 18;

const withPoint = (digits: string, places: number): string => {
  const padded = digits.padStart(places + 1, '0');
  return `${padded.slice(0, -places)}.${padded.slice(-places)}`;
};

/** An amount at a rate, with eight places; nothing when either cannot be read. */
export function valueAtRate(amount: unknown, rate: unknown): string | undefined {
  if (typeof amount !== 'string' || amount.length > LONGEST || !/^\d+(\.\d+)?$/.test(amount)) return undefined;
  if (typeof rate !== 'number' || !Number.isFinite(rate) || rate <= 0) return undefined;
  return withPoint(String(timesAt(exact(amount), exact(rate), PLACES)), PLACES);
}

/** A network's smallest units in whole coins. */
export function weiText(wei?: string | number | null): string {
  return withPoint(String(wei || 0), COIN_PLACES).replace(/\.?0+$/, '') || '0';
}
