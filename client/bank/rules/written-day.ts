import { withPlainDigits } from '#page/rules/amounts.ts';
import { searchable } from '#page/rules/searchable.ts';

const WAYS = [
  /^(?:(?<year>\d{4})[年년]\s?)?(?<month>\d{1,2})[月월]\s?(?<day>\d{1,2})[日일]$/,
  /^(?<year>\d{4})(?:\/|\.\s?)(?<month>\d{1,2})(?:\/|\.\s?)(?<day>\d{1,2})\.?$/,
  /^(?<day>\d{1,2})\.\s?(?<month>\d{1,2})\.\s?(?<year>\d{4})?$/,
  /^(?<day>\d{1,2})\.?\s(?<month>[\p{L}\p{M}]{3,})[.॰׳]?(?:\s(?<year>\d{4}))?$/u,
  /^(?<month>[\p{L}\p{M}]{3,})[.॰׳]?\s(?<day>\d{1,2})(?:,?\s(?<year>\d{4}))?$/u,
];
const DAY_FIRST = /^(?<day>\d{1,2})\/(?<month>\d{1,2})(?:\/(?<year>\d{4}))?$/;
const MONTH_FIRST = /^(?<month>\d{1,2})\/(?<day>\d{1,2})(?:\/(?<year>\d{4}))?$/;

/** From 1 on; 0 is none. Hebrew writes "in December". */
function monthNamed(beginning: string, locale?: string): number {
  const name = new Intl.DateTimeFormat(locale, { month: 'long', timeZone: 'UTC' });
  const names = Array.from({ length: 12 }, (_, month) => searchable(name.format(Date.UTC(2026, month))));
  return names.findIndex((one) => [one, `ב${one}`].some((name) => name.startsWith(searchable(beginning)))) + 1;
}

/**
 * The day that somebody looks for, written as their device writes days, in the form in which bookings keep it: "Dec 24, 2026" is
 * 2026-12-24, and "24.12." is -12-24, that day of any year. "24.12" is an amount.
 */
export function writtenDay(text: string, locale?: string): string | undefined {
  const order = new Intl.DateTimeFormat(locale).formatToParts().map(({ type }) => type);
  const slashes = order.indexOf('month') < order.indexOf('day') ? MONTH_FIRST : DAY_FIRST;
  const found = [...WAYS, slashes].map((way) => way.exec(withPlainDigits(text.trim()))?.groups).find(Boolean);
  if (!found) return undefined;
  const { day = '', month = '', year = '' } = found;
  const no = Number(month) || monthNamed(month, locale);
  const isDay = Number(day) >= 1 && Number(day) <= 31 && no >= 1 && no <= 12;
  return isDay ? `${year}-${String(no).padStart(2, '0')}-${day.padStart(2, '0')}` : undefined;
}
