import { expect, test } from 'vitest';
import { deliveryMonths, usualMaturity } from './futures.ts';

test('months run through the year’s end, and those of a contract stay among them', () => {
  const may = new Date('2026-05-31T23:30:00Z');
  const { months, ticked } = deliveryMonths(may);
  expect([months.length, months[0], months.at(-1), ticked]).toEqual([12, '2026-05', '2027-04', ['2026-06', '2026-07', '2026-08']]);
  const late = deliveryMonths(may, { series: [{ symbol: '', month: '2028-01', status: 'open', lastDay: '' }] });
  expect([late.months.length, late.months.at(-1), late.ticked]).toEqual([13, '2028-01', ['2028-01']]);
  expect(usualMaturity(new Date('2028-02-29T12:00:00Z'))).toBe('2033-03-01');
});
