// How every screen of the exchange reads and writes prices, quantities and times.
import { localFormat } from '#page/rules/local-format.ts';
import type { Figure } from './records.ts';

const writers = new Map<string, Intl.NumberFormat>();
function written(value: number, fewest: number, most: number): string {
  const key = `${fewest} ${most}`;
  const writer =
    writers.get(key) ?? new Intl.NumberFormat('en-US', { minimumFractionDigits: fewest, maximumFractionDigits: Math.max(fewest, most) });
  writers.set(key, writer);
  return writer.format(value);
}

const isMissing = (value: Figure): value is null | undefined | '' => value === '' || value === null || value === undefined;

/** Commas group digits; what cannot be read counts as 0. */
export function num(value: Figure): number {
  const read = isMissing(value) ? 0 : Number(String(value).replaceAll(',', ''));
  return Number.isFinite(read) ? read : 0;
}

export const fmt = (value: Figure, fewest = 2, most = 4): string => (isMissing(value) ? '—' : written(num(value), fewest, most));
export const qty = (value: Figure): string => written(num(value), 0, 8);

export function pct(value: Figure): string {
  if (isMissing(value)) return '—';
  const read = num(value);
  return `${read > 0 ? '+' : ''}${written(read, 2, 2)}%`;
}

const clock = localFormat('en-GB', { hour: '2-digit', minute: '2-digit', second: '2-digit', hourCycle: 'h23' });
export function timeOfDay(at: string | undefined): string {
  const date = new Date(at || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  return clock.format(date);
}

export const day = (at: string | undefined): string => (at ?? '').slice(0, 10);

/** The mark that colours rises and falls. */
export function direction(value: Figure): 'up' | 'down' | '' {
  const read = num(value);
  return read > 0 ? 'up' : read < 0 ? 'down' : '';
}

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);
