import { expect, test } from 'vitest';
import { csvOf, foundEntries, outsideLink, relativeAge, searchIndex, wholeDollars, yieldOf } from './bond.ts';
import { ticketLabels } from './broker-ticket.ts';
import { exchangeOpen } from './exchange-hours.ts';

const facts = { series: 'Green Bond 2031', couponRate: 0.0525, coupons: 10, couponsPerYear: 2 };

test('a yield is worked out in cents and shown in dollars', () => {
  const { perCoupon, annual, total } = yieldOf(10000, facts)!;
  expect([perCoupon, annual, total].map(wholeDollars)).toEqual(['$263', '$525', '$2,625']);
  expect(yieldOf(100, { ...facts, couponsPerYear: 0 })!.perCoupon).toBe(5.25);
  expect([0, -5, Number.NaN].map((amount) => yieldOf(amount, facts))).toEqual([null, null, null]);
});

test.each([
  [10, 'about 1 hour ago'],
  [-90, 'about 1 hour ago'],
  [23 * 60 + 29, 'about 23 hours ago'],
  [23 * 60 + 30, 'about 1 day ago'],
  [35 * 60, 'about 1 day ago'],
  [36 * 60, 'about 2 days ago'],
])('%i minutes ago is %s', (minutes, words) => {
  const now = Date.parse('2026-12-23T12:00Z');
  expect(relativeAge(new Date(now - minutes * 60_000).toISOString(), now)).toBe(words);
});

test('a table travels as text', () =>
  expect(
    csvOf([
      ['a,b', 'say "x"', 1],
      ['two\nlines', 'a\rb', ''],
    ]),
  ).toBe('"a,b","say ""x""",1\r\n"two\nlines",a\rb,'));

test('the search finds tabs, documents and what the overview holds', () => {
  const documents = Array.from({ length: 12 }, (_, id) => ({ id: `d${id}`, label: `Report ${id}`, view: '', download: '' }));
  const index = searchIndex([{ key: 'news', label: 'News' }], documents, facts.series);
  expect(foundEntries(index, ' isin ')).toEqual([{ type: 'tab', key: 'overview', label: 'ISIN' }]);
  expect(foundEntries(index, 'report')).toHaveLength(8);
  expect(foundEntries(index, ' ')).toEqual([]);
});

test.each([
  ['https://ledger.example/a', true],
  ['javascript:alert(1)', false],
  ['data:text/html,x', false],
  ['/own/page', false],
])('%s is a link: %s', (address, isLink) => expect(!!outsideLink(address)).toBe(isLink));

test.each([
  ['2026-12-22T08:29', false],
  ['2026-12-22T08:30', true],
  ['2026-12-22T14:59', true],
  ['2026-12-22T15:00', false],
  ['2026-12-26T11:00', false],
])('Vienna at %s UTC is open: %s', (time, isOpen) => {
  const vienna = { key: 'vienna', tz: 'Europe/Vienna', open: '09:30', close: '16:00' };
  expect(exchangeOpen(vienna, new Date(`${time}Z`))).toBe(isOpen);
  expect(exchangeOpen({ ...vienna, always: true }, new Date(`${time}Z`))).toBe(true);
  expect(exchangeOpen({ ...vienna, open: '16:00', close: '09:30' }, new Date(`${time}Z`))).toBe(false);
});

test('a ticket says in what its figures are', () => {
  const preview = { isin: '', symbol: 'X', shortName: '', account: '', securitiesAccount: '' };
  expect(ticketLabels({ ...preview, quotedIn: 'percent', currency: 'EUR', nominal: '100000' })).toEqual({
    quantity: 'Quantity (units of EUR 1,000)',
    price: 'Limit (% of par) · empty: at the market',
  });
  expect(ticketLabels({ ...preview, quotedIn: '', currency: 'USD', nominal: '' })).toEqual({
    quantity: 'Quantity',
    price: 'Limit (USD per unit) · empty: at the market',
  });
  expect(ticketLabels(undefined).price).toBe('Limit ( per unit) · empty: at the market');
});
