import { expect, test } from 'vitest';
import { DEVICES, deviceName, staysInFrame, turned } from './framed.ts';

test.each([
  ['/marketplace/shop/elena-rossi', true],
  ['/marketplace/shop/elena-rossi/', true],
  ['/marketplace/shop/elena-rossi/page/table', true],
  ['/marketplace/shop/elena-rossi/moon-jar', true],
  ['/marketplace/shop/cart', false],
  ['/marketplace/shop/cart/', false],
  ['/marketplace/shop/checkout', false],
  ['/marketplace/shop/checkout/pay', false],
  ['/marketplace', false],
  ['/marketplace/shop/elena-rossi/page/table/more', false],
])('%s stays in the frame: %s', (path, isFramed) => expect(staysInFrame(path)).toBe(isFramed));

test('a device lies on its side', () => {
  expect(deviceName(turned(DEVICES.tablet, false))).toBe('Tablet on its side · 1180 × 820');
});
