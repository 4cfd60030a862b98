import { expect, test } from 'vitest';
import { CALL_TONES, RECEIVER_TONES, renderReceiverTone } from './tones.ts';

test.each([
  ['zunt', 149_440, 0.447],
  ['pulse', 143_680, 0.453],
  ['night-tram', 164_800, 0.473],
  ['no such tone', 149_440, 0.447],
])('%s has %i samples and peaks at %f', (id, length, peak) => {
  const samples = renderReceiverTone(id);
  expect(samples.length).toBe(length);
  expect(samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0)).toBeCloseTo(peak, 3);
});

test('a tone ends with silence before it repeats', () => {
  const samples = renderReceiverTone('zunt');
  expect(samples.subarray(2.93 * 32_000).every((sample) => sample === 0)).toBe(true);
  expect([CALL_TONES.length, RECEIVER_TONES[0], RECEIVER_TONES.at(-1)]).toEqual([14, 'orbital-glass', 'night-tram']);
});
