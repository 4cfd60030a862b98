import { expect, test, vi } from 'vitest';
import { reportSlowFirstLook } from './client-errors.ts';

test('a first look of eight seconds is reported with what is known, a quicker one is not', () => {
  const sent = vi.fn(async () => new Response());
  vi.stubGlobal('fetch', sent);
  vi.stubGlobal('navigator', { hardwareConcurrency: 8 });
  const visit = { loadEventEnd: 7999, transferSize: 1_000_000 };
  vi.spyOn(performance, 'getEntriesByType').mockImplementation(
    (type) => (type === 'navigation' ? [visit] : [{ transferSize: 500_000 }, {}]) as never,
  );
  reportSlowFirstLook();
  expect(sent).not.toHaveBeenCalled();
  visit.loadEventEnd = 12_333;
  reportSlowFirstLook();
  expect(sent).toHaveBeenCalledExactlyOnceWith(
    '/api/client-errors',
    expect.objectContaining({
      body: expect.stringContaining('"slow first look: 12.3 s, 1465 kB, line unknown, 8 cores","where":"speed"'),
      keepalive: true,
    }),
  );
});
