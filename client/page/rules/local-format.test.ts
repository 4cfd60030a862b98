import { expect, test, vi } from 'vitest';
import { dayHere, localFormat } from './local-format.ts';

test('after a flight a page tells times by the new clock', () => {
  const clock = localFormat('en-GB', { hour: '2-digit', minute: '2-digit' });
  const days = ['Europe/Vienna', 'Asia/Tokyo'].map((zone) => {
    vi.stubEnv('TZ', zone);
    return [clock.format(new Date('2026-12-24T10:00:00Z')), dayHere()];
  });
  vi.unstubAllEnvs();
  expect(days.map(([time]) => time)).toEqual(['11:00', '19:00']);
  expect(days[0]![1]).not.toBe(days[1]![1]);
});
