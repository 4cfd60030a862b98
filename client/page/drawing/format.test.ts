import { expect, test } from 'vitest';
import { initials } from '../rules/initials.ts';
import { addressLine, formatDate, localDateTimeValue } from './format.ts';

test.each([
  [undefined, 'A'],
  ['', 'A'],
  ['  ', ''],
  ['anna maria  berg', 'AM'],
  ['𝒵ed', '𝒵'],
])('the initials of %j are %j', (name, expected) => expect(initials(name)).toBe(expected));

test('an address line leaves out who has neither name nor address', () => {
  expect(addressLine([{ name: 'Anna Berg', address: 'a@x.example' }, { address: 'b@x.example' }, { address: '' }])).toBe(
    'Anna Berg <a@x.example>, b@x.example',
  );
  expect(addressLine(undefined)).toBe('');
  expect(addressLine([{ name: 'Your bank\u202E', address: 'moc.knab@ofni.example' }])).toBe('Your bank <moc.knab@ofni.example>');
});

test('a date of today shows its time, an older one its day, the full form both', () => {
  const now = new Date(2026, 2, 5, 23, 59);
  const at = (...parts: [number, number, number, number, number]): string => new Date(...parts).toISOString();
  expect(formatDate(at(2026, 2, 5, 0, 7), false, now)).toMatch(/07/);
  expect(formatDate(at(2026, 2, 4, 23, 58), false, now)).not.toMatch(/58/);
  expect(formatDate(at(2026, 2, 4, 23, 58), true, now)).toMatch(/2026.*58/);
  expect([at(2026, 0, 1, 9, 0), at(2025, 11, 31, 9, 0)].map((day) => /202\d/.test(formatDate(day, false, now)))).toEqual([false, true]);
  expect([formatDate('soon'), formatDate('')]).toEqual(['', '']);
});

test('a date-and-time field gets local time', () => expect(localDateTimeValue(new Date(2026, 0, 2, 3, 4))).toBe('2026-01-02T03:04'));
