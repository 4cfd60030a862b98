import { expect, test } from 'vitest';
import { checkText } from './check-text.ts';

const check = { ok: true, bookings: 1, problems: [], more: 0, totals: [] };

test.each([
  [check, '1 booking checked: each in order, debits equal to credits in every currency.'],
  [{ ...check, ok: false, bookings: 10, problems: [{ text: '' }, { text: '' }, { text: '' }], more: 2 }, '5 differences in 10 bookings:'],
])('%j reads "%s"', (found, text) => expect(checkText(found)).toBe(text));
