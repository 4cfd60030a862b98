import { expect, test } from 'vitest';
import { framedAddress, mayBeFramed } from './land-frame.ts';

test.each([
  ['/marketplace', '/marketplace?window=1'],
  ['/exchange/register?tab=plc', '/exchange/register?tab=plc&window=1'],
  ['/exchange#exTradingScreen', '/exchange?window=1#exTradingScreen'],
])('%s is framed at %s', (path, address) => expect(framedAddress(path)).toBe(address));

test.each([
  [{}, true],
  [{ 'X-Frame-Options': 'SAMEORIGIN', 'Content-Security-Policy': "frame-ancestors 'self'" }, true],
  [{ 'X-Frame-Options': 'Deny' }, false],
  [{ 'Content-Security-Policy': "default-src 'self'; Frame-Ancestors   'none'" }, false],
])('a page with the headers %j may be framed: %s', (headers, framed) =>
  expect(mayBeFramed(new Headers(headers as HeadersInit))).toBe(framed),
);
