import { expect, test } from 'vitest';
import { drawnWidth, firstSpot, fittingWidth } from './placement.ts';

const page = { width: 720, height: 1019 };
const text = { left: 55, top: 51, width: 609, end: 668 };

test('each kind has its first place', () => {
  expect(firstSpot('signature', page, text)).toEqual({ left: 484, top: 684 });
  expect(firstSpot('signature', page, { ...text, end: 968 }).top).toBe(919);
  expect(firstSpot('signature', page, text, { signatures: 1 })).toEqual({ left: 288, top: 684 });
  expect(firstSpot('stamp', page, text)).toEqual({ left: 55, top: 859 });
  expect(firstSpot('image', page, text, { point: { left: 300, top: 300 }, offset: 48 })).toEqual({ left: 228, top: 288 });
});

test('a drawn edge counts by what it changes most, within the page', () => {
  const corner = { right: true, bottom: true, left: false, top: false };
  expect(drawnWidth(180, corner, 40, 10, 0.5)).toBe(220);
  expect(drawnWidth(180, corner, 4, 10, 0.5)).toBe(200);
  expect([fittingWidth(9, 1, page), fittingWidth(900, 1, page), fittingWidth(900, 2, page)]).toEqual([48, 720, 510]);
});
