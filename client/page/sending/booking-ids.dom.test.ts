import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bookingIds, hearFirst } from './booking-ids.ts';
import { sendOnce, TRY_HERE } from './request-ids.ts';

const HOUR = 3600_000;
const rent = ['/bank/me/transfers', { to: 'Landlord', amount: '900.00' }] as const;
const order = ['/xchg/me/orders', { side: 'buy', symbol: 'ACME', qty: '5' }] as const;

beforeEach(() => {
  vi.useFakeTimers();
  document.documentElement.dataset.pageOwner = 'member=anna&admin=staff';
});
afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

let pages = 0;
/** The module as the next page of this device has it. */
const nextPage = async (): Promise<typeof import('./booking-ids.ts')> => {
  pages += 1;
  return import(/* @vite-ignore */ `./booking-ids.ts?page=${pages}`);
};

test('a booking without an answer is the same one after a reload and as long as the server knows it, for its own person', async () => {
  const id = bookingIds.of(rent);
  vi.setSystemTime(Date.now() + 25 * HOUR);
  const { bookingIds: later } = await nextPage();
  expect(later.of(rent)).toBe(id);
  document.documentElement.dataset.pageOwner = 'member=jonas&admin=staff';
  expect(later.of(rent)).not.toBe(id);
  document.documentElement.dataset.pageOwner = 'member=anna';
  // It was sent again then, and the server counts from there.
  vi.setSystemTime(Date.now() + 59 * 24 * HOUR);
  expect((await nextPage()).bookingIds.of(rent)).toBe(id);
  vi.setSystemTime(Date.now() + 61 * 24 * HOUR);
  expect((await nextPage()).bookingIds.of(rent)).not.toBe(id);
});

test('a window that notes something of an answered booking late changes nothing, also when the page that heard the answer has ended', async () => {
  const id = bookingIds.of(rent);
  const [[key, text]] = Object.entries(localStorage) as [[string, string]];
  const noteLate = (): void => localStorage.setItem(key, text);
  bookingIds.taken(rent);
  noteLate();
  vi.setSystemTime(Date.now() + HOUR);
  expect(bookingIds.unanswered('/bank')).toEqual([]);
  const another = (await nextPage()).bookingIds.of(rent);
  noteLate();
  expect([another === id, (await nextPage()).bookingIds.of(rent)]).toEqual([false, another]);
});

test('a booking that is pressed again where another window heard of it is still the same after a reload', async () => {
  const id = bookingIds.of(rent);
  const other = await nextPage();
  other.bookingIds.taken(rent, other.bookingIds.of(rent));
  vi.setSystemTime(Date.now() + 1000);
  bookingIds.of(rent);
  for (const key of Object.keys(localStorage)) dispatchEvent(new StorageEvent('storage', { key }));
  dispatchEvent(new Event('pagehide'));
  expect((await nextPage()).bookingIds.of(rent)).toBe(id);
  bookingIds.taken(rent);
});

test('windows that send at the same moment leave out none of their bookings, nor those of an open page of the release before', async () => {
  const id = bookingIds.of(rent);
  const [[key, text]] = Object.entries(localStorage) as [[string, string]];
  // The other window has not heard of it yet.
  localStorage.clear();
  const other = await nextPage();
  localStorage.setItem('zunt-unanswered-bookings', text.replace(id, 'earlier').replace('900.00', '800.00'));
  const orderId = other.bookingIds.of(order);
  const written = Object.entries(localStorage);
  for (const [name, newest] of [[key, text], ...written] as const) localStorage.setItem(name, newest);
  dispatchEvent(new Event('pagehide'));
  const { bookingIds: later } = await nextPage();
  const wishes = [rent, order, [rent[0], { ...rent[1], amount: '800.00' }]] as const;
  expect(wishes.map((wish) => later.of(wish))).toEqual([id, orderId, 'earlier']);
  for (const page of [bookingIds, other.bookingIds]) for (const wish of wishes) page.taken(wish);
});

test('a booking that another window heard of stays answered when the page ends that still waits', async () => {
  const id = bookingIds.of(rent);
  const other = await nextPage();
  other.bookingIds.taken(rent, other.bookingIds.of(rent));
  dispatchEvent(new Event('pagehide'));
  expect((await nextPage()).bookingIds.of(rent)).not.toBe(id);
  bookingIds.taken(rent);
});

test('where the device has no room, its tab knows the booking after a reload', async () => {
  const { setItem } = Storage.prototype;
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, ...what) {
    if (this === localStorage) throw new DOMException('', 'QuotaExceededError');
    setItem.apply(this, what);
  });
  const id = bookingIds.of(rent);
  const { bookingIds: later } = await nextPage();
  expect(later.of(rent)).toBe(id);
  full.mockRestore();
  for (const page of [bookingIds, later]) page.taken(rent);
});

