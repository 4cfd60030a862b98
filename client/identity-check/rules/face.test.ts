import { expect, test } from 'vitest';
import { scanFailure } from './bio.ts';
import { type FacePoints, type FaceStep, faceShows, faceTurn, hasSwept, headMatrix, isProfile, motionOf, profileYaw } from './face.ts';

const face = (nose: number, right: number, left: number): FacePoints => {
  const points = Array.from({ length: 455 }, () => ({ x: 0, y: 0 }));
  points[1] = { x: nose, y: 0 };
  points[234] = { x: right, y: 0 };
  points[454] = { x: left, y: 0 };
  return points;
};

test('a turn is measured between the edges of the face', () => {
  expect(faceTurn(face(0.58, 0.4, 0.6))).toBeCloseTo(0.9);
  expect(faceTurn(face(0.58, 0.4, 0.4))).toBe(0.5);
});

test.each<[FaceStep[], number, number, number]>([
  [['front'], 0.5, 0.1, 0],
  [[], 0.5, 0.4, 0],
  [['blink'], 0.5, 0.5, 0],
  [[], 0.65, 0.1, 0],
  [['left'], 0.71, 0.1, 0],
  [['right', 'smile'], 0.29, 0.1, 0.6],
])('shows %j at turn %f, with eyes shut %f and a smile of %f', (shown, turn, shut, smile) => {
  const shapes = { eyeBlinkLeft: shut, eyeBlinkRight: shut, mouthSmileLeft: smile, mouthSmileRight: smile };
  const steps = (['front', 'left', 'right', 'blink', 'smile'] as const).filter((step) => faceShows(step, { turn, shapes }));
  expect(steps).toEqual(shown);
});

test('a picture alone has no motion', () => {
  expect(motionOf([new Uint8Array(4).fill(100), new Uint8Array(4).fill(151)])).toBeCloseTo(0.2);
  expect(motionOf([new Uint8Array(4)])).toBeNull();
});

test('who refuses a passkey that lives on another device sets one up here next', () => {
  const refused = Object.assign(new Error(''), { name: 'NotAllowedError' });
  expect(scanFailure('device', refused, { wasReady: true, setup: false }).setup).toBe(true);
  expect(scanFailure('device', refused, { wasReady: true, setup: true }).setup).toBe(false);
  expect(scanFailure('device', refused, { wasReady: false, setup: false })).toEqual({
    words: 'Tap Start bio scan again to open the device verification prompt.',
    setup: false,
  });
});

test('a sweep goes from one profile to the other', () => {
  const turned = (element8: number, element10: number) =>
    profileYaw(Array.from({ length: 16 }, (_, at) => (at === 8 ? element8 : at === 10 ? element10 : 0)));
  expect(turned(0.5, 0.866)).toBeCloseTo(30, 1);
  expect([turned(0, 0), turned(Number.NaN, 1), profileYaw([1]), profileYaw(undefined)]).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
  expect([17, 25, 111].map((yaw) => isProfile('left', yaw, {}))).toEqual([false, true, false]);
  expect([-19, -22].map((yaw) => isProfile('right', yaw, { left: 20 }))).toEqual([false, true]);
  expect([hasSwept({ left: 30, right: 29 }), hasSwept({ left: 30 }), hasSwept({ left: 25, right: -20 })]).toEqual([false, false, true]);

  // Turned to their own left, the left edge of a face lies further away.
  const points = Array.from({ length: 455 }, (): [number, number, number] => [0, 0, 0]);
  points[454] = [1, 0, 10];
  expect(profileYaw(headMatrix(points))).toBeCloseTo(84.3, 1);
});
