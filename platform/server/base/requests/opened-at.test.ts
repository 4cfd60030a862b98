import { expect, test } from 'vitest';
import type { Asked } from '../platform.ts';
import { openedAt } from './opened-at.ts';

test.each([
  [{}, 'http://name:8080'],
  [{ 'X-Forwarded-Proto': 'https, http' }, 'https://name:8080'],
  [{ 'X-Forwarded-Proto': 'javascript' }, 'http://name:8080'],
  [{ Referer: 'https://name:8080/office?x=1', 'X-Forwarded-Proto': 'http' }, 'https://name:8080'],
  [{ Referer: 'https://elsewhere.example/', Origin: 'null' }, 'http://name:8080'],
  [{ Origin: 'https://name:8080' }, 'https://name:8080'],
])('asked with %j the site was opened at %s', (headers: Record<string, string>, address) => {
  const req = { url: 'http://name:8080/api', header: (name: string) => headers[name] };
  expect(openedAt({ req } as unknown as Asked)).toBe(address);
});
