import { expect, test, vi } from 'vitest';
import { stayWhileOffline } from './line-gone.ts';

test.each([
  ['/search', true],
  ['tel:+41441234567', false],
  ['sms:+41441234567', false],
])('without a line the way to %s is held: %s', (address, isHeld) => {
  document.body.innerHTML = '<div id="toastRegion"></div>';
  stayWhileOffline();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const { href: url } = new URL(address, location.href);
  const way = { destination: { url, sameDocument: false }, navigationType: 'push', downloadRequest: null };
  const going = Object.assign(new Event('navigate', { cancelable: true }), way);
  window.navigation!.dispatchEvent(going);
  vi.restoreAllMocks();
  expect(going.defaultPrevented).toBe(isHeld);
});
