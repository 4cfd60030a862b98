import { expect, test } from 'vitest';
import { openInAppWanted } from './apps.ts';

test.each([
  ['Mozilla/5.0 (iPad)', 'iPad', 5, true],
  ['Mozilla/5.0 (Macintosh)', 'MacIntel', 5, true],
  ['Mozilla/5.0 (Macintosh)', 'MacIntel', 0, false],
  ['Mozilla/5.0 (iPhone)', 'iPhone', 5, false],
  ['Mozilla/5.0 (iPad) ZUNTLandApp', 'iPad', 5, false],
])('%s on %s with %i touch points is offered the app: %s', (userAgent, platform, maxTouchPoints, offered) =>
  expect(openInAppWanted({ userAgent, platform, maxTouchPoints })).toBe(offered),
);
