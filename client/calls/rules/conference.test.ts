import { expect, test } from 'vitest';
import { backgroundScale, isOneAddress, recordingName, snapshotLayout } from './conference.ts';
import { drawInterior, drawPerson, interior, opacity, personTarget, steadied } from './masks.ts';

test.each([
  [1280, 720, 0.75],
  [400, 300, 2.4],
  [200, 300, 3],
  [100, 100, 5.4],
  [300, 100, 3.2],
])('behind 960 × 540, a picture of %i × %i is drawn at %f', (width, height, scale) =>
  expect(backgroundScale({ width, height }, { width: 960, height: 540 })).toBeCloseTo(scale),
);

test('what is surely the person is seen at once, and its edge moves gently', () => {
  expect(steadied(0, personTarget(0.5))).toBeCloseTo(0.075);
  expect(opacity(steadied(0, personTarget(0.5)))).toBe(19);
  expect(opacity(interior(0.6))).toBe(40);
  expect([personTarget(0.18), interior(0.18)]).toEqual([0, 0]);

  const confidences = Uint8Array.from([0, 255]);
  const alpha = Float32Array.from([1, 0]);
  const pixels = new Uint8ClampedArray(8);
  drawPerson(confidences, alpha, pixels);
  expect([pixels[3], pixels[7]]).toEqual([230, 38]);
  drawInterior(confidences, pixels);
  expect([pixels[3], pixels[7]]).toEqual([0, 255]);
});

test('a snapshot shows up to four', () => {
  const sizes = [1, 2, 3, 4, 5].map((videos) => {
    const { width, height, cells } = snapshotLayout(videos);
    return [width, height, cells.length];
  });
  expect(sizes).toEqual([
    [640, 360, 1],
    [640, 180, 2],
    [640, 360, 3],
    [640, 360, 4],
    [640, 360, 4],
  ]);
  expect(snapshotLayout(4).cells[3]).toEqual({ left: 320, top: 180, width: 320, height: 180 });
});

test('a live invite goes to one address', () => {
  expect(['a@b.c', 'a@b', 'a b@c.d', 'a@b.c;d@e.f', '@b.c', 'a@.c'].map(isOneAddress)).toEqual([true, false, false, false, false, false]);
});

test('a recording is named after its room and the moment of its end', () => {
  expect(recordingName('ROOM7', new Date('2025-01-31T09:15:00Z'))).toBe('ZUNT-ROOM7-2025-01-31T09-15-00.000Z.webm');
});
