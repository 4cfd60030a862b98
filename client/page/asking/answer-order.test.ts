import { expect, test } from 'vitest';
import { answerOrder } from './answer-order.ts';

test('an answer is dropped once a newer read or a write was answered', () => {
  const { read, write } = answerOrder();
  const [first, second] = [read(), read()];
  expect([second(), first()]).toEqual([true, false]);

  const before = read();
  const written = write();
  const during = read();
  expect(written(true)).toBe(false);
  expect([before(), during(), read()()]).toEqual([false, false, true]);
});

test('a write that failed makes no read late', () => {
  const { read, write } = answerOrder();
  const reading = read();
  write()(false);
  expect(reading()).toBe(true);
});

test('after writes that overlapped there is one more read', () => {
  const { write } = answerOrder();
  const [one, other] = [write(), write()];
  expect([one(true), other(true), write()(true)]).toEqual([false, true, false]);
});
