// What an order costs, and how many units a share of the free money buys.
import { decimal, decimalText, lenient, ONE, times } from './decimal.ts';
import type { Figure } from './records.ts';

interface Priced {
  isDebt: boolean;
  nominal?: Figure;
  /** Interest that the buyer of one unit pays besides; none where the bank trades. */
  accrued?: Figure;
}

/** What one unit costs at a price; nothing without one. That of debt is per cent of the nominal. */
export const unitCost = ({ isDebt, nominal, accrued }: Priced, price: bigint): bigint =>
  isDebt && price ? times(price, lenient(nominal)) / 100n + lenient(accrued) : price;

/** What a quantity costs as people read it; nothing when it comes to nothing. */
export function estimate(quantity: Figure, unit: bigint): string | undefined {
  const cost = times(lenient(quantity), unit);
  return cost ? decimalText(cost) : undefined;
}

/** A part of what is free, rounded down to the places that the security allows: `free` units, or money at so much a unit. */
export function shareOf(free: Figure, percent: number, places: number, unit = ONE): string {
  const scale = 10n ** BigInt(places);
  const owned = lenient(free);
  const steps = unit > 0n && owned > 0n ? (owned * decimal(percent) * scale) / (100n * unit * ONE) : 0n;
  const digits = String(steps).padStart(places + 1, '0');
  return places ? `${digits.slice(0, -places)}.${digits.slice(-places)}` : digits;
}

/** For the bank's window: digits, with a point and more digits if need be, above nothing. */
export const isPositive = (text: string): boolean => /^\d+(\.\d+)?$/.test(text) && Number(text) > 0;
