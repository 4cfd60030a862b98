import { describe, expect, test } from 'vitest';
import { headerMenuItems, type MenuMotion, menuStep } from './header-menu.ts';

const FRAME = 1000 / 60;
const LAP = 2000;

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

describe('the motion of the row', () => {
  /** Plays frames; the row's offset is rounded, as browsers give it back. */
  function play(ms: number, from: MenuMotion, conditions: { still?: boolean; offset?: number } = {}) {
    let motion = from;
    let offset = conditions.offset ?? Math.round(from.position);
    for (let now = from.last || 1000, end = now + ms; now < end; ) {
      now += FRAME;
      const step = menuStep(motion, { now, offset, lap: LAP, still: conditions.still ?? false });
      motion = step.motion;
      if (step.scrollTo !== undefined) offset = Math.round(step.scrollTo);
    }
    return motion;
  }
  const started = play(FRAME, { position: 0, last: 0, pausedUntil: 0, holding: false, focused: false });

  test('starts one lap on and goes 47 pixels a second', () => {
    expect(started.position).toBe(LAP);
    expect(play(2000, started).position - started.position).toBeCloseTo(94, -1);
  });

  test('goes round without an end', () => expect(play(60_000, started).position).toBeLessThan(LAP * 2));

  test('rests for 1.1 seconds where somebody scrolled it to, then goes on from there', () => {
    const turned = play(FRAME, started, { offset: LAP + 300 });
    expect(play(1050, turned).position).toBe(LAP + 300);
    expect(play(2100, turned).position).toBeGreaterThan(LAP + 330);
  });

  test.each([
    ['held', { holding: true }, {}],
    ['focused', { focused: true }, {}],
    ['out of sight, or with less motion wished for', {}, { still: true }],
  ])('stands while it is %s', (_, state, conditions) => {
    expect(play(3000, { ...started, ...state }, conditions).position).toBe(started.position);
  });

  test('does not leap after a pause of the page', () => {
    const late = menuStep(started, { now: started.last + 60_000, offset: LAP, lap: LAP, still: false });
    expect(late.scrollTo).toBe(LAP + 5);
  });
});
