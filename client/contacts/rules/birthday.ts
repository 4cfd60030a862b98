// Birthdays are kept as `YYYY-MM-DD`, or `--MM-DD` where the year is not known.

/** Two digits for day and month, four for the year; empty where not given. */
export interface DateParts {
  day: string;
  month: string;
  year: string;
}

export const BIRTHDAY_MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

/** What a kept birthday says; nothing where it is written in another way. */
export function readBirthday(text: string): DateParts {
  const [, year = '', month = '', day = ''] = /^(?:(\d{4})-?|--)(\d\d)-?(\d\d)/.exec(text.trim()) ?? [];
  return { day, month, year };
}

export function writeBirthday({ day, month, year }: DateParts): string {
  return day && month ? `${year || '-'}-${month}-${day}` : '';
}

/** The last day that a month has; without a year February has 29 days, without a month any day may stand. */
export const lastDayOf = ({ month, year }: Omit<DateParts, 'day'>): number =>
  new Date(Date.UTC(Number(year || 2000), Number(month || 1), 0)).getUTCDate();
