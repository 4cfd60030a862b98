import { expect, test } from 'vitest';
import { widestOpening } from './door.ts';
import { loft } from './loft.ts';
import {
  archInset,
  bodyPoint,
  cabinOpen,
  convexPoint,
  curve,
  endRound,
  glassEdge,
  glassPoint,
  sAt,
  section,
  U_TAIL,
  WHEELS,
  widthAt,
  zAt,
} from './vehicle-shape.ts';

test('a curve runs through its keys and stays at the outermost beyond them', () => {
  const line = curve([
    [0.1, 2],
    [0.4, 5],
    [0.9, 1],
  ]);
  expect([0, 0.1, 0.4, 0.9, 1].map(line)).toEqual([2, 2, 5, 1, 1]);
});

test('the middle section has the measures of the vehicle', () => {
  const { hw, mid, hh } = section(0.5);
  expect(hw).toBeCloseTo(1.1154, 4);
  expect(mid).toBeCloseTo(0.5358, 4);
  expect(hh).toBeCloseTo(0.2758, 4);
});

test('nose and tail close on the middle line, and the glass closes down onto the body', () => {
  expect([0, 1].map(endRound)).toEqual([0, 0]);
  for (const s of [0, 0.3, 0.7, 1]) expect(bodyPoint(0, s)[0]).toBe(0);
  const [, edge] = glassEdge(section(1));
  for (const s of [0, 0.5, 1]) expect(glassPoint(1, s)[1]).toBeCloseTo(edge + 0.004, 6);
});

test('the place on a section follows from its height', () => {
  const middle = section(0.4);
  for (const s of [0.1, 0.5, 0.8]) expect(sAt(middle, convexPoint(middle, s)[1])).toBeCloseTo(s, 6);
});

test('the cabin is cut open from 0.135 to 0.19, down to its floor', () => {
  expect([0.135, 0.19].map(cabinOpen)).toEqual([0, 1]);
  expect(bodyPoint(0.5, 1)).toEqual([0, 0.45, 0]);
});

test('the arches make room for the wheels, in the flanks alone', () => {
  const axle = zAt(WHEELS[0]);
  expect(archInset(axle + 0.5, 0.48)).toBeCloseTo(0.24, 6);
  expect(archInset(axle + 0.58, 0.48)).toBeCloseTo(0, 6);
  const front = section(WHEELS[0]);
  expect(bodyPoint(WHEELS[0], 0.5)[0]).toBeCloseTo(widthAt(front, front.mid) - 0.24, 6);
  const [, under] = convexPoint(front, 0.02);
  expect(bodyPoint(WHEELS[0], 0.02)).toEqual([convexPoint(front, 0.02)[0], under, front.z]);
});

test('the body is one mesh, mirrored, whose right side faces outwards', () => {
  const { positions, triangles } = loft(170, 64, bodyPoint, { uTo: U_TAIL });
  expect(positions.length / 3).toBe(22_059);
  const at = (vertex: number) => [...positions.slice(vertex * 3, vertex * 3 + 3)] as [number, number, number];
  const row = 90 * 129;
  expect(at(row + 128 - 20)[0]).toBeCloseTo(-at(row + 20)[0], 6);
  // The cell at the widest point of a section in the middle.
  const cell = (90 * 128 + 32) * 6;
  const corner = (index: number) => at(triangles[cell + index]!);
  const [a, up, along] = [corner(0), corner(1), corner(2)];
  expect((up[1] - a[1]) * (along[2] - a[2]) - (up[2] - a[2]) * (along[1] - a[1])).toBeGreaterThan(0);
});

test('a door opens as far as the floor lets it', () => {
  // One metre high, hinged 0.3 above the floor.
  const angle = widestOpening([[1, 0]], 0.3);
  expect(0.3 + Math.cos(angle)).toBeGreaterThan(0.012);
  expect(0.3 + Math.cos(angle + 0.005)).toBeLessThanOrEqual(0.012);
  expect(widestOpening([[1, 0]], 5)).toBeCloseTo(0.8 * Math.PI, 2);
});
