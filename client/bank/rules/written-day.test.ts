import { expect, test } from 'vitest';
import { writtenDay } from './written-day.ts';

test.each([
  ['Dec 24, 2026', 'en-US', '2026-12-24'],
  ['12/4/2026', 'en-US', '2026-12-04'],
  ['4/12', 'en-GB', '-12-04'],
  ['24 december', 'en-GB', '-12-24'],
  ['4. März 2026', 'de', '2026-03-04'],
  ['24.12.', 'de', '-12-24'],
  ['2026年12月4日', 'ja', '2026-12-04'],
  ['٤ ديسمبر ٢٠٢٦', 'ar-EG', '2026-12-04'],
  ['4 בדצמ׳ 2026', 'he', '2026-12-04'],
  // An amount, a name with a number, and no day at all.
  ['24.12', 'de', undefined],
  ['Invoice 12', 'en-US', undefined],
  ['24.13.2026', 'de', undefined],
])('%j is looked for in %s as the day %s', (text, locale, day) => expect(writtenDay(text, locale)).toBe(day));
