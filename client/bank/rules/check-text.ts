import type { BookkeepingCheck } from './records.ts';

const counted = (count: number, word: string): string => `${count} ${word}${count === 1 ? '' : 's'}`;

/** What the check of the book found, in one line. */
export const checkText = ({ ok, bookings, problems, more }: BookkeepingCheck): string =>
  ok
    ? `${counted(bookings, 'booking')} checked: each in order, debits equal to credits in every currency.`
    : `${counted(problems.length + more, 'difference')} in ${counted(bookings, 'booking')}:`;
