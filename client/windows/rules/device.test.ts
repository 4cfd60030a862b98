import { expect, test } from 'vitest';
import { type Device, isPhone } from './device.ts';

const phone: Device = {
  agent: 'Mozilla/5.0 (Linux; Android 15) Chrome/140 Mobile',
  platform: 'Linux armv8l',
  touchPoints: 5,
  coarse: true,
  screen: { width: 844, height: 390 },
};

test.each<[string, Partial<Device>, boolean]>([
  ['a phone held sideways', {}, true],
  ['a large touch screen', { screen: { width: 820, height: 1180 } }, false],
  ['a small window with a mouse', { coarse: false }, false],
  ['a small tablet', { agent: 'Mozilla/5.0 (Linux; Android 15) Chrome/140' }, false],
  ['a tablet that says it is a computer', { agent: 'Mozilla/5.0 (Macintosh)', platform: 'MacIntel' }, false],
  ['a screen that tells no size', { screen: { width: Number.NaN, height: 390 } }, false],
])('%s', (_, difference, expected) => expect(isPhone({ ...phone, ...difference })).toBe(expected));
