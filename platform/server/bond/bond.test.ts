import { expect, test, vi } from 'vitest';
import { rows } from '../base/data/database.ts';
import { testPlatform } from '../platform.fixture.ts';
import { bondOf } from './terms.ts';

// The days on which it pays follow the year in which its house begins.
vi.setSystemTime('2026-12-30');
const { platform, visitor } = testPlatform();
vi.useRealTimers();

test('the bond follows its sheet in the data bank', async () => {
  const { facts, payments } = bondOf(platform.database);
  expect(facts).toEqual({ series: 'QUORLEN Green Bond', couponRate: 0.0525, coupons: 10, couponsPerYear: 2 });
  expect([payments[0], payments.at(-1)]).toEqual(['2026-12-31', '2031-06-30']);

  const guest = visitor();
  const before = (await guest.get('/exchange/documents/terms.pdf')).body as string;
  rows(
    platform.database,
    `update exchange_securities set terms = json_set(terms, '$.couponRate', '6', '$.issuer', '<b>QCH</b>') where symbol = 'QCH31' returning symbol`,
  );
  expect(bondOf(platform.database).facts.couponRate).toBe(0.06);
  const after = (await guest.get('/exchange/documents/terms.pdf')).body as string;
  expect([before.includes('5.25 % a year'), after.includes('6 % a year')]).toEqual([true, true]);
  expect(await guest.get('/exchange/documents/constructor.pdf')).toMatchObject({ status: 404 });
  expect(await guest.get('/exchange/news-image/constructor/1')).toMatchObject({ status: 404 });
  expect((await guest.get('/exchange')).status).toBe(200);
});
