// How the chats tell times, in the reader's own calendar and clock.

import { localFormat } from '#page/rules/local-format.ts';

type Time = string | number | Date | undefined;
const DAY_MS = 86_400_000;

const formats = new Map<string, ReturnType<typeof localFormat>>();
function shown(time: Date, options: Intl.DateTimeFormatOptions): string {
  const key = JSON.stringify(options);
  const format = formats.get(key) ?? localFormat(undefined, options);
  formats.set(key, format);
  return format.format(time);
}
const dateOf = (time: Time): Date => new Date(time || Number.NaN);

/** The hour and the minute; empty for no time at all. */
export function clock(time: Time): string {
  const date = dateOf(time);
  return Number.isNaN(date.getTime()) ? '' : shown(date, { hour: '2-digit', minute: '2-digit' });
}

/** That day's local midnight. */
export const dayOf = (time: Time): number => dateOf(time).setHours(0, 0, 0, 0);

/** Days of 23 and 25 hours count as one. */
const daysSince = (time: Time, now: Time): number => Math.round((dayOf(now) - dayOf(time)) / DAY_MS);

export function dayName(time: Time, now: Time = Date.now()): string {
  const days = daysSince(time, now);
  if (days === 0) return 'Today';
  if (days === 1) return 'Yesterday';
  if (days > 1 && days < 7) return shown(dateOf(time), { weekday: 'long' });
  return shown(dateOf(time), { day: 'numeric', month: 'long', year: 'numeric' });
}

/** When a chat was last written in. */
export function rowTime(time: Time, now: Time = Date.now()): string {
  const days = daysSince(time, now);
  if (Number.isNaN(days)) return '';
  if (days <= 0) return clock(time);
  return days < 7 ? dayName(time, now) : shown(dateOf(time), { day: '2-digit', month: '2-digit', year: '2-digit' });
}

export function seenText(lastSeen: Time, now: Time = Date.now()): string {
  const days = daysSince(lastSeen, now);
  if (Number.isNaN(days)) return '';
  const day = days === 0 ? 'today' : days === 1 ? 'yesterday' : shown(dateOf(lastSeen), { day: 'numeric', month: 'short' });
  return `last seen ${day} at ${clock(lastSeen)}`;
}

/** The length of a recording. */
export function minutes(seconds: number): string {
  const whole = Math.floor(Math.max(0, seconds) || 0);
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
