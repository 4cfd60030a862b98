import { expect, test } from 'vitest';
import { brokenLines, messagePages, PAGE, pdfName } from './message-pages.ts';

/** Ten pixels a letter. */
const measure = (text: string): number => 10 * text.length;
const message = { subject: 'One line', from: { address: 'a@a.example' }, to: [{ address: 'b@b.example' }], date: 'today' };

test.each([
  [34, 1],
  [35, 2],
  [75, 3],
])('%s lines take %s pages', (lines, pages) => {
  const text = Array.from({ length: lines }, () => 'word').join('\n');
  const drawn = messagePages({ ...message, text }, measure);
  expect(drawn).toHaveLength(pages);
  expect(drawn.flat().filter((mark) => 'text' in mark && mark.text === 'word')).toHaveLength(lines);
  for (const { y } of drawn.flat()) expect(y).toBeLessThanOrEqual(PAGE.height - PAGE.margin);
});

test('a word longer than a line goes on in the next, and none of it is lost', () => {
  const address = `https://a.example/${'x'.repeat(250)}`;
  const lines = brokenLines(`See ${address} soon\n\nBye`, measure);
  expect(lines.every((line) => measure(line) <= 1010)).toBe(true);
  expect(lines.join('')).toBe(`See${address} soonBye`);
  expect(lines.slice(-2)).toEqual(['', 'Bye']);
});

test('each paragraph begins on the side from which its letters are read', () => {
  const marks = messagePages({ ...message, text: 'שלום\nHello\n12 مرحبا' }, measure)[0]!;
  expect(marks.flatMap((mark) => ('text' in mark ? !!mark.isRight : [])).slice(-3)).toEqual([true, false, true]);
});

test('without a subject or text the pages say so', () => {
  const words = messagePages({ ...message, subject: '', to: [], text: ' ' }, measure)[0]!.flatMap((mark) =>
    'text' in mark ? [mark.text] : [],
  );
  expect(words).toEqual(['(No subject)', 'From: a@a.example', 'Date: today', '(No content)']);
});

test.each([
  ['Offer: été/2', 'Offer_ été_2.pdf'],
  ['賃貸契約書', '賃貸契約書.pdf'],
  ['', 'email.pdf'],
  ['x'.repeat(200), `${'x'.repeat(120)}.pdf`],
])('%j is kept as %s', (subject, name) => expect(pdfName(subject)).toBe(name));