const HELD = 'Your payment of 900.00 went through. What stands here now was not sent: press again to send it as well.';
/** What becomes of a press while the server has carried these out. */
const press = (page: Pick<typeof import('./booking-ids.ts'), 'hearFirst'>, ids: string[], address: string = rent[0]): Promise<string> =>
  page
    .hearFirst(
      address,
      async () => Object.fromEntries(ids.map((id) => [id, null])),
      ({ wish: [, body] }) => `Your payment of ${(body as (typeof rent)[1]).amount} went through.`,
    )
    .then(
      () => 'sent',
      ({ message }: Error) => message,
    );

test.each<[string, () => void]>([
  ['its page has given up', () => bookingIds.failed(rent, false)],
  ['its page has ended', () => dispatchEvent(new Event('pagehide'))],
  ['its page waits for longer than any slow line takes', () => vi.advanceTimersByTime(11_000)],
])('something else waits until its sender knows what was carried out without an answer: %s', async (_, happens) => {
  const id = bookingIds.of(rent);
  const [other, third] = [await nextPage(), await nextPage()];
  vi.setSystemTime(Date.now() + 4000);
  expect([other.bookingIds.news('/bank/me', { [id]: null }), await press(other, [id])]).toEqual([[], 'sent']);
  happens();
  // Nobody knows whether the news of a reading was read.
  const news = () => other.bookingIds.news('/bank/me', { [id]: null }).map(({ wish }) => wish);
  expect([news(), news()]).toEqual([[rent], []]);
  expect(await press(other, [id], '/bank/me/exchange')).toBe('sent');
  expect([await press(other, [id]), await press(other, [id]), await press(third, [id])]).toEqual([HELD, 'sent', 'sent']);
  // The same again is still the same.
  expect(third.bookingIds.of(rent)).toBe(id);
  bookingIds.taken(rent);
});

test('a question without an answer holds a press back, and one that was answered is not asked again until more was lost', async () => {
  const id = bookingIds.of(rent);
  bookingIds.failed(rent, false);
  const ask = vi.fn().mockRejectedValueOnce(new TypeError('lost')).mockResolvedValue({});
  const pressed = () => hearFirst(rent[0], ask, () => '');
  await expect(pressed()).rejects.toThrow('lost');
  for (const _ of ['first', 'second']) await pressed();
  expect(ask).toHaveBeenCalledTimes(2);
  vi.setSystemTime(Date.now() + 1000);
  bookingIds.of(rent);
  bookingIds.failed(rent, false);
  // Nobody is held back for good where the device has no room left.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  const other = await nextPage();
  expect([await press(other, [id]), await press(other, [id])]).toEqual([HELD, 'sent']);
  full.mockRestore();
  expect([await press({ hearFirst }, [id]), await press({ hearFirst }, [id])]).toEqual([HELD, 'sent']);
  bookingIds.taken(rent);
});

test('to cancel an order once more is the same, and waits for nothing', async () => {
  const cancel = ['/xchg/me/orders/7/cancel', {}] as const;
  const id = bookingIds.of(cancel);
  bookingIds.failed(cancel, false);
  expect([await press({ hearFirst }, [id], cancel[0]), bookingIds.of(cancel)]).toEqual(['sent', id]);
});

test('a late answer leaves the same order alone that was sent since then', () => {
  const first = bookingIds.of(order);
  bookingIds.taken(order);
  const second = bookingIds.of(order);
  bookingIds.taken(order, first);
  expect([second === first, bookingIds.of(order)]).toEqual([false, second]);
});

test('a lost answer is asked for again under the same id, and a failure keeps it', async () => {
  const other = ['/bank/me/transfers', { to: 'Baker', amount: '3.00' }] as const;
  const send = vi.fn().mockRejectedValueOnce(new TypeError('lost')).mockResolvedValueOnce('booked');
  const sent = sendOnce(bookingIds, other, send);
  await vi.runAllTimersAsync();
  expect([await sent, bookingIds.sentAt(other)]).toEqual(['booked', undefined]);
  send.mockRejectedValue(new TypeError('lost'));
  const failed = sendOnce(bookingIds, other, send).catch(({ message }: Error) => message);
  await vi.runAllTimersAsync();
  const ids = send.mock.calls.map(([id]) => id as string);
  expect([await failed, ids.map((id) => ids.indexOf(id)), bookingIds.of(other)]).toEqual([TRY_HERE, [0, 0, 2, 2, 2], ids[2]]);
});
