import { localFormat } from '../rules/local-format.ts';

/**
 * Takes out the signs that turn the direction of what follows them. In a name they would make the address beside it, or the ending of
 * a file, read as another.
 */
export const withoutTurns = (text = ''): string => text.replace(/[\u202A-\u202E\u2066-\u2069]/g, '');

export interface Address {
  name?: string;
  address: string;
}

export function addressLine(items: readonly Address[] | undefined): string {
  return withoutTurns(
    (items ?? [])
      .map(({ name, address }) => (name ? `${name} <${address}>` : address))
      .filter(Boolean)
      .join(', '),
  );
}

const moment = localFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });
const clock = localFormat(undefined, { hour: '2-digit', minute: '2-digit' });
const day = localFormat(undefined, { month: 'short', day: 'numeric' });
const dayOfYear = localFormat(undefined, { year: 'numeric', month: 'short', day: 'numeric' });

/** A date as the reader's own calendar shows it: the time today, else month and day, of another year with that; `full` gives both. */
export function formatDate(value: string | undefined, full = false, now: Date = new Date()): string {
  const date = new Date(value || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  if (full) return moment.format(date);
  if (date.toDateString() === now.toDateString()) return clock.format(date);
  if (date.getFullYear() !== now.getFullYear()) return dayOfYear.format(date);
  return day.format(date);
}

/** A moment for people in other time zones. */
export function formatMoment(value: string): string {
  const date = new Date(value || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  const numbers = { year: 'numeric', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const;
  return date.toLocaleString(undefined, { ...numbers, month: 'short', timeZoneName: 'short' });
}

/** The value of a date-and-time field for a moment, in the reader's time zone. */
export function localDateTimeValue(date: Date): string {
  const local = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 16);
}
