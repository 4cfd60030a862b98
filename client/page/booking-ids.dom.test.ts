import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bookingIds, hearFirst } from './booking-ids.ts';
import { sendOnce } from './request-ids.ts';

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
const nextPage = async (): Promise<typeof bookingIds> => {
  pages += 1;
  return (await import(/* @vite-ignore */ `./booking-ids.ts?page=${pages}`)).bookingIds;
};

test('a booking without an answer is the same one after a reload and as long as the server knows it, for its own person', async () => {
  const id = bookingIds.of(rent);
  vi.setSystemTime(Date.now() + 25 * HOUR);
  const later = await nextPage();
  expect(later.of(rent)).toBe(id);
  document.documentElement.dataset.pageOwner = 'member=jonas&admin=staff';
  expect(later.of(rent)).not.toBe(id);
  document.documentElement.dataset.pageOwner = 'member=anna';
  // It was sent again then, and the server counts from there.
  vi.setSystemTime(Date.now() + 59 * 24 * HOUR);
  expect((await nextPage()).of(rent)).toBe(id);
  vi.setSystemTime(Date.now() + 61 * 24 * HOUR);
  expect((await nextPage()).of(rent)).not.toBe(id);
});

test('what the server tells of is over, also for another page once the one that sent it has ended', async () => {
  const id = bookingIds.of(order);
  const waiting = bookingIds.of(rent);
  const later = await nextPage();
  expect(later.settled({ [id]: 'filled' })).toEqual([]);
  dispatchEvent(new Event('pagehide'));
  expect(later.areWaiting('/xchg/me/')).toBe(true);
  expect(later.settled({ [id]: 'filled', another: null })).toEqual([{ id, wish: order, outcome: 'filled' }]);
  expect([later.areWaiting('/xchg/me/'), later.settled({ [id]: 'filled' }), later.of(order) === id]).toEqual([false, [], false]);
  expect(later.of(rent)).toBe(waiting);
});

test('what had no answer is heard of before something else goes in its place, and then holds up no more', async () => {
  const hear = vi.fn(async () => 'Your payment of 900.00 went through.');
  const other = [rent[0], { ...rent[1], amount: '901.00' }] as const;
  bookingIds.of(rent);
  await hearFirst(other, hear);
  bookingIds.lost(rent);
  await hearFirst(rent, hear);
  await hearFirst(order, hear);
  expect(hear).not.toHaveBeenCalled();
  // The line is still gone.
  hear.mockRejectedValueOnce(new TypeError('lost'));
  await expect(hearFirst(other, hear)).rejects.toThrow('lost');
  await expect(hearFirst(other, hear)).rejects.toThrow('Your payment of 900.00 went through. What stands here now was not sent yet.');
  await hearFirst(other, hear);
  expect(hear).toHaveBeenCalledTimes(2);
  // An exchange leaves it to the page that sent it, as long as that is there.
  const id = bookingIds.of(rent);
  bookingIds.lost(rent);
  expect((await nextPage()).settled({ [id]: null })).toEqual([]);
  bookingIds.taken(rent);
});

test('what had no answer is named until its person was told of it, on each page that was open by then', async () => {
  const id = bookingIds.of(rent);
  const other = await nextPage();
  const named = (page: typeof bookingIds): string[] => [...page.unheard('/bank/me').keys()];
  expect([named(bookingIds), named(other)]).toEqual([[], []]);
  bookingIds.lost(rent);
  expect([named(bookingIds), named(other), [...other.unheard('/xchg/me')]]).toEqual([[id], [id], []]);
  document.documentElement.dataset.pageOwner = 'member=jonas';
  expect([named(bookingIds), named(other)]).toEqual([[], []]);
  document.documentElement.dataset.pageOwner = 'member=anna';
  vi.setSystemTime(Date.now() + 1000);
  bookingIds.told([id]);
  expect([named(bookingIds), named(other)]).toEqual([[], [id]]);
  other.told([id]);
  vi.setSystemTime(Date.now() + 1000);
  const later = await nextPage();
  expect([named(other), named(later), later.of(rent)]).toEqual([[], [], id]);
  // Sent again without an answer, it is told of again.
  later.lost(rent);
  expect(named(later)).toEqual([id]);
});

test('a late answer leaves the same order alone that was sent since then', () => {
  const first = bookingIds.of(order);
  bookingIds.settled({ [first]: 'filled' });
  const second = bookingIds.of(order);
  bookingIds.taken(order, first);
  expect([second === first, bookingIds.of(order)]).toEqual([false, second]);
});

test('what is over stays so when another window writes back an older list', () => {
  const first = bookingIds.of(order);
  const before = { ...localStorage };
  bookingIds.taken(order, first);
  Object.assign(localStorage, before);
  expect([bookingIds.settled({ [first]: 'filled' }), bookingIds.of(order) === first]).toEqual([[], false]);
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
  expect([await failed, ids.map((id) => ids.indexOf(id)), bookingIds.of(other)]).toEqual(['lost', [0, 0, 2, 2, 2], ids[2]]);
});
