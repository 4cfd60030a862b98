import { describe, expect, test } from 'vitest';
import { headerMenuItems } from './city-menu.ts';

describe('the items of the row', () => {
  const good = { href: '/marketplace', image: '/marketplace/a.svg', title: 'A' };

  test('keep their order, without those that lead or look elsewhere', () => {
    const items = [
      { ...good, href: '//elsewhere.example/' },
      { ...good, href: 'javascript:alert(1)' },
      { ...good, image: 'https://elsewhere.example/a.png' },
      good,
      null,
      { href: 'HTTPS://partner.example/', image: '/assets/b.webp' },
    ];
    expect(headerMenuItems({ items })).toEqual([
      { ...good, srcset: '' },
      { href: 'HTTPS://partner.example/', image: '/assets/b.webp', title: '', srcset: '' },
    ]);
  });

  test('lose a set of sources with one from elsewhere, and keep their picture', () => {
    const srcset = (sources: string) => headerMenuItems({ items: [{ ...good, srcset: sources }] })[0]?.srcset;
    expect(srcset('/assets/a.webp 1x, /marketplace/b.webp 2x')).toBe('/assets/a.webp 1x, /marketplace/b.webp 2x');
    expect(srcset('/assets/a.webp 1x, //elsewhere.example/b.webp 2x')).toBe('');
  });

  test.each([undefined, null, 'text', {}, { items: 'none' }])('are none in %j', (answer) => expect(headerMenuItems(answer)).toEqual([]));
});
