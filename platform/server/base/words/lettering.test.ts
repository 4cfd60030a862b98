import { expect, test } from 'vitest';
import { pdfCurves, straight } from './lettering.ts';

test.each(['李小龍', '山田さくら', '김민수', 'محمد', 'כהן', 'สมชาย', 'राजेन्द्र', 'გიორგი', 'Արամ', 'Łukasz'])(
  '%s has letters of its own',
  (name) => {
    const missing = straight('\u{10FFFD}', 'serif', 10).path;
    const letters = Array.from(name, (letter) => straight(letter, 'serif', 10).path);
    expect(letters).not.toContain(missing);
    expect(pdfCurves(name, 'label', 10, 0, 0)).toMatch(/ m .* f$/);
  },
);

test('what is read from the right stands so, and its letters are joined', () => {
  const path = (text: string): string => straight(text, 'serif', 100).path;
  expect(path('מ A').startsWith(path('A'))).toBe(true);
  expect(path('A מ').startsWith(path('A'))).toBe(true);
  // An Arabic letter looks another where the next one joins it.
  expect(path('دم').startsWith(path('م'))).toBe(true);
  expect(path('مد')).not.toContain(path('م'));
});
